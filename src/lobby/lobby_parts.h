#pragma once

#include <string>

#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "engine/ui/progress_bar.h"
#include "kit/lobby_look.h"

// What choosing and creating characters are made of, beside `LobbyLook`.
namespace kv {

// Can be chosen among others, and stays pressed.
class Card : public Button {
public:
    explicit Card(std::string text = {}, std::function<void()> when_pressed = {});
};

// With an outline only: what a screen offers beside its main action.
class GhostButton : public Button {
public:
    explicit GhostButton(std::string text, std::function<void()> when_pressed = {},
                         float height = 54, float font_size = 20);
};

// Darkens its parent from one edge to a share of its way across, so that texts stand out there.
class EdgeShade : public Picture {
public:
    enum class Edge { left, top, right, bottom };
    EdgeShade(Edge edge, float extent, float opacity);
};

// Readable on any ground.
class OutlinedLabel : public Label {
public:
    OutlinedLabel(std::string text, float size, Colour colour);
};

// Keeps its room when the world's data has no sign for the class.
class ClassIcon : public Picture {
public:
    explicit ClassIcon(float size) : Picture({}, Vec2(size)) {}
    void show(int class_id);
};

class StatRow : public Row {
public:
    StatRow(const char* name, int greatest);
    void show(int value);

private:
    ProgressBar* bar_;
    Label* value_;
    const int greatest_;
};

}  // namespace kv
