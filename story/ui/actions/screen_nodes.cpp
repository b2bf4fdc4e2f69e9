#include "engine/draw/material.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "framework/module_frame/module.h"
#include "story/missions/actions/action_node.h"
#include "story/ui/actions/ui_executors.h"
#include "story/ui/actions/ui_nodes.h"
#include "story/ui/panels/notification_panel.h"
#include "story/ui/vignettes/vignette_view_manager.h"

namespace lumora {

enum class GradientMode { Single, HorizontalGradient, VerticalGradient, FourCornersGradient };
template <>
inline constexpr std::string_view EnumNames<GradientMode>[] = {"Single", "HorizontalGradient", "VerticalGradient",
                                                               "FourCornersGradient"};

namespace {

class ScreenFadeActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("fade_type", type);
    ports.In("fade_time", seconds);
    ports.In("fade_color", color);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    ScreenFadeActionModel model;
    model.FadeType = type();
    model.FadeTimeInSeconds = seconds();
    model.FadeColor = color();
    return Make<ScreenFadeExecutor>(model, delay);
  }

  ValueInput<FadeType> type;
  ValueInput<float> seconds = 0.5f;
  ValueInput<Color> color = Color{0, 0, 0, 0};
};

class LetterBoxActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("transition_seconds", seconds);
    ports.In("transition_type", type);
    ports.In("size", size);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    LetterBoxActionModel model;
    model.TransitionTimeInSeconds = seconds();
    model.TransitionType = type();
    model.Size = size();
    return Make<LetterBoxExecutor>(model, delay);
  }

  ValueInput<float> seconds = 1;
  ValueInput<LetterBoxTransitionType> type;
  ValueInput<Vec2> size;
};

struct VignetteEntity {
  bool ShouldBeShown = false;
  std::shared_ptr<Template> VignetteSceneObject;
  void Describe(Fields& fields) {
    fields("ShouldBeShown", ShouldBeShown);
    fields("VignetteSceneObject", VignetteSceneObject);
  }
};

class VignetteActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("Vignette", vignette);
    ports.LinkedIn("View_Data", viewData);
  }
  void Check(const Json& place) const override {
    if (IsInputConnected("Vignette")) return;
    const auto& source = vignette.stored.VignetteSceneObject;
    if (!source || !VignetteViewManager::CallsBack(*source))
      place.Fail("expected a vignette that tells when it has come and when it has gone");
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    VignetteActionModel model;
    model.VignetteSceneObject = vignette().VignetteSceneObject;
    model.ShouldBeShown = vignette().ShouldBeShown;
    model.ViewData = viewData();
    return Make<VignetteExecutor>(model, delay);
  }

  ValueInput<VignetteEntity> vignette;
  ValueInput<std::shared_ptr<VignetteViewData>> viewData;
};

// A gradient takes as many of the four colours as it needs, from the first on.
class TextActionNode final : public BaseActionNode {
 public:
  void Describe(Fields& fields) override {
    BaseActionNode::Describe(fields);
    fields("textMaterial", textMaterial);
    fields("useGradient", useGradient);
    fields("gradientMode", gradientMode);
  }

 private:
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("direction", direction);
    ports.In("show", show);
    ports.In("text", words);
    ports.In("font_color", fontColor);
    ports.In("font_size", fontSize);
    for (int i = 0; const char* id : {"top_left_color", "top_right_color", "bottom_left_color", "bottom_right_color"})
      ports.In(id, colors[i++]);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    TextActionModel model;
    TextEntity& text = model.TextEntity;
    text.TextMaterial = textMaterial;
    text.Direction = direction();
    text.Show = show();
    text.Text = words();
    text.FontColor = fontColor();
    text.FontSize = fontSize();
    text.UseGradient = useGradient;
    text.GradientMode = static_cast<int>(gradientMode);

    constexpr int colorOfCorner[][4] = {{0, 0, 0, 0}, {0, 1, 0, 1}, {0, 0, 1, 1}, {0, 1, 2, 3}};
    for (int i = 0;
         Color * corner : {&text.TopLeftColor, &text.TopRightColor, &text.BottomLeftColor, &text.BottomRightColor})
      *corner = colors[colorOfCorner[text.GradientMode][i++]]();
    return Make<TextExecutor>(model, delay);
  }

  std::shared_ptr<Material> textMaterial;
  bool useGradient = false;
  GradientMode gradientMode = GradientMode::VerticalGradient;

  ValueInput<TextAnimationDirection> direction = TextAnimationDirection::Center;
  ValueInput<bool> show;
  ValueInput<std::string> words;
  ValueInput<float> fontSize = 50;
  ValueInput<Color> fontColor;
  std::array<ValueInput<Color>, 4> colors;
};

class ShowNotificationActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("background_sprite", background);
    ports.In("icon_sprite", icon);
    ports.In("description_text", description);
    ports.In("title_text", title);
    ports.In("ui_alias", alias);
    ports.In("idle_time", idleTime);
    ports.In("notification_template", source);
  }
  void Check(const Json& place) const override {
    if (IsInputConnected("notification_template")) return;
    if (!source.stored || !source.stored->Top().Get<NotificationPanel>())
      place.Fail("expected a \"notification_template\" with a NotificationPanel");
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    ShowNotificationActionModel model;
    model.NotificationTemplate = source();
    model.BackgroundSprite = background();
    model.IconSprite = icon();
    model.TitleText = title();
    model.DescriptionText = description();
    model.IdleTimeInSeconds = idleTime();
    model.OpenUiAlias = alias();
    return Make<ShowNotificationExecutor>(model, delay);
  }

  ValueInput<std::shared_ptr<Sprite>> background, icon;
  ValueInput<std::string> description, title, alias;
  ValueInput<float> idleTime;
  ValueInput<std::shared_ptr<Template>> source;
};

}  // namespace

void AddScreenNodes(ModuleLibrary& library) {
  library.Add<ScreenFadeActionNode>();
  library.Add<LetterBoxActionNode>();
  library.Add<VignetteActionNode>();
  library.Add<TextActionNode>();
  library.Add<ShowNotificationActionNode>();
}

}  // namespace lumora
