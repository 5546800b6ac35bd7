#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/result.h"
#include "engine/base/signal.h"
#include "engine/platform/events.h"

namespace kv {

// What the system's keyboard is asked to offer.
enum class TextInput { off, text, number, email, password };

// Where the program is seen and what the player does there, with an OpenGL ES 3 context that is
// current on the main thread. Main thread.
class Window {
public:
    virtual ~Window() = default;

    // Everything that the system reports, one at a time, at the start of the frame.
    Signal<Event&> event;
    Signal<Notice> notice;  // after `event`, for whoever wants no others

    virtual std::vector<Event> poll() = 0;  // what has come since the last frame

    virtual Vec2 size() const = 0;  // pixels
    virtual bool minimised() const = 0;
    virtual bool has_display() const = 0;  // false: draws off screen

    virtual void show() = 0;  // what was drawn since the last call
    virtual void set_vertical_sync(bool on) = 0;

    // The line that is being edited, in pixels: composed text and its choices appear beside it.
    virtual void set_text_input(TextInput kind, const Rect& line = {}) = 0;
};

// Fails with a text for the player when the system has no window or no OpenGL ES 3 to give. Without
// a size it gets 1280 x 720, or all of a smaller screen.
Result<std::unique_ptr<Window>> open_window(const std::string& title, std::optional<Vec2> size);

}  // namespace kv
