/*
 * Stands in for the window and the process of the operating system. A test writes input and
 * answers into plain public fields, the engine reads them through the virtual methods, and what
 * the engine asks for is kept in other fields for the test to inspect. Nothing here reaches the
 * real system: a shown frame is a number, a vibration an entry in a list. A change to a field
 * therefore counts from the next call that reads it.
 */
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/platform/event_queue.h"
#include "engine/platform/process.h"
#include "engine/platform/window.h"

namespace kv {

// A window that the test plays with: `input.press(EventQueue::LEFT, {10, 10})`, then a frame.
struct TestWindow final : Window {
    EventQueue input;
    Vec2 pixels{1280, 720};
    bool is_minimised = false;
    bool vertical_sync = true;
    TextInput text_input = TextInput::off;
    int shown = 0;  // frames

    // Hands over what the test has pushed into `input` since the last poll.
    std::vector<Event> poll() override { return input.take(); }
    Vec2 size() const override { return pixels; }
    bool minimised() const override { return is_minimised; }
    bool has_display() const override { return true; }
    void show() override { ++shown; }
    void set_vertical_sync(bool on) override { vertical_sync = on; }
    void set_text_input(TextInput kind, const Rect&) override { text_input = kind; }
};

// Answers what the test has written into it, and keeps what the program asked for.
struct TestProcess final : Process {
    // One place for what the overrides below return. The flag `is_phone` decides whether the
    // requests that need a phone succeed.
    struct {
        Machine machine;
        Memory memory;
        std::int64_t allocated = 0;
        Screen screen;
        std::string language = "ru";
        std::vector<NetworkInterface> network_interfaces;
        Rect safe_area;
        ScreenKeyboard keyboard;
        Battery battery;
        int thermal_status = -1;
        std::optional<Connectivity> connectivity;
        std::vector<ExitRecord> exit_records;
        // Not owned: the test keeps the store alive as long as the engine may ask for it.
        KeyStore* key_store = nullptr;
        std::string renderer = "gl_compatibility";
        bool is_phone = false;  // can vibrate and so on
    } answers;

    // Serves both ways: a test reads here what was copied, or puts text here for the program to
    // paste.
    std::string copied;
    std::vector<std::string> links;
    std::vector<int> vibrations;  // milliseconds
    bool in_background = false;
    bool in_world = false;
    bool ended = false;

    // A reference into `answers`, so a later change by the test shows through it; the methods that
    // return by value give a snapshot.
    const Machine& machine() const override { return answers.machine; }
    Memory memory() const override { return answers.memory; }
    std::int64_t allocated() const override { return answers.allocated; }
    Screen screen() const override { return answers.screen; }
    std::string language() const override { return answers.language; }
    std::vector<NetworkInterface> network_interfaces() const override {
        return answers.network_interfaces;
    }
    std::string clipboard() const override { return copied; }
    void set_clipboard(const std::string& text) override { copied = text; }
    // Only leaves a mark. Unlike a real end of the process this call returns, and the code after
    // it goes on running.
    void end_now() override { ended = true; }

    Rect safe_area() const override { return answers.safe_area; }
    ScreenKeyboard keyboard() const override { return answers.keyboard; }
    Battery battery() const override { return answers.battery; }
    int thermal_status() const override { return answers.thermal_status; }
    std::optional<Connectivity> connectivity() const override { return answers.connectivity; }
    std::vector<ExitRecord> exit_records() const override { return answers.exit_records; }
    KeyStore* key_store() override { return answers.key_store; }
    std::string renderer() const override { return answers.renderer; }

    bool vibrate(int milliseconds) override {
        // Without a phone nothing is recorded, so an empty list can also mean that the request was
        // refused.
        if (answers.is_phone) vibrations.push_back(milliseconds);
        return answers.is_phone;
    }
    // An assignment, not a comparison: on a phone the flag becomes true and the call succeeds,
    // otherwise both are false.
    bool move_to_background() override { return in_background = answers.is_phone; }
    bool set_in_world(bool now) override {
        // Kept whether or not this is a phone; only the returned value differs.
        in_world = now;
        return answers.is_phone;
    }

private:
    bool browse(const std::string& address) override {
        links.push_back(address);
        return true;
    }
};

}  // namespace kv
