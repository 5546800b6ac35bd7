/*
 * Puts a window and its OpenGL ES 3 context on top of SDL and turns SDL's events into the
 * engine's. `open_window` sets hints, starts the video subsystem, states what context it wants and
 * only then makes the window; the object it returns takes all of that down again. In each frame
 * `poll` drains SDL's queue through the `translate` overloads into `events_`, which also keeps the
 * modifier keys from one event to the next. SDL places the mouse in points while the engine counts
 * in pixels, so positions are converted on the way in and the text line on the way out.
 */
#include <SDL.h>

#include <algorithm>
#include <csignal>
#include <string_view>

#include "engine/base/log.h"
#include "engine/platform/event_queue.h"
#include "engine/platform/window.h"

namespace kv {
namespace {

// The values of `Key` are SDL's own keycodes, so `translate` can cast a keysym without a table.
// These checks stop the build if the two ever part.
static_assert(static_cast<int>(Key::f12) == SDLK_F12 && static_cast<int>(Key::del) == SDLK_DELETE);
static_assert(static_cast<int>(Key::page_up) == SDLK_PAGEUP &&
              static_cast<int>(Key::up) == SDLK_UP);
static_assert(static_cast<int>(Key::keypad_enter) == SDLK_KP_ENTER);
static_assert(static_cast<int>(Key::left_shift) == SDLK_LSHIFT);
static_assert(static_cast<int>(Key::right_shift) == SDLK_RSHIFT);
static_assert(static_cast<int>(Key::back) == SDLK_AC_BACK);

// Names a key by its place, as a US keyboard labels it. The string follows the order of SDL's
// scancodes from A to the slash: the place of Q is 20, A is 4, and index 16 holds 'q'.
Key key_at(SDL_Scancode place) {
    constexpr std::string_view US_LAYOUT =
        "abcdefghijklmnopqrstuvwxyz1234567890\r\x1b\b\t -=[]\\#;'`,./";
    // A place before A wraps round to a huge index, which the size check turns away.
    const auto index = static_cast<std::size_t>(place) - SDL_SCANCODE_A;
    if (index < US_LAYOUT.size()) return Key{static_cast<std::uint32_t>(US_LAYOUT[index])};
    if (place == SDL_SCANCODE_DELETE) return Key::del;
    return Key{static_cast<std::uint32_t>(SDL_SCANCODE_TO_KEYCODE(place))};
}

Mods mods_of(int state) {
    return {.ctrl = (state & KMOD_CTRL) != 0,
            .shift = (state & KMOD_SHIFT) != 0,
            .alt = (state & KMOD_ALT) != 0,
            .meta = (state & KMOD_GUI) != 0};
}

constexpr SDL_Point USUAL{1280, 720};

// For the inside of a window, in points.
SDL_Point screen_room() {
    constexpr int TITLE = 40;  // nobody tells its height before there is a window
    SDL_Rect room;
    // Needs the video subsystem: before it starts, the driver's name is null.
    const bool seen = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    if (!seen || SDL_GetDisplayUsableBounds(0, &room) != 0) return USUAL;
    return {room.w, room.h - TITLE};
}

class SdlWindow final : public Window {
public:
    SdlWindow(SDL_Window* window, SDL_GLContext context) : window_(window), context_(context) {}
    // The context goes before its window, and both before the subsystem that they live in.
    ~SdlWindow() override {
        SDL_GL_DeleteContext(context_);
        SDL_DestroyWindow(window_);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    std::vector<Event> poll() override {
        for (SDL_Event e; SDL_PollEvent(&e);) translate(e);
        return events_.take();
    }

    Vec2 size() const override {
        int width = 0, height = 0;
        SDL_GetWindowSizeInPixels(window_, &width, &height);
        return {width, height};
    }
    bool minimised() const override {
        return (SDL_GetWindowFlags(window_) & SDL_WINDOW_MINIMIZED) != 0;
    }
    bool has_display() const override {
        return std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    }

    void show() override { SDL_GL_SwapWindow(window_); }
    void set_vertical_sync(bool on) override { SDL_GL_SetSwapInterval(on ? 1 : 0); }

    void set_text_input(TextInput kind, const Rect& line) override {
        // SDL wants points here: with two pixels to a point, a line at 300 is passed as 150.
        const Vec2 at = line.at / pixels_a_point(), size = line.size / pixels_a_point();
        const SDL_Rect area{static_cast<int>(at.x), static_cast<int>(at.y),
                            static_cast<int>(size.x), static_cast<int>(size.y)};
        SDL_SetTextInputRect(&area);
        kind == TextInput::off ? SDL_StopTextInput() : SDL_StartTextInput();
    }

private:
    void translate(const SDL_Event& e) {
        switch (e.type) {
            case SDL_QUIT:
                // SDL makes this event from SIGTERM too, so the hang-up signal that `open_window`
                // passes on arrives here.
                return events_.push(Notice::close_asked);
            case SDL_APP_DIDENTERBACKGROUND:
                return events_.push(Notice::paused);
            case SDL_APP_DIDENTERFOREGROUND:
                return events_.push(Notice::resumed);
            case SDL_APP_LOWMEMORY:
                return events_.push(Notice::memory_low);
            case SDL_WINDOWEVENT:
                return translate(e.window);

            case SDL_MOUSEMOTION:
                return events_.move_mouse(pixels(e.motion.x, e.motion.y));
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                return translate(e.button);
            case SDL_MOUSEWHEEL:
                // SDL's wheel event carries no modifiers, so those of the last key event are used.
                // `preciseY` keeps the fractions of a notch that touchpads send.
                return events_.push(PointerEvent{.kind = PointerEvent::Kind::wheel,
                                                 .screen = pixels(e.wheel.mouseX, e.wheel.mouseY),
                                                 .amount = e.wheel.preciseY,
                                                 .mods = events_.mods});
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP:
                return translate(e.tfinger);

            case SDL_KEYDOWN:
            case SDL_KEYUP:
                return translate(e.key);
            case SDL_TEXTINPUT:
                return events_.push(TextEvent{e.text.text});
            case SDL_TEXTEDITING:
                return events_.push(TextEvent{e.edit.text, true});
            // Long compositions come this way because of the extended text hint. Their text is
            // allocated by SDL and has to be freed here, after the push that reads it.
            case SDL_TEXTEDITING_EXT:
                events_.push(TextEvent{e.editExt.text, true});
                return SDL_free(e.editExt.text);
        }
    }

    void translate(const SDL_WindowEvent& e) {
        switch (e.event) {
            case SDL_WINDOWEVENT_FOCUS_LOST:
                return events_.push(Notice::focus_lost);
            case SDL_WINDOWEVENT_FOCUS_GAINED:
                return events_.push(Notice::focus_gained);
            case SDL_WINDOWEVENT_SIZE_CHANGED:
                return events_.push(WindowResized{size()});
            case SDL_WINDOWEVENT_LEAVE:  // the mouse hovers over nothing any more
                return events_.push(PointerEvent{.screen = {-1, -1}});
        }
    }

    void translate(const SDL_MouseButtonEvent& e) {
        constexpr EventQueue::Source BUTTONS[]{EventQueue::LEFT, EventQueue::MIDDLE,
                                               EventQueue::RIGHT};
        // SDL numbers buttons from 1 in the order of the table: 3 becomes index 2, the right one.
        // Side buttons, from 4 on, are dropped.
        if (e.button > std::size(BUTTONS)) return;
        const auto button = BUTTONS[e.button - SDL_BUTTON_LEFT];
        const Vec2 at = pixels(e.x, e.y);
        e.state == SDL_PRESSED ? events_.press(button, at) : events_.release(button, at);
    }

    void translate(const SDL_TouchFingerEvent& e) {
        // The fingers on a touchpad move the mouse and touch nothing on the screen.
        if (SDL_GetTouchDeviceType(e.touchId) == SDL_TOUCH_DEVICE_INDIRECT_RELATIVE) return;
        // Fingers come as shares of the window, so they need no detour over points: 0.5 of 1280
        // pixels is 640.
        const Vec2 at = Vec2(e.x, e.y) * size();
        if (e.type == SDL_FINGERDOWN) events_.press(e.fingerId, at);
        if (e.type == SDL_FINGERMOTION) events_.move_finger(e.fingerId, at);
        if (e.type == SDL_FINGERUP) events_.release(e.fingerId, at);
    }

    void translate(const SDL_KeyboardEvent& e) {
        events_.mods = mods_of(e.keysym.mod);
        // `key` follows the player's layout, `physical` the place: on a French keyboard the key
        // right of Tab gives 'a' and 'q'.
        events_.push(KeyEvent{.key = Key{static_cast<std::uint32_t>(e.keysym.sym)},
                              .physical = key_at(e.keysym.scancode),
                              .pressed = e.state == SDL_PRESSED,
                              .repeat = e.repeat != 0,
                              .mods = events_.mods});
    }

    // The system counts in points, of which one may be several pixels wide.
    float pixels_a_point() const {
        int width = 0;
        SDL_GetWindowSize(window_, &width, nullptr);
        return width > 0 ? size().x / static_cast<float>(width) : 1;
    }
    Vec2 pixels(int x, int y) const { return Vec2(x, y) * pixels_a_point(); }

    SDL_Window* window_;
    SDL_GLContext context_;
    EventQueue events_;
};

}  // namespace

Result<std::unique_ptr<Window>> open_window(const std::string& title, std::optional<Vec2> size) {
    // A finger is no mouse and a mouse no finger: one press is one event.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    // Android's back button then arrives as a key, `Key::back`, instead of leaving the program.
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return Failure{SDL_GetError()};
    // A closed terminal asks the program to end, unless whoever started it wants it to go on.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);

    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    const SDL_Point room = screen_room();
    // Usable bounds of 1366 x 728 leave a room of 1366 x 688: too low for 720, so the window
    // starts at 1280 x 688 and is maximised later. A size that was asked for is taken as it is.
    const bool fits = size || (room.x >= USUAL.x && room.y >= USUAL.y);
    const int width = size ? static_cast<int>(size->x) : std::min(USUAL.x, room.x);
    const int height = size ? static_cast<int>(size->y) : std::min(USUAL.y, room.y);
    SDL_Window* window = SDL_CreateWindow(
        title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
        SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    SDL_GLContext context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) {
        // Taken first, as the clean-up may put another error in its place. A missing window leads
        // here too, since the context is null then.
        Failure failure{SDL_GetError()};
        if (window) SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return failure;
    }
    // Not at its creation: a strict Wayland desktop ends programs whose first picture does not have
    // the size of a maximised window.
    if (!fits) SDL_MaximizeWindow(window);
    SDL_StopTextInput();  // on by default; only text fields ask for it
    auto opened = std::make_unique<SdlWindow>(window, context);
    opened->set_vertical_sync(true);
    return std::unique_ptr<Window>(std::move(opened));
}

}  // namespace kv
