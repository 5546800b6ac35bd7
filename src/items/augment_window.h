#pragma once

#include "items/augment_rules.h"
#include "kit/palette.h"
#include "kit/window_module.h"

namespace kv {

class ItemChoice;
class ThingPanel;
struct ActionRefused;
struct AugmentItemAnswer;
struct AugmentRemovalAnswer;
struct AugmentRemovalResult;
struct AugmentResult;
struct GemstonesAnswer;
struct LifeStoneAnswer;
struct MessageNumber;

// The server opens it: a weapon gets two options for a life stone and
// gemstones, or loses them for money. The server confirms one choice after the other.
//
// By itself it augments again and again, and removes what is no skill: until there is one, or
// whatever happens that it does not expect.
class AugmentWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "80_augment";

    AugmentWindow();
    void ready() override;
    void close() override;

private:
    enum class Step : std::uint8_t { item, stone, gems, done };
    Step step() const;

    void start(bool removes);
    void reset();

    void take_item(const AugmentItemAnswer& answer);
    bool is_confirmed(std::int32_t item, std::int32_t answer);
    void take_stone(const LifeStoneAnswer& answer);
    void take_gems(const GemstonesAnswer& answer);
    void take_result(const AugmentResult& result);
    void take_removal(const AugmentRemovalAnswer& answer);
    void take_removal_result(const AugmentRemovalResult& result);
    void take_refusal(const ActionRefused& refusal);
    void take_message(const MessageNumber& message);

    void choose(std::int32_t obj);
    void choose_later(std::int32_t obj);  // at the end of the frame, if it is its turn then
    void execute();
    void augment();
    void ask_for_removal();
    void remove(std::int32_t item, Phrase text);
    void wait(Phrase text);  // for the server's answer
    void end_wait();

    void pick_stone();
    const ItemRecord* pile_of(std::int32_t kind, std::int32_t least = 1) const;

    bool auto_goes_on();  // else it stops
    void stop_auto(Phrase why = {});
    void after_pause(void (AugmentWindow::*next)());
    void judge();
    void begin_again();
    void switch_auto();
    bool has_premium() const;

    bool fits(const ItemRecord& item) const;
    Phrase prompt() const;
    void refresh();
    void say(Phrase text, Colour colour = TEXT);

    std::array<ThingPanel*, 3> things_;  // item, stone, gems
    Label* prompt_;
    ItemChoice* choice_;
    Label* status_;
    Button* reset_;
    Button* auto_switch_;
    Button* execute_;

    bool removes_ = false;
    std::int32_t asked_ = 0;                        // the item that the server has yet to confirm
    std::int32_t item_ = 0, stone_ = 0, pile_ = 0;  // objects that the server has confirmed
    std::int32_t stone_kind_ = 0;                   // of the last one, also of an earlier opening
    std::int32_t gem_kind_ = 0, gems_ = 0;          // what it costs
    std::int32_t price_ = 0;                        // of a removal
    bool picks_stone_ = true;
    Timer waiting_;
    int waits_ = 0;  // so far
    std::int64_t refused_ms_ = -60'000;

    struct Auto {
        bool on = false;
        std::int32_t item = 0;
        int tries = 0;
        AugmentOptions options{};  // of the last one
    } auto_;
    int auto_run_ = 0;  // rises with each stop: questions of an earlier run no longer count
    Timer pause_;

    Coalesced refresh_{*this, &AugmentWindow::refresh};
};

}  // namespace kv
