#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/object.h"
#include "kit/hud_place.h"

namespace kv {

class Engine;
class I18n;
class Platform;
class SettingsUi;

// A change of place on the screen.
struct HudMove {
    std::optional<float> mirror;  // x of the line about which it is mirrored first
    float scale = 1;
    Vec2 pivot{0, 0};  // of the scale; stays where it is
    Vec2 shift{0, 0};  // in the end

    Rect operator()(Rect rect) const;
    bool changes() const { return mirror || scale != 1 || shift != Vec2(0); }
};

// Where an element of the HUD, or a part of one, has come to lie.
struct HudPlaced {
    Rect rect;  // on the screen
    HudMove move;
    std::vector<HudMove> moves;  // those of the element that it follows, then its own
    std::string title;           // in the player's language
    std::string follow;          // the element that it moves with
    std::string whole;           // of a part: its element
    bool shown = false;
    bool hidden = false;  // by the player
    bool edit = false;    // whether the player may arrange it now
    bool has_parts = false;
};

// Lets the player move, scale, fade and hide everything that is marked with a `HudElement`. The
// modules lay out their controls as if there were no such thing; what the player wants is laid over
// that before each drawing. To move a control by itself, a module calls `hold_overlay`.
class HudLayout : public Object {
public:
    HudLayout(SettingsUi& settings, const Platform& platform, const I18n& i18n, Engine& engine);
    ~HudLayout() override;

    static constexpr float MIN_SCALE = 0.5f, MAX_SCALE = 2;
    static constexpr float MIN_ALPHA = 0.2f;

    HudPlaces data;  // by element, or by element and part: "chat/_panel"
    Hand hand = Hand::right;

    void sync();  // with the settings, unless it is edited
    void save();

    HudPlace element_values(std::string_view id) const;
    void put_element(std::string_view id, HudPlace place);  // within the limits
    static bool can_hide(std::string_view id);

    // At once and for good.
    void set_scale_alpha(std::string_view id, float scale, float alpha);
    void set_hidden_saved(std::string_view id, bool hidden);

    // --- for the editor ---

    bool editing = false;                       // `data` is in its hands
    bool edit_parts = false;                    // instead of whole elements
    OrderedMap<std::string, HudPlaced> placed;  // by the same ids as `data`
    void apply();  // before each drawing, and when `placed` must not wait for that

private:
    struct Piece;
    struct Element;
    struct Goal;
    struct Stage {
        Rect screen, safe;
        bool editing = false;
        friend bool operator==(const Stage&, const Stage&) = default;
    };

    bool is_outdated();  // not all that is marked, or not as it is marked
    void collect();
    bool look();  // whether anything has changed

    void place(Element& element);
    Rect rest_of(const Element& element, const std::vector<HudMove>& moves) const;
    std::optional<float> mirror_of(const Element& element) const;
    Vec2 pivot_of(const Rect& rect) const;
    bool places_parts(const Element& element) const;
    void place_part(const Element& element, const Piece& piece, Goal& goal);

    SettingsUi& settings_;
    const Platform& platform_;
    const I18n& i18n_;
    Engine& engine_;

    std::vector<Element> elements_;
    std::uint64_t tree_version_ = 0;  // with which they were compared
    int rev_ = -1;                    // of the settings in `data`
    int placed_rev_ = -1;             // by which everything lies
    Stage stage_;
    bool active_ = false;  // something may lie elsewhere than its module has put it
};

}  // namespace kv
