#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/signal.h"
#include "kit/look.h"
#include "kit/ui_tex.h"

namespace kv {

class SettingsUi;

// Note of a style box that a look has built.
struct BuiltBox {
    Recipe recipe;
    const Look* look;
};

// The look of the game: a theme that dresses all controls, and single boxes for what screens draw
// or mark out themselves. A box is null when the look in force has none.
class UiStyle : public Object {
public:
    UiStyle(Engine& engine, SettingsUi& settings);

    const ThemePtr& theme();

    // --- boxes; each call makes one that its caller may edit ---

    StyleBoxPtr box(const Recipe& recipe);
    StyleBoxPtr window(float alpha = 0.92f, float margin = 10) {  // never null
        return box(WindowBox{alpha, margin});
    }
    StyleBoxPtr slot_box(BoxState state = BoxState::normal, float margin = 3) {
        return box(SlotBox{state, margin});
    }
    // One for all that ask for the same, so nobody edits it.
    StyleBoxPtr slot_box_cached(BoxState state = BoxState::normal, float margin = 3,
                                Colour tint = WHITE);
    static StyleBoxPtr panel(float alpha = 0.78f, float margin = 8, bool border = true);

    // --- pictures of the world's data ---

    static constexpr std::string_view WINDOW_TEX = "ZrUI_CH3.npc2_back";
    static constexpr std::string_view BUTTON_TEX = "ZrUI_CH3.Btn1_normal";

    TexturePtr tex(std::string_view name) { return pictures_.named_texture(name); }
    StyleBoxPtr tex_box(std::string_view name, const Sides& patch = 4,
                        std::optional<Sides> margins = {}, Colour tint = WHITE);

    // Of the gauges. Without pictures for its colour a gauge draws itself.
    static constexpr Colour CP = Colour::hex(0xd99a1e), HP = Colour::hex(0xb8261e),
                            MP = Colour::hex(0x2a5fc4), EXP = Colour::hex(0xd8c040);
    struct BarTextures {
        TexturePtr fill, back;
    };
    std::optional<BarTextures> bar_textures(Colour colour);

    // --- the look in force ---

    const Look& look() const { return *look_; }
    bool royal() const { return look_ == looks_.find("royal")->get(); }
    // "royal", "classic" or the name of a colour scheme.
    void set_look(std::string_view id);
    Signal<> look_changed;  // the theme has already

private:
    void fill_theme();
    void dress_windows();
    void dress_fields();
    void dress_sliders();
    // What the look has no box for is left to the theme behind this one.
    void put(std::initializer_list<Widget> widgets, std::initializer_list<Box> slots,
             const Recipe& recipe, std::optional<Sides> margins = {});

    struct SharedSlot {
        const Look* look;
        BoxState state;
        float margin;
        Colour tint;
        StyleBoxPtr box;
    };

    Engine& engine_;
    SettingsUi& settings_;
    UiTex pictures_;
    OrderedMap<std::string, std::unique_ptr<Look>> looks_;
    Look* look_;
    ThemePtr theme_;
    std::vector<SharedSlot> slots_;
};

}  // namespace kv
