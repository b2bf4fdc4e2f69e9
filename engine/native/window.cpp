#include "engine/native/window.h"

#include <SDL.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "base/read_number.h"
#include "base/terminal.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/device/held_keys.h"
#include "engine/device/input.h"
#include "engine/native/cover.h"
#include "engine/native/gles_display.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"

#ifdef __SANITIZE_ADDRESS__
// The graphics driver stays loaded. Else what it keeps in its own globals would count as leaked once the window closes,
// by a library that no report could name any more.
extern "C" int dlclose(void*) noexcept { return 0; }
#endif

namespace lumora {

// What the system knows of the window.
struct Screen {
  Screen() = default;
  Screen(const Screen&) = delete;
  ~Screen() {
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  void Open(const Window::Options& options);

  SDL_Window* window = nullptr;
};

// One world's part of the graphics card. Whatever it holds ends with the window, though the next world keeps the
// screen.
struct CardContext {
  explicit CardContext(SDL_Window* window);
  CardContext(const CardContext&) = delete;
  ~CardContext() { SDL_GL_DeleteContext(context); }

  const SDL_GLContext context;
};

struct Window::Implementation {
  explicit Implementation(World& world) : world(world), input(world.Use<Input>()), drawing(world.Use<Drawing>()) {}
  ~Implementation() {
    if (drawing.display == display) drawing.display = nullptr;
  }
  void Open(const Options& options);
  void Measure();
  void ShowOrRest();
  void Handle(const SDL_Event& event);
  // Window coordinates run from the upper left corner and may be coarser than pixels.
  Vec2 Pixels(float x, float y) const { return {x * density, drawing.ScreenSize().y - y * density}; }

  World& world;
  Input& input;
  Drawing& drawing;
  std::shared_ptr<Screen> screen;
  std::optional<CardContext> context;
  std::shared_ptr<GlesDisplay> display;
  bool isWatched = true;
  float density = 1;
  bool enteringText = false;
  std::shared_ptr<const Texture> shot;  // the last one, and the frame that it shows
  long shotFrame = -1;
};

static std::runtime_error Failure(const char* what) { return std::runtime_error(std::string(what) + SDL_GetError()); }

void Screen::Open(const Window::Options& options) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "0");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO)) throw Failure("There is no screen: ");
  EndWithTheTerminal();  // in order, as SDL does at a SIGTERM
  // Where it finds none, it may draw into memory unasked, and nobody would ever see the game.
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  const char* const asked = SDL_GetHint(SDL_HINT_VIDEODRIVER);
  if (driver == "offscreen" && (!asked || driver != asked))
    throw std::runtime_error("There is no screen; --headless --frames 300 --shot OUT.png makes a picture without one");
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);

  Vec2 size = options.size;
  if (size == Vec2()) {
    SDL_Rect free{0, 0, 1080, 1920};
    SDL_GetDisplayUsableBounds(0, &free);
    const float height = std::min(free.h * 0.92f, 2340.0f);
    size = {std::round(height * 1080 / 2340), std::round(height)};
  }
  window =
      SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, static_cast<int>(size.x),
                       static_cast<int>(size.y), SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (!window) throw Failure("The window does not open: ");
}

CardContext::CardContext(SDL_Window* window) : context(SDL_GL_CreateContext(window)) {
  if (!context) throw Failure("OpenGL ES 3 is missing: ");
}

void Window::Implementation::Open(const Options& options) {
  screen = options.screen;
  if (!screen) {
    screen = std::make_shared<Screen>();
    screen->Open(options);
  }
  SDL_Window* const window = screen->window;
  context.emplace(window);
  display = std::make_shared<GlesDisplay>([window] { SDL_GL_SwapWindow(window); });
  display->wantsNextFrame = [this] { drawing.Redraw(); };
  isWatched = options.isWatched;
  ShowOrRest();
  Measure();

  Device& device = Device::Current();
  if (float dots = 0; !SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dots, nullptr, nullptr) && dots > 0)
    device.screenDensity = dots;
  device.writeClipboard = [](const std::string& text) { SDL_SetClipboardText(text.c_str()); };
  device.readClipboard = [] {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return std::string(text ? text.get() : "");
  };
}

