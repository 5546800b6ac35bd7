#pragma once

#include <optional>

#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "faces/target.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "social/clan_records.h"

namespace kv {

// A tab of the clan's window.
class ClanTab : public Column {
public:
    explicit ClanTab(ClanRecords& records) : clan(records) { expand(*this, 1, 1); }

    virtual void ask() {}     // the server, whenever the tab is opened
    virtual void fill() = 0;  // by the records

protected:
    ClanRecords& clan;
};

// Each in the source of its name.
using MakeClanTab = ClanTab&(Node& parent, ClanRecords& records);
MakeClanTab make_clan_overview, make_clan_members, make_clan_wars, make_clan_skills,
    make_clan_alliance, make_clan_rights;

// --- what several of them need ---

PushButton& add_action(Node& row, const char* title, std::function<void()> press);
// "Leader   Anna"; answers the row.
Row& add_fact(Node& list, const char* what, Phrase value, Colour colour = TEXT);
std::optional<Target> chosen_player(const Node& from);  // whom the player has as his target

}  // namespace kv
