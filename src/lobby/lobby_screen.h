#pragma once

#include <string>
#include <vector>

#include "engine/base/flow.h"
#include "engine/base/workers.h"
#include "engine/ui/control.h"
#include "faces/go_back.h"
#include "faces/reconnected.h"
#include "net/game_messages.h"

namespace kv {

class Button;
class CharacterDetails;
class CharacterList;
class CreationForm;
class Label;
class LobbyStage;
class WorldEntry;

// Where the player chooses who to be: his characters above a live scene, what can be done with
// them, and the way into the world.
class LobbyScreen : public Control, public GoBack, public Reconnected {
public:
    void ready() override;
    bool on_go_back() override;
    void reconnected() override;

private:
    enum class View { select, create };

    void read_ahead();
    void build_stage();
    void build_status(Control& parent);
    Control& build_select_view(Control& parent);
    void connect_parts();
    void show_view(View view);

    void take_list(const std::vector<CharacterSummary>& list);
    void fill_list(const std::vector<CharacterSummary>& list);
    void select(int place);
    void refresh();
    const CharacterSummary* chosen() const;  // null: nobody

    void listen_to_game();
    void take_packet(ByteView packet);
    void take_failure(const std::string& text);
    bool has_server();  // else the player is told
    void show_status(const std::string& text);

    void play();
    void press_delete();
    void delete_character(std::int32_t obj_id);
    void begin_order(const std::string& text);
    void end_order();
    void copy_report();
    void leave();

    // For developers; what their test hooks ask for.
    std::vector<CharacterSummary> first_list() const;
    Flow enter_by_hooks();
    Flow test();

    Job reading_;  // what the world needs at once
    std::vector<CharacterSummary> list_;
    int selected_ = 0;
    bool picks_last_used_ = true;  // in the first list with anybody in it
    Id heard_game_ = 0;            // the session whose packets it hears
    Timer order_;                  // to delete or restore somebody: runs until the new list

    LobbyStage* stage_ = nullptr;
    WorldEntry* entry_ = nullptr;
    CreationForm* form_ = nullptr;
    Control* select_view_ = nullptr;
    CharacterList* rows_ = nullptr;
    CharacterDetails* details_ = nullptr;
    Label *count_ = nullptr, *status_ = nullptr;
    Button *play_ = nullptr, *delete_ = nullptr, *create_ = nullptr, *support_ = nullptr;
    std::string failure_;  // that the support button tells of
};

}  // namespace kv
