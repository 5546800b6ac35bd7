#pragma once

#include <deque>
#include <optional>

#include "kit/window_module.h"

namespace kv {

class HtmlView;
class PushButton;
struct AwaitedDeeds;
struct HintNotice;
struct MoveToLocation;
struct PointerEvent;
struct TutorialEnd;
struct TutorialPage;
struct WaitTypeChange;

// What the server teaches newcomers: pages beside the game, hints behind a question mark, and an
// ear for what the player does for the first time.
class Tutorial : public WindowModule {
public:
    static constexpr std::string_view MODULE = "53_tutorial_heroes";

    Tutorial();
    void ready() override;

private:
    void take_page(const TutorialPage& page);
    void take_end(const TutorialEnd& end);
    void take_hint(const HintNotice& notice);
    void take_awaited(const AwaitedDeeds& awaited);
    void take_move(const MoveToLocation& move);
    void take_rest(const WaitTypeChange& change);
    void open_when_quiet();
    void place();
    Rect find_place() const;
    void show_mark();
    void ask_for_hint();
    void notice(std::int32_t deed);
    void follow_drag(const PointerEvent& event);

    HtmlView& view_;
    PushButton& mark_;
    bool waits_ = false;  // the page, until nobody talks
    Timer asked_;         // runs while one may come that the player has asked for
    std::deque<std::int32_t> hints_;
    std::int32_t awaited_ = 0;      // deeds
    std::optional<float> dragged_;  // since the last press, in units of the interface
};

}  // namespace kv
