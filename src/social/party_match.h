#pragma once

#include <optional>

#include "faces/party.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "social/match_messages.h"

namespace kv {

class ChannelWindow;

// Where players without a party find each other, and the channel of those
// who have one.
class PartyMatch : public WindowModule, public PartyMatchFace {
public:
    PartyMatch();
    void ready() override;
    void open() override;
    void close() override;
    void invite_to_channel() override;
    RoomRequest new_room() const;  // as the player is first offered it

private:
    enum Tab { ROOMS, SEEKERS };
    using Member = RoomMembers::Member;

    void take_rooms(const RoomList& list);
    void take_seekers(const SeekerList& list);
    void take_own_room(const OwnRoom& room);
    void take_members(const RoomMembers& members);
    void take_invitation(const RoomInvitation& invitation);
    void leave_room(const RoomClosed&);

    void ask_list(int tab);
    void next_region();
    void enter_room(std::int32_t id, std::int32_t region);
    void edit_room(RoomRequest room);

    void show_rooms();
    void show_seekers();
    void show_room();
    void add_room(const RoomList::Room& room);
    void add_seeker(const SeekerList::Seeker& seeker);
    void add_member(const Member& member);
    ListRow& add_person(const std::string& name, Colour colour, std::int32_t class_id,
                        std::int32_t level, std::function<void()> press);
    void write_note(const char* text);  // in place of a list
    Button& add_button(const char* title, std::function<void()> press);
    void add_leader_buttons();
    std::string region_name(std::int32_t id) const;
    bool leads() const { return room_ && members_.leads == 1; }
    const Member* chosen() const;  // null: nobody with whom the leader could do something

    RoomList rooms_;
    SeekerList seekers_;
    RoomMembers members_;
    std::optional<OwnRoom> room_;
    int tab_ = ROOMS;
    std::size_t region_ = 0;  // among all
    std::int32_t chosen_ = 0;

    Label* about_;
    Tabs* tabs_;
    Button* region_button_;
    List* list_;
    Row* buttons_;
    ChannelWindow& channel_;
};

}  // namespace kv