static int RateOf(SDL_Window* window) {
  SDL_DisplayMode mode{};
  SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
  return mode.refresh_rate;
}

void Window::Implementation::Measure() {
  SDL_Window* const window = screen->window;
  int width = 0, height = 0, pixelWidth = 0, pixelHeight = 0;
  SDL_GetWindowSize(window, &width, &height);
  SDL_GL_GetDrawableSize(window, &pixelWidth, &pixelHeight);
  density = width ? static_cast<float>(pixelWidth) / width : 1;
  if (pixelWidth > 0 && pixelHeight > 0) {
    display->size = {static_cast<float>(pixelWidth), static_cast<float>(pixelHeight)};
    drawing.SetScreenSize(display->size);
  }
  drawing.Redraw();

  FrameBeat& beat = world.Use<FramePace>().beat;
  beat.screenRate = RateOf(window);
  SDL_GL_SetSwapInterval(beat.PicturesPerFrame());  // what is drawn early does not show early
}

// Nobody sees a minimised window, and on a phone a game in the background must not draw.
void Window::Implementation::ShowOrRest() {
  if (!isWatched) return;
  const bool isHidden = SDL_GetWindowFlags(screen->window) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED);
  const std::shared_ptr<IDisplay> wanted = isHidden ? nullptr : display;
  if (std::exchange(drawing.display, wanted) != wanted) drawing.Redraw();
}

static std::optional<PointerButton> ButtonOf(int button) {
  switch (button) {
    case SDL_BUTTON_LEFT:
      return PointerButton::Primary;
    case SDL_BUTTON_RIGHT:
      return PointerButton::Secondary;
    case SDL_BUTTON_MIDDLE:
      return PointerButton::Middle;
    default:
      return std::nullopt;
  }
}

static std::optional<Key> KeyOf(const SDL_Keysym& key) {
  const bool command = key.mod & (KMOD_CTRL | KMOD_GUI);
  switch (key.sym) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
      return Key::Back;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      return Key::Enter;
    case SDLK_TAB:
      return Key::Tab;
    case SDLK_BACKSPACE:
      return Key::Backspace;
    case SDLK_DELETE:
      return Key::Delete;
    case SDLK_LEFT:
      return Key::Left;
    case SDLK_RIGHT:
      return Key::Right;
    case SDLK_UP:
      return Key::Up;
    case SDLK_DOWN:
      return Key::Down;
    case SDLK_HOME:
      return Key::Home;
    case SDLK_END:
      return Key::End;
    case SDLK_a:
      return command ? std::optional(Key::SelectAll) : std::nullopt;
    case SDLK_c:
      return command ? std::optional(Key::Copy) : std::nullopt;
    case SDLK_v:
      return command ? std::optional(Key::Paste) : std::nullopt;
    default:
      return std::nullopt;
  }
}

