/*
 * Shows the rights of one clan rank at a time and lets a member who may manage ranks change and
 * save them. Choosing a rank clears what was known and requests its rights; take() receives the
 * answer, merges it with unsaved edits and signals through ClanRecords. Two masks carry the state:
 * known_ is what the server is taken to hold, edited_ is what the player sees and flips. Answers
 * do not name their rank, so the class counts its requests and lets the last answer count.
 */
#include "engine/base/tree.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "social/clan_tabs.h"

namespace kv {
namespace {

struct Right {
    std::int32_t bit;
    const char* name;
};
struct Group {
    const char* title;
    std::vector<Right> rights;
};
// Both the layout and the meaning of the switches: a bit listed here gets a row in its group, and
// add_right() flips exactly that bit in the rank's mask.
const Group GROUPS[]{{"Клан",
                      {{0x2, "Принимать в клан"},
                       {0x4, "Давать титулы"},
                       {0x8, "Пользоваться складом клана"},
                       {0x10, "Управлять званиями"},
                       {0x20, "Объявлять войну"},
                       {0x40, "Исключать из клана"},
                       {0x80, "Менять герб клана"},
                       {0x100, "Назначать наставников академии"}}},
                     {"Клан-холл",
                      {{0x400, "Входить и открывать двери"},
                       {0x800, "Пользоваться функциями"},
                       {0x1000, "Участвовать в аукционе"},
                       {0x2000, "Выгонять посторонних"},
                       {0x4000, "Настраивать функции"}}},
                     {"Замок клана",
                      {{0x8000, "Входить и открывать двери"},
                       {0x10000, "Управлять манором"},
                       {0x20000, "Управлять осадой"},
                       {0x40000, "Пользоваться функциями"},
                       {0x80000, "Выгонять посторонних"},
                       {0x100000, "Устанавливать налоги"},
                       {0x200000, "Нанимать наёмников"},
                       {0x400000, "Настраивать функции"}}}};

// Warehouse, doors and functions: all that students may ever do.
constexpr std::int32_t OF_STUDENTS = 0x8 | 0x400 | 0x800 | 0x8000 | 0x40000;

class ClanRights : public ClanTab {
public:
    explicit ClanRights(ClanRecords& records);
    void ready() override;
    void ask() override;
    void fill() override;

private:
    // The test for a clan is separate because ClanRecords::may() can pass on the privilege bits
    // alone.
    bool may_change() const { return clan.exists() && clan.may(clan_right::MANAGE_RANKS); }
    bool is_changed() const { return known_ && edited_ != *known_; }
    void select(int rank);
    void request();
    void take(std::int32_t rights);
    void save();
    void fill_ranks();
    void fill_rights();
    void add_right(Grid& grid, const Right& right);

    int rank_ = 1;                       // whose rights are shown
    // Empty means that no answer has come for this rank yet, which is different from a rank with
    // no rights (0). fill_rights() shows the loading line while it is empty.
    std::optional<std::int32_t> known_;  // as the server has told
    std::int32_t edited_ = 0;
    // Answers do not tell their rank, so only the last of those that are under way counts.
    int under_way_ = 0;
    bool asked_again_ = false;
    Timer forget_;

