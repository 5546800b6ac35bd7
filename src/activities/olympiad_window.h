/*
 * Holds what is known of one arena match next to the widgets that show it. The take_ methods are
 * called for messages from the server and change the state; the show_ methods read it back into
 * the HUD, the window and the observer. The widgets are children made on construction and kept as
 * plain references and pointers.
 */
#pragma once

#include <map>

#include "activities/olympiad_messages.h"
#include "engine/base/ordered_map.h"
#include "kit/lasting_effect.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "kit/window_module.h"

namespace kv {

class FighterPanel;
class Observer;
struct ServerMessage;
struct TeleportNotice;

// A fight in the arena, for those who fight and for those who look on.
class OlympiadWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "69_olympiad";

    OlympiadWindow();
    void ready() override;
    void open() override;
    void update(double dt) override;

private:
    enum class Phase : std::uint8_t { none, to_stadium, preparation, fight, way_back };
    struct Fighter {
        OlympiadFighter info;
        // Kept here and not just in the panel, since panels are thrown away and made anew.
        std::vector<LastingEffect> effects;
    };

    void take_mode(const OlympiadMode& mode);
    void take_fighter(const OlympiadFighter& fighter);
    void take_teleport(const TeleportNotice& notice);
    void take_effects(const OlympiadFighterEffects& effects);
    void take_end(const OlympiadMatchEnd&);
    void take_result(const OlympiadMatchResult& result);
    void take_message(const ServerMessage& message);
    void take_enter(const ObserverModeEnter& enter);
    void take_leave(const ObserverModeLeave& leave);

    void begin_phase(Phase phase, std::int64_t seconds);
    void end_phase();
    void show_result(std::string text, bool win);
    // There are two ways to watch, and they start and end by different messages; the observer
    // stays until both are over.
    bool looks_on() const { return mode_ == OlympiadMode::SPECTATOR || observing_; }
    void leave_observation();
    void ask_for_matches();

    void show_panels();
    void set_columns(int most);
    void show_all();
    void show_status();
    std::string phase_text() const;

    // One of OlympiadMode's values; 0 means no match.
    int mode_ = 0;
    bool observing_ = false;  // outside of the arena, too
    bool moved_ = false;      // since a fighter was last told of
    OrderedMap<std::int32_t, Fighter> fighters_;
    Phase phase_ = Phase::none;
    std::int64_t until_ms_ = 0;  // the phase ends
    std::string result_;
    double banner_s_ = 0;  // that tells it is still shown

    // Must stay above the label and the grid: members are initialized in this order, and those two
    // are made inside it.
    Column& hud_;
    Label& phase_label_;
    Grid& panels_grid_;
    // By object id; the grid owns the panels, and show_panels() renews both.
    std::map<std::int32_t, FighterPanel*> panels_;
    Label& banner_ = make<Label>("", 40, GOLD);
    Observer& observer_;
    Label* status_;
    List* list_;
    Button* leave_;
};

}  // namespace kv
