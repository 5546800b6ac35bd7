/*
 * Sends SDL events and GL calls through a real window of 64 by 32 pixels opened off screen. A test
 * pushes events into SDL's own queue and reads back what poll() turns them into, so the
 * translation is checked end to end. The fixture polls once at the start, because events left from
 * the opening would be counted with those of the test. Opening may give null, so a test asserts
 * the window before it uses it.
 */
#include <GLES3/gl3.h>
#include <SDL.h>
#include <gtest/gtest.h>

#include <array>
#include <csignal>

#include "support/software_screen.h"

namespace kv {
namespace {

// The window is opened by its member initialiser, which runs before the constructor's body, so the
// body can already poll it.
struct SdlWindowTest : testing::Test {
    SdlWindowTest() {
        if (window) window->poll();  // what its opening caused
    }

    // What the window makes of one event of the system.
    template <class T>
    T after(SDL_Event event) {
        // SDL copies the event into its queue, so the local one may go. Exactly one event of type
        // T must come back; otherwise the check fails and a default T is returned, which lets the
        // caller go on without reading through null.
        SDL_PushEvent(&event);
        const auto events = window->poll();
        const T* made = events.size() == 1 ? std::get_if<T>(&events.front()) : nullptr;
        EXPECT_TRUE(made);
        return made ? *made : T{};
    }

