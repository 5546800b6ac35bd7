#pragma once

#include <map>
#include <set>

#include "hud/map_model.h"
#include "kit/window_module.h"
#include "net/quest_messages.h"

namespace kv {

class List;
struct QuestPage;

// The player's journal, which tells what is to be done next, and where.
class QuestsWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "72_quests";

    QuestsWindow();

    std::vector<QuestMark> map_marks() const;
    Signal<> list_changed;

    void open() override;
    void ready() override;

private:
    void build();
    void take_list(const QuestList& list);
    void take_info(const QuestInfoShown&);
    void take_mark(const QuestMarked& mark);

    void renew_whole();
    void renew();
    void show_all();
    void add_row(const QuestList::Quest& quest);
    void select(int id);

    void show_details();
    void show_story(const QuestPage& page, int step);
    void show_items(const QuestPage& page);
    void add_item(int id, const std::string& count, Colour colour);
    bool counts_changed() const;

    void show_on_map();
    void abort();
    void show_pointer();

    std::vector<QuestList::Quest> quests_;
    int done_ = 0;
    std::set<int> marked_;  // something is new in them
    int selected_ = 0;      // 0: none
    bool abort_armed_ = false;
    std::map<int, std::int64_t> counts_;  // by item, as the details show them

    bool renew_all_ = false;  // not only what depends on the bag
    Coalesced renew_{*this, &QuestsWindow::renew};

    Label* summary_ = nullptr;
    List* list_ = nullptr;
    Column* details_ = nullptr;
    Button *pointer_ = nullptr, *clear_pointer_ = nullptr, *on_map_ = nullptr, *abort_ = nullptr;
};

}  // namespace kv
