#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"

namespace lumora {

class Injector;
class SignalBus;

struct IconConfigEntity {
  std::string iconId;
  std::shared_ptr<Sprite> sprite;
  void Describe(Fields& fields);
};

struct ChapterNarrativeEntity {
  std::string ChapterId;
  std::vector<std::string> Narratives;  // in the order of their opening
  void Describe(Fields& fields);
};
struct NarrativesPlayerProfileEntity {
  std::vector<ChapterNarrativeEntity> ChapterList;
  std::vector<std::string> JustUnlocked;  // the player has yet to acknowledge them

  ChapterNarrativeEntity* GetChapter(const std::string& chapterId);  // null when there is none
  void Describe(Fields& fields);
};
struct NarrativesPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<NarrativesPlayerProfile> FullName =
      "Zembla.Modules.Narratives.Entities.NarrativesPlayerProfile";

  NarrativesPlayerProfileEntity Narratives;
  void Describe(Fields& fields) override { fields("Narratives", Narratives); }
};

// Short texts of the story that open chapter by chapter. What is saved is the truth, and the entries follow it. An id
// that is empty or unknown throws before anything changes.
class NarrativesManager final : public INarrativesManager {
 public:
  void Inject(Injector& needs);

  bool IsInitialized() override { return isInitialized; }
  void Initialize() override;
  void OpenNarrative(const std::string& id, const std::string& chapterId) override;  // it stays with its first chapter
  void CompleteJustUnlockedNarrative(const std::string& id) override;
  Narrative GetNarrativeEntityById(const std::string& id) override;
  std::vector<Narrative> GetStartedNarrativeEntitiesForChapter(const std::string& chapterId) override;
  bool HasJustUnlockedNarratives() override;
  bool HasJustUnlockedNarratives(const std::string& chapterId) override;

 private:
  const NarrativeEntity& Require(const std::string& id);
  Narrative FindSaved(const std::string& id);
  void ApplySaved();
  NarrativesPlayerProfileEntity& Saved() const;

  std::shared_ptr<IRepository<IconConfigEntity>> iconsConfigRepository;
  std::shared_ptr<IRepository<NarrativeConfigEntity>> narrativeConfigRepository;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<SignalBus> signalBus;
  std::vector<Narrative> narrativeEntityList;
  bool isInitialized = false;
};

}  // namespace lumora