    std::unique_ptr<Window> window = open_off_screen({64, 32});
};

// A failed compilation is noted as a test failure, yet the shader is still returned and the test
// goes on.
GLuint compiled(GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint done = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    EXPECT_TRUE(done);
    return shader;
}

TEST_F(SdlWindowTest, draws_with_shaders_without_a_display) {
    ASSERT_TRUE(window);
    EXPECT_FALSE(window->has_display());
    EXPECT_EQ(window->size(), Vec2(64, 32));

    const GLuint program = glCreateProgram();
    // The corners come from gl_VertexID, so no buffer is needed: ids 0 to 3 give x = -1, 0, -1, 0
    // and y = -1, -1, 1, 1. "#version" has to be on the first line of the source, hence right
    // after the bracket.
    glAttachShader(program, compiled(GL_VERTEX_SHADER, R"(#version 300 es
        void main() {  // the left half
            gl_Position = vec4(float(gl_VertexID & 1) - 1.0, float(gl_VertexID & 2) - 1.0, 0, 1);
        })"));
    glAttachShader(program, compiled(GL_FRAGMENT_SHADER, R"(#version 300 es
        precision mediump float;
        out vec4 colour;
        void main() { colour = vec4(0, 1, 0, 1); })"));
    glLinkProgram(program);
    glUseProgram(program);
    glViewport(0, 0, 64, 32);
    glClearColor(1, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);

    const auto pixel = [](int x, int y) {
        std::array<std::uint8_t, 4> rgba{};
        glReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
        return rgba;
    };
    // x = 16 lies in the half that was drawn, x = 48 in the half that has just the clear colour.
    EXPECT_EQ(pixel(16, 16), (std::array<std::uint8_t, 4>{0, 255, 0, 255}));
    EXPECT_EQ(pixel(48, 16), (std::array<std::uint8_t, 4>{255, 0, 0, 255}));
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
    window->show();
}

TEST_F(SdlWindowTest, names_keys_by_layout_and_by_place) {
    ASSERT_TRUE(window);
    struct Case {
        SDL_Keycode code;
        SDL_Scancode place;
        Key key, physical;
    };
    // The first two columns are what SDL reports, the last two what is expected: the key by layout
    // and the key by place. In the second row a Cyrillic code point passes unchanged while the
    // place is still q.
    const Case cases[]{
        {SDLK_a, SDL_SCANCODE_Q, Key{'a'}, Key{'q'}},  // a French keyboard
        {0x439, SDL_SCANCODE_Q, Key{0x439}, Key{'q'}},
        {SDLK_EQUALS, SDL_SCANCODE_EQUALS, Key{'='}, Key{'='}},
        {SDLK_0, SDL_SCANCODE_0, Key{'0'}, Key{'0'}},
        {SDLK_SLASH, SDL_SCANCODE_SLASH, Key{'/'}, Key{'/'}},
        {SDLK_RETURN, SDL_SCANCODE_RETURN, Key::enter, Key::enter},
        {SDLK_KP_ENTER, SDL_SCANCODE_KP_ENTER, Key::keypad_enter, Key::keypad_enter},
        {SDLK_DELETE, SDL_SCANCODE_DELETE, Key::del, Key::del},
        {SDLK_F12, SDL_SCANCODE_F12, Key::f12, Key::f12},
        {SDLK_UP, SDL_SCANCODE_UP, Key::up, Key::up},
    };
    for (const auto& c : cases) {
        SDL_Event event{.type = SDL_KEYDOWN};
        event.key.state = SDL_PRESSED;
        event.key.keysym.sym = c.code;
        event.key.keysym.scancode = c.place;
        const auto made = after<KeyEvent>(event);
        EXPECT_EQ(made.key, c.key) << SDL_GetKeyName(c.code);
        EXPECT_EQ(made.physical, c.physical) << SDL_GetKeyName(c.code);
        EXPECT_TRUE(made.pressed);
    }
}

// Shift is long released when a slow frame hears of both keys.
TEST_F(SdlWindowTest, tells_the_modifiers_held_at_each_event) {
    ASSERT_TRUE(window);
    const auto push = [](SDL_EventType type, SDL_Keycode code, int mods) {
        SDL_Event event{.type = type};
        event.key.state = type == SDL_KEYDOWN ? SDL_PRESSED : SDL_RELEASED;
        event.key.keysym.sym = code;
        event.key.keysym.mod = static_cast<Uint16>(mods);
        SDL_PushEvent(&event);
    };
    push(SDL_KEYDOWN, SDLK_LSHIFT, KMOD_LSHIFT);
    push(SDL_KEYDOWN, SDLK_F3, KMOD_LSHIFT);
    // An SDL mouse event has no field for modifiers, and pushed events do not change SDL's own
    // keyboard state. The Shift of the click can thus come just from the key events queued before
    // it.
    SDL_Event click{.type = SDL_MOUSEBUTTONDOWN};
    click.button.state = SDL_PRESSED;
    click.button.button = SDL_BUTTON_LEFT;
    SDL_PushEvent(&click);
    push(SDL_KEYUP, SDLK_LSHIFT, KMOD_NONE);

    // One poll takes the whole queue, in order: Shift down, F3 down, click, Shift up.
    const auto events = window->poll();
    ASSERT_EQ(events.size(), 4u);
    EXPECT_TRUE(std::get<KeyEvent>(events[1]).mods.shift);
    EXPECT_TRUE(std::get<PointerEvent>(events[2]).mods.shift);
    EXPECT_FALSE(std::get<KeyEvent>(events[3]).mods.shift);
}

TEST_F(SdlWindowTest, reports_fingers_in_pixels_and_a_closed_window_as_a_notice) {
    ASSERT_TRUE(window);
    // SDL gives finger places as fractions of the window: 0.5 * 64 = 32 and 0.25 * 32 = 8. The
    // system's finger id 3 is not passed on; the first finger down is pointer 0.
    SDL_Event finger{.type = SDL_FINGERDOWN};
    finger.tfinger.fingerId = 3;
    finger.tfinger.x = 0.5f;
    finger.tfinger.y = 0.25f;
    const auto press = after<PointerEvent>(finger);
    EXPECT_EQ(press.screen, Vec2(32, 8));
    EXPECT_EQ(press.pointer, 0);
    EXPECT_TRUE(press.touch);

    EXPECT_EQ(after<Notice>({.type = SDL_QUIT}), Notice::close_asked);
}

TEST_F(SdlWindowTest, takes_a_closed_terminal_for_a_closed_window) {
    // This would also undo a handler set while the fixture's window was opened, so a second window
    // is opened after it.
    std::signal(SIGHUP, SIG_DFL);  // whatever has started the tests
    const auto another = open_off_screen({64, 32});
    another->poll();
    // raise() returns after a handler has run, so the next poll can already report it.
    raise(SIGHUP);
    const auto events = another->poll();
    ASSERT_EQ(events.size(), 1u);
    EXPECT_EQ(std::get<Notice>(events.front()), Notice::close_asked);
}

}  // namespace
}  // namespace kv
