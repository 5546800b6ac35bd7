#pragma once

#include <map>
#include <optional>
#include <utility>

#include "kit/awaited.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "social/siege_messages.h"

namespace kv {

class SiegeBanner;
struct ServerMessage;

// Whose the castles are, when they are fought for, and by whom.
class SiegeWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "77_siege";

    SiegeWindow();
    void ready() override;
    void open() override;

private:
    enum Tab { CASTLES_TAB, ABOUT, ATTACKERS, DEFENDERS };
    struct ClanList {
        bool open = false;  // others may sign up
        std::vector<SiegeClan> clans;
    };
    // What the server has told of a castle.
    struct Known {
        std::optional<SiegeInfo> info;
        std::optional<CastleOverview::Castle> summary;
        std::optional<std::string> owner;  // by its defenders; "": nobody
        std::optional<ClanList> attackers, defenders;
        std::int64_t looked_up_until_ms = 0;  // defenders come because the window asked by itself
    };

    void take_info(const SiegeInfo& info);
    void take_attackers(const SiegeAttackers& list);
    void take_defenders(const SiegeDefenders& list);
    void take_overview(const CastleOverview& overview);
    void take_message(const ServerMessage& message);

    void show_castle(std::int32_t castle, Tab tab);
    void show_clans(std::int32_t castle, Tab side);
    void show_tab(int tab);
    void fill();
    void fill_castles();
    void add_castle(std::int32_t id, const char* name);
    std::string owner_of(const SiegeInfo& info) const;
    std::pair<std::string, Colour> owner_text(const Known& known) const;
    void fill_about();
    void add_offered_times(const SiegeInfo& info);
    void fill_clans(const std::optional<ClanList>& list);
    void add_clan(const SiegeClan& clan);
    void add_line(const char* caption, Phrase text);

    void look_up_owners();
    void end_look_up();
    template <class Wish>
    void ask(Tab side, const Wish& wish);  // for something that its clans come in answer to
    template <class Wish>
    void ask_change(Tab side, const Wish& wish);  // which the server may refuse and say why
    void ask_clans(Tab side);
    void show_on_map(std::int32_t castle);

    std::map<std::int32_t, Known> known_;  // by castle
    std::int32_t castle_ = 0;              // the chosen one
    int tab_ = CASTLES_TAB;
    double server_ahead_ = 0;  // seconds
    std::optional<std::int64_t> last_look_up_ms_;
    Awaited awaited_{window};  // clans
    Timer explains_;           // the server may say why it refuses, in place of clans

    SiegeBanner& banner_;
    Tabs* tabs_;
    Row *head_, *foot_;
    List* list_;
    Paragraph* remark_;
    Coalesced fill_{*this, &SiegeWindow::fill};
};

}  // namespace kv
