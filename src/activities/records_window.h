/*
 * Declares a window with three tabs over one shared list, which asks the server for contest and
 * raid figures and keeps the last PC club message.
 */
#pragma once

#include <optional>

#include "activities/records_messages.h"
#include "kit/awaited.h"
#include "kit/widgets.h"
#include "kit/window_module.h"

namespace kv {

// How the player stands in three contests.
class RecordsWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "84_records";

    RecordsWindow();
    void ready() override;
    void open() override;

private:
    // Used as tab indices, so the order has to match the labels given to tabs_.
    enum Tab { CONTEST, RAIDS, CLUB };

    void choose(int tab);  // by the player
    // Marks the tab and shows or hides the pages, but sends nothing.
    void show(int tab);
    void ask_for_page(int page);
    void clear(Phrase text = {});

    void take_contest(const SealContestStatus& status);
    void show_state(const SealContestStatus::State& state);
    void show_festival(const std::vector<SealContestStatus::Band>& bands);
    void show_seals(const std::vector<SealContestStatus::Seal>& seals);
    void show_forecast(const SealContestStatus& status);

    void take_raids(const RaidPoints& raids);
    void take_club(const PcClubPoints& club);
    void show_club();

    // Declared in the order in which they are built; awaited_ needs pages_ bound before it.
    Tabs &tabs_, &pages_;
    List& content_;
    int tab_ = CONTEST, page_ = SealContestStatus::STATE;
    Awaited awaited_{pages_};  // pages of the contest
    std::optional<PcClubPoints> club_;
};

}  // namespace kv