    // These members create child nodes as they are initialised, so their order is the order on the
    // page and columns_ must come before the two lists made inside it. The button row follows in
    // the constructor.
    Paragraph& note_ = make<Paragraph>("", 17, DIM);
    Row& columns_ = expand(make<Row>(12), 1, 1);
    List& ranks_ = columns_.make<List>();
    List& rights_ = columns_.make<List>();
    Button *save_, *undo_, *renew_;
};

ClanRights::ClanRights(ClanRecords& records) : ClanTab(records) {
    ranks_.set_sizing({.expand_y = 1});
    ranks_.set_min_size({210, 0});
    auto& actions = make<Row>();
    save_ = &add_action(actions, "Сохранить", [this] { save(); });
    undo_ = &add_action(actions, "Отменить изменения", [this] {
        edited_ = known_.value_or(0);
        fill();
    });
    renew_ = &add_action(actions, "Обновить", [this] {
        ask();
        fill();
    });
}

void ClanRights::ready() {
    auto& net = service<Net>();
    net.packet.connect(*this, [this](ByteView body) {
        // An update that arrives when nothing is awaited and the rights are already known is
        // skipped: it does not say which rank it means, and could overwrite the one on show.
        if (is<RankRightsUpdate>(body) && (under_way_ > 0 || !known_))
            take(read<RankRightsUpdate>(body).rights);
        if (!is<RankRights>(body)) return;
        if (const auto rights = read<RankRights>(body).rights) take(*rights);
    });
}

// --- the server ---

void ClanRights::ask() {
    service<Net>().send(RankListRequest{});
    select(rank_);
}

// under_way_ is deliberately left alone: answers for the rank chosen before may still arrive and
// have to be counted off in take().
void ClanRights::select(int rank) {
    rank_ = rank;
    known_.reset();
    edited_ = 0;
    asked_again_ = false;
    if (clan.exists()) request();
}

void ClanRights::request() {
    constexpr double PATIENCE = 5;  // seconds
    service<Net>().send(RankRightsRequest{rank_});
    ++under_way_;
    forget_.stop();
    // Each request restarts this wait, and five seconds after the last one lost answers are
    // forgotten, or the count would never reach zero again. If the rights are still unknown and
    // the page is shown, one more request goes out; asked_again_ prevents a third until a rank is
    // selected again.
    forget_ = after(PATIENCE, [this] {
        under_way_ = 0;
        const bool lost = !known_ && shown();
        if (lost && !std::exchange(asked_again_, true)) request();
    });
}

void ClanRights::take(std::int32_t rights) {
    // After quick clicks on three ranks under_way_ is 3: the first two answers bring it to 2 and 1
    // and are dropped, the third brings it to 0 and is taken. With nothing under way the rights
    // are taken at once.
    if (under_way_ > 0 && --under_way_ > 0) return;
    const std::int32_t changed = edited_ ^ known_.value_or(0);  // by the player, and not yet saved
    known_ = rights;
    // Bits the player has flipped keep his choice and the rest follow the server. With known 0x6
    // and edited 0x2 the flipped bit is 0x4; if the server now says 0xE, the result is 0xA.
    edited_ = (rights & ~changed) | (edited_ & changed);
    clan.changed.emit(ClanRecords::RIGHTS);
}

void ClanRights::save() {
    if (!may_change() || !known_) return;
    // Cuts the mask to what the rank may hold. For the academy rank 0xC becomes 0x8, as 0x4 is not
    // among the students' rights.
    edited_ &= rank_ == ACADEMY_RANK ? OF_STUDENTS : clan_right::ALL;
    // Treats the saved mask as known at once, so the save button closes. The later request reads
    // the rights back and lets the server's answer replace this assumption.
    known_ = edited_;
    service<Net>().send(RankRightsRequest{rank_, RankRightsRequest::WRITE, edited_});
    fill();
    after(0.4, [this, rank = rank_] {
        // Skipped if the player has moved to another rank meanwhile, since select() has already
        // requested that one.
        if (rank == rank_) request();
    });
}

// --- what the player sees ---

void ClanRights::fill() {
    note_.set_text(
        !clan.exists() ? "Вы не состоите в клане."
        : !may_change()
            ? "Просмотр прав званий. Изменять их может лидер клана или участник с правом "
              "«Управлять званиями»."
        : rank_ == ACADEMY_RANK
            ? "Звание 9 - ученики академии: доступны только склад, входы и функции клан-холла и "
              "замка."
            : "Выберите звание слева и отметьте права. Лидер клана всегда имеет все права.");
    fill_ranks();
    fill_rights();
    save_->set_disabled(!may_change() || !is_changed());
    undo_->set_disabled(!is_changed());
    renew_->set_disabled(!clan.exists());
}

void ClanRights::fill_ranks() {
    ranks_.clear();
    for (int rank = 1; rank <= ACADEMY_RANK; ++rank) {
        const auto choose = [this, rank] {
            // select() empties known_, so the fill() after it shows the loading line instead of
            // the former rank's rights.
            select(rank);
            fill();
        };
        auto& row = ranks_.rows.make<ListRow>(choose, 52);
        row.set_on(rank == rank_);
        row.set_disabled(!clan.exists());
        expand(row.content.make<Label>(Phrase("Звание %d", rank), 19, rank == rank_ ? GOLD : TEXT));
        if (const auto known = clan.ranks.find(rank); known != clan.ranks.end())
            row.content.make<Label>(as_is(std::to_string(known->second)), 17, DIM);
    }
}

// Draws edited_, not known_, so unsaved changes stay visible when the page is rebuilt.
void ClanRights::fill_rights() {
    rights_.clear();
    if (!clan.exists()) return;
    if (!known_) {
        rights_.rows.make<Label>("Права звания загружаются...", 18, DIM);
        return;
    }
    for (const auto& [title, rights] : GROUPS) {
        rights_.rows.make<Label>(title, 20, GOLD);
        auto& grid = rights_.rows.make<Grid>(2, Vec2(8, 4));
        for (const Right& right : rights) add_right(grid, right);
    }
}

void ClanRights::add_right(Grid& grid, const Right& right) {
    const bool on = edited_ & right.bit;
    // For the academy rank a right outside OF_STUDENTS stays closed even to the leader.
    const bool open = may_change() && (rank_ != ACADEMY_RANK || (right.bit & OF_STUDENTS));
    const auto flip = [this, bit = right.bit] {
        // Flipping twice restores the bit: 0x6 becomes 0x2, then 0x6 again, and is_changed() is
        // false once more. The rebuild updates the save and undo buttons as well.
        edited_ ^= bit;
        fill();
    };
    auto& row = expand(grid.make<ListRow>(flip, 48));
    row.set_on(on);
    row.set_disabled(!open);
    auto& box = row.content.make<Panel>(
        flat_box({.fill = on ? GOLD.with_alpha(0.85f) : BLACK.with_alpha(0.5f),
                  .border = GOLD.with_alpha(open ? 0.9f : 0.35f),
                  .border_width = 2,
                  .radius = {4, 4, 4, 4}}));
    box.catches = Catch::ignore;
    box.set_min_size(Vec2(28));
    box.set_sizing({.y = Fill::centre});
    const Colour colour = on ? TEXT : open ? DIM : DIM.with_alpha(0.6f);
    expand(row.content.make<Label>(right.name, 17, colour)).set_ellipsis(true);
}

}  // namespace

ClanTab& make_clan_rights(Node& parent, ClanRecords& records) {
    return parent.make<ClanRights>(records);
}

}  // namespace kv
