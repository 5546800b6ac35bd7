#pragma once

#include <array>
#include <deque>
#include <optional>
#include <set>

#include "engine/base/node.h"
#include "engine/ui/phrase.h"
#include "kit/palette.h"

namespace kv {

struct ItemRecord;
struct ServerMessage;

// Makes one thing of two, perhaps with a catalyst. The server knows the rules: it says what fits
// next to what has been offered, and what would come of it. Nothing here waits for a time: an
// unanswered question stands until the player begins anew.
class Synthesis : public Node {
public:
    enum Slot : std::int8_t { NONE = -1, FIRST, SECOND, CATALYST, SLOTS };

    void ready() override;
    void update(double dt) override;

    Signal<> changed;
    Signal<const Phrase&, Colour> told;

    void begin();
    void end();
    void offer(std::int32_t obj);  // for the next slot
    void clear(Slot slot);         // and those after it
    void execute();
    void repeat();  // puts the same things in again

    // --- how it stands ---

    Slot next() const;                        // to be filled
    bool fits_next(const ItemRecord&) const;  // what the player has
    bool is_waiting_for_list() const;         // of what fits next
    std::int32_t in_slot(Slot slot) const;    // an object; also while it is looked at
    bool is_looked_at(Slot slot) const { return awaited_ == slot; }
    bool needs_no_catalyst() const { return slots_[SECOND] && catalysts_.empty(); }
    bool can_execute() const;
    bool executing() const { return executing_; }
    double progress() const { return progress_; }  // from 0 to 1

    enum class Outcome : std::uint8_t { none, success, failure };
    Outcome outcome() const { return outcome_; }
    std::int32_t product() const { return product_; }  // 0: not known yet
    std::optional<int> chance() const { return chance_; }

private:
    using Kinds = std::set<std::int32_t>;
    using Fields = std::vector<std::string>;

    void take_message(const ServerMessage& message);
    void take_firsts(const Fields& fields);
    void take_partners(const Fields& fields);
    void take_catalysts(const Fields& fields);
    void take_preview(const Fields& fields);
    void take_answer(Slot slot, bool fits);
    void take_result(const Fields& fields);
    void take_text(const std::string& text);

    void ask(Slot slot, std::int32_t obj, bool silent = false);
    void ask_again(Slot slot);
    void go_on();  // with the repetition
    void judge_failure();
    void finish(Outcome outcome, std::int32_t product);
    void forget_from(Slot slot);
    void forget_product();
    void forget_partners();
    void prompt();
    void send(const std::string& command);

    bool active_ = false;
    std::optional<Kinds> firsts_, partners_;  // none: the server has not told yet
    Kinds catalysts_;
    bool catalysts_fresh_ = false;  // of these two things

    std::array<std::int32_t, SLOTS> slots_{};  // objects; 0: empty
    std::array<std::int32_t, SLOTS> kinds_{};  // that were there last
    std::int8_t awaited_ = NONE;               // the slot that is looked at, or the result: `SLOTS`
    std::int32_t offered_ = 0;
    bool silent_ = false;  // the player has not asked for this look

    Outcome outcome_ = Outcome::none;
    std::int32_t product_ = 0;
    std::optional<int> chance_;
    bool executing_ = false;
    double progress_ = 0;

    std::deque<std::int32_t> to_repeat_;  // kinds
    Timer explains_;                      // the server may say why it has refused
    Timer judges_;                        // or why it has failed
    std::string reason_;
};

}  // namespace kv
