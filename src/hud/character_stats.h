#pragma once

#include <vector>

#include "engine/ui/containers.h"

namespace kv {

class IconSlot;
class Label;
struct HennaInfo;
struct UserInfo;

void make_section(Node& lines, const char* title);  // a title, and a thin line behind it

// The six numbers that all others follow from, and what the symbols on the skin add to them.
class BaseStats : public Column {
public:
    BaseStats();
    void show(const UserInfo* who, const HennaInfo& henna);  // null: nothing is known yet

private:
    struct Tile {
        Label *value, *bonus;
    };
    std::vector<Tile> tiles_;
    Label* symbols_;
};

// All the others, in groups.
class StatTable : public Column {
public:
    StatTable();
    void show(const UserInfo* who);

private:
    void find_icons();
    void fit();

    std::vector<Grid*> grids_;
    struct Line {
        IconSlot* icon;
        Label *glyph, *value;
    };
    std::vector<Line> lines_;
    bool has_icons_ = false;
};

}  // namespace kv
