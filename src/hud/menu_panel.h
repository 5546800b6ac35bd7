#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/picture.h"
#include "engine/ui/tween.h"

namespace kv {

class Column;
class Label;
class MenuTileButton;
class Row;
class ScrollArea;

// The open main menu: slides in from the right, with a tile for each window of the game. A touch
// beside it closes it.
class MenuPanel : public ColourRect {
public:
    explicit MenuPanel(std::function<bool(const std::string& id)> offers);

    void open();
    void close() { set_visible(false); }
    Signal<const std::string&> chosen;  // the id of a tile

    void ready() override;

private:
    void fill(Row& row);
    void refresh_tiles();
    void choose_icons();
    void fill_header();

    const std::function<bool(const std::string& id)> offers_;
    Control& area_;  // within the safe part of the screen
    Control* sheet_ = nullptr;
    ScrollArea* scroll_ = nullptr;
    Label *name_ = nullptr, *rank_ = nullptr, *money_ = nullptr;
    Picture* coin_ = nullptr;
    std::vector<MenuTileButton*> tiles_;
    Tween slide_;
};

}  // namespace kv
