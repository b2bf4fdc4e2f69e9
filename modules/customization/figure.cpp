#include "modules/customization/figure.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/draw/mesh.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora {

void PlayerCustomizationInstance::Describe(Fields& fields) {
  fields("RootSkeleton", RootSkeleton);
  fields("outlineWidth", outlineWidth);
}

// --- dressing

static void CopyValues(const Material& from, Material& to) {
  const auto each = [](const auto& values, auto& into) {
    for (const auto& [name, value] : values) into[name] = value;
  };
  each(from.properties.colors, to.properties.colors);
  each(from.properties.numbers, to.properties.numbers);
  each(from.properties.vectors, to.properties.vectors);
  each(from.properties.textures, to.properties.textures);
}

Object* PlayerCustomizationInstance::Bone(const std::string& name) {
  if (Bones.Empty() && RootSkeleton) {
    const auto gather = [this](auto& self, Object& bone) -> void {
      Bones[bone.name] = bone;
      for (size_t i = 0; i < bone.ChildCount(); ++i) self(self, bone.Child(i));
    };
    gather(gather, *RootSkeleton);
  }
  const Ref<Object>* const found = Bones.Find(name);
  return found ? found->Get() : nullptr;
}

void PlayerCustomizationInstance::Dress(const std::string& categoryId,
                                        std::shared_ptr<PlayerCustomizationEntity> item) {
  if (const AppliedCustomization* const worn = AppliedCustomizations.Find(categoryId))
    for (const Ref<Object>& piece : worn->Objects)
      if (piece) GetWorld().Destroy(*piece);
  AppliedCustomizations.Remove(categoryId);
  std::vector<Ref<Object>> pieces;
  for (const PlayerCustomizationElement& element : item->Items) {
    if (element.Type == PlayerCustomizationType::Material) {
      if (element.MaterialToModify && element.SourceMaterial)
        CopyValues(*element.SourceMaterial, *element.MaterialToModify);
    } else if (element.Type == PlayerCustomizationType::Mesh && !Bone(element.Parent)) {
      continue;
    } else if (!element.MeshSceneObject) {
      ZemblaLogger::LogError("PlayerCustomizationManager:: Item " + item->Id() + " doesn't have a mesh!");
    } else {
      pieces.emplace_back(Make(element));
      if (auto* const mesh = pieces.back()->Get<MeshRenderer>(); mesh && outlineWidth > 0)
        mesh->outlineWidth = outlineWidth;
      Show(*pieces.back());
    }
  }
  AppliedCustomizations[categoryId] = {std::move(pieces), std::move(item)};
}

Object* PlayerCustomizationInstance::Make(const PlayerCustomizationElement& element) {
  const Object& sample = element.MeshSceneObject->Top();
  if (element.Type == PlayerCustomizationType::Mesh) {
    Object& piece = GetWorld().Clone(sample, Bone(element.Parent));
    piece.SetLocalPosition(element.MeshOffset);
    piece.SetLocalEuler(element.MeshRotation);
    return &piece;
  }
  Object& piece = GetWorld().Clone(sample, &Owner());
  piece.SetPosition({});
  piece.SetRotation({});
  if (auto* const mesh = piece.Get<MeshRenderer>()) {
    std::vector<Ref<Object>> bones;
    for (const std::string& name : element.Bones) bones.emplace_back(Bone(name));
    mesh->HangOn(Bone(element.RootBone), std::move(bones));
  }
  return &piece;
}

std::vector<Renderer*> PlayerCustomizationInstance::Pieces() const {
  std::vector<Renderer*> pieces;
  for (const auto& [category, worn] : AppliedCustomizations)
    for (const Ref<Object>& piece : worn.Objects)
      if (auto* const renderer = piece ? piece->Get<Renderer>() : nullptr) pieces.push_back(renderer);
  return pieces;
}

// --- the avatar

void ActivePlayerCustomizationInstance::Describe(Fields& fields) {
  PlayerCustomizationInstance::Describe(fields);
  fields("ManualInjectOnStart", ManualInjectOnStart);
}

void ActivePlayerCustomizationInstance::Inject(Injector& needs) { needs(manager); }

void ActivePlayerCustomizationInstance::Start() {
  if (ManualInjectOnStart) manager = GetWorld().PersistentScene().container->Get<IPlayerCustomizationManager>();
  Initialize();
}

void ActivePlayerCustomizationInstance::Initialize() {
  if (!manager) return;
  manager->InitializeActiveInstance(*this);
  NameUpdated.Fire(manager->Name());
}

void ActivePlayerCustomizationInstance::Destroyed() {
  if (manager) manager->UnregisterActiveInstance(*this);
}

void ActivePlayerCustomizationInstance::SetVisible(bool visible) {
  isVisible = visible;
  for (Renderer* const piece : Pieces()) piece->SetEnabled(visible);
}

void ActivePlayerCustomizationInstance::SetupLayerName(SortingLayer name) {
  layer = name;
  for (Renderer* const piece : Pieces()) piece->sortingLayer = name;
}

// The materials of all pieces are shared, so the number is their own.
static void CutPieceBy(int mask, Renderer& piece) {
  if (mask)
    piece.block.numbers["_StencilRef"] = static_cast<float>(mask);
  else
    piece.block.numbers.Remove("_StencilRef");
}

void ActivePlayerCustomizationInstance::SetStencil(int mask) {
  stencil = mask;
  for (Renderer* const piece : Pieces()) CutPieceBy(mask, *piece);
}

bool ActivePlayerCustomizationInstance::Covers(Vec2 world) const {
  return std::ranges::any_of(
      Pieces(), [&](const Renderer* piece) { return piece->IsWorking() && piece->Bounds().Contains(world); });
}

void ActivePlayerCustomizationInstance::Show(Object& piece) const {
  auto* const renderer = piece.Get<Renderer>();
  if (!renderer) return;
  renderer->SetEnabled(isVisible);
  if (layer) renderer->sortingLayer = *layer;
  CutPieceBy(stencil, *renderer);
}

// --- on screens

void PreviewPlayerCustomizationInstance::Describe(Fields& fields) {
  PlayerCustomizationInstance::Describe(fields);
  fields("OverrideSortingLayer", OverrideSortingLayer);
  fields("Order", Order);
}

void PreviewPlayerCustomizationInstance::Show(Object& piece) const {
  if (OverrideSortingLayer.empty()) return;
  for (Renderer* const renderer : piece.All<Renderer>()) {
    renderer->sortingLayer = SortingLayer(OverrideSortingLayer);
    renderer->sortingOrder = Order;
  }
}

// --- what it holds

void HeldThing::LateUpdate() {
  if (const auto* const figure = Owner().InParents<PlayerCustomizationInstance>())
    Owner().SetRotation(figure->Owner().Rotation());
}

// --- for those who write a catalogue

void BonesSet::Describe(Fields& fields) {
  fields("Bones", Bones);
  fields("RootBone", RootBone);
}

void SkinnedMeshBones::Describe(Fields& fields) { fields("Renderer", Renderer); }

void SkinnedMeshBones::Update() { log::Info(Renderer ? std::to_string(Renderer->BoneCount()) : "Null"); }

}  // namespace lumora