void Window::Implementation::Handle(const SDL_Event& event) {
  const auto touch = [&] {
    const Vec2 size = drawing.ScreenSize();
    return Vec2{event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y};
  };
  const auto finger = static_cast<int>(event.tfinger.fingerId);
  const auto point = [this](int x, int y) { return Pixels(static_cast<float>(x), static_cast<float>(y)); };
  switch (event.type) {
    case SDL_QUIT:
      world.AskToQuit();
      break;
    case SDL_APP_LOWMEMORY:
      world.lowMemory.Fire();
      break;
    case SDL_WINDOWEVENT:
      switch (event.window.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
        case SDL_WINDOWEVENT_DISPLAY_CHANGED:
          Measure();
          break;
        case SDL_WINDOWEVENT_EXPOSED:
          drawing.Redraw();
          break;
      }
      break;
    case SDL_MOUSEMOTION:
      input.MovePointer(point(event.motion.x, event.motion.y));
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      input.MovePointer(point(event.button.x, event.button.y));
      if (const auto button = ButtonOf(event.button.button))
        event.type == SDL_MOUSEBUTTONDOWN ? input.Press(*button) : input.Release(*button);
      break;
    case SDL_MOUSEWHEEL:
      input.ScrollBy({event.wheel.preciseX, event.wheel.preciseY});
      break;
    case SDL_FINGERDOWN:
      input.TouchDown(finger, touch());
      break;
    case SDL_FINGERMOTION:
      input.TouchMove(finger, touch());
      break;
    case SDL_FINGERUP:
      input.TouchUp(finger, touch());
      break;
    case SDL_KEYDOWN:
      if (const auto key = KeyOf(event.key.keysym)) {
        input.PressKey(*key);
        world.Use<HeldKeys>().Set(*key, true);
      }
      break;
    case SDL_KEYUP: {
      SDL_Keysym released = event.key.keysym;
      released.mod |= KMOD_CTRL;  // that key may have been let go first
      if (const auto key = KeyOf(released)) world.Use<HeldKeys>().Set(*key, false);
      break;
    }
    case SDL_TEXTINPUT:
      input.Type(event.text.text);
      break;
  }
}

std::optional<Vec2> ReadWindowSize(std::string_view text) {
  constexpr int LongestSide = 16384;
  const size_t cross = std::min(text.find('x'), text.size());
  const auto width = ReadNumber(text.substr(0, cross), 1, LongestSide);
  const auto height = ReadNumber(text.substr(std::min(cross + 1, text.size())), 1, LongestSide);
  if (!width || !height) return std::nullopt;
  return Vec2{static_cast<float>(*width), static_cast<float>(*height)};
}

Window::Window(World& world, const Options& options) : implementation(std::make_unique<Implementation>(world)) {
  implementation->Open(options);
}

Window::~Window() = default;

const std::shared_ptr<Screen>& Window::GetScreen() const { return implementation->screen; }

void Window::Cover(const Texture& picture) {
  const Vec2 size = implementation->display->size;
  CoverWindow(picture, static_cast<int>(size.x), static_cast<int>(size.y));
  SDL_GL_SwapWindow(implementation->screen->window);
}

void Window::ReadEvents() {
  Implementation& own = *implementation;
  if (own.input.wantsText != own.enteringText) {
    own.enteringText = own.input.wantsText;
    own.enteringText ? SDL_StartTextInput() : SDL_StopTextInput();
  }
  SDL_Event event;
  while (SDL_PollEvent(&event)) own.Handle(event);
  own.ShowOrRest();
  // A phone that spares its battery shows fewer pictures, untold: each frame would last twice as long from then on.
  if (RateOf(own.screen->window) != own.world.Use<FramePace>().beat.screenRate) own.Measure();
  // No event tells that the focus is elsewhere from the beginning. A picture in memory never gets it.
  if (SDL_GetCurrentVideoDriver() != std::string_view("offscreen"))
    own.world.SetFocus(SDL_GetWindowFlags(own.screen->window) & SDL_WINDOW_INPUT_FOCUS);
}

std::shared_ptr<const Texture> Window::Shoot() {
  Implementation& own = *implementation;
  const auto& drawnFrames = own.drawing.LastFrame().drawnFrames;
  if (own.shotFrame != drawnFrames) own.drawing.Redraw();
  own.display->shoot = [&own](std::shared_ptr<Texture> picture) { own.shot = std::move(picture); };
  const auto watched = std::exchange(own.drawing.display, own.display);
  bool& usesThreads = own.world.Use<Assets>().usesThreads;
  const bool wasFluent = std::exchange(usesThreads, false);  // nothing that it shows may come later
  own.drawing.Draw();
  usesThreads = wasFluent;
  own.drawing.display = watched;
  own.display->shoot = nullptr;
  own.shotFrame = drawnFrames;
  return own.shot;
}

}  // namespace lumora
