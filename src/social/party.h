/*
 * Declares the party module, which other modules reach through PartyFace. The private take_
 * methods receive the server's messages and change the state; the public ones read it, send
 * requests or set the player's own choices. Being in a party means that members_ is not empty, so
 * the player's own record must stay out of it.
 */
#pragma once

#include <map>

#include "engine/base/value.h"
#include "faces/party.h"
#include "kit/lasting_effect.h"
#include "kit/module.h"
#include "net/effect_messages.h"
#include "net/party_messages.h"

namespace kv {

class Button;
class Column;
class List;
class PartyLine;
class TargetMenu;
struct ActorTargetSelected;

// Who plays together with the player, and how they are.
class Party : public Module, public PartyFace {
public:
    Party();

    bool in_party() const override { return !members_.empty(); }
    std::vector<PartyMember> members() const override;
    std::int32_t leader() const override { return leader_; }
    void invite(const std::string& name) override { invite(name, invite_loot_); }
    void leave() override;
    int loot() const override { return loot_; }
    int invite_loot() const override { return invite_loot_; }
    void set_invite_loot(int way) override;
    std::string loot_name(int way) const override;

    void invite(const std::string& name, int loot);  // to a party that shares so
    bool is_leader() const;
    void select(std::int32_t obj);
    void assist(std::int32_t obj);  // the player takes over his targets; 0: nobody's

    void ready() override;
    void update(double dt) override;

    // Effects sit beside the record and not in it, so that an update can overwrite the record
    // alone.
    struct Member : PartyRecord {
        std::vector<LastingEffect> effects;
    };
    // Doubles as an index into the table of titles and saved keys; a new value needs an entry
    // there at the same position.
    enum class Effects { good, harmful, none };
    struct Look {
        bool big = false;
        Effects effects = Effects::good;
    };

private:
    void take_all(const PartyAll& all);
    void take_added(const PartyAdded& added);
    void take_ended(const PartyEnded&);
    void take_left(const PartyLeft& left);
    void take_update(const PartyUpdate& news);
    void take_places(const PartyPlaces& news);
    void take_effects(const PartySpelled& news);
    void take_target(const ActorTargetSelected& news);
    void take_invitation(const PartyInvitation& invitation);
    void take_outcome(const PartyOutcome& outcome);

    Member* find(std::int32_t obj);
    PartyLine* line(std::int32_t obj) const;
    void mark(PartyLine& line) const;
    void rebuild();
    void place();
    void read_options();
    void remember(const std::string& key, const Value& value);
    void show_effects(Effects which);
    void open_menu();
    void open_member_menu(std::int32_t obj);

    std::vector<Member> members_;  // without the player
    std::map<std::int32_t, Vec3i> places_;
    // For both, 0 means nobody; a leader_ of 0 also marks that no party is known.
    std::int32_t leader_ = 0, assisted_ = 0;
    // loot_ is how the present party shares, invite_loot_ what the player offers when he invites
    // without naming a way.
    int loot_ = 0, invite_loot_ = 0;
    int offered_loot_ = 0;  // with the last invitation
    Look look_;

    Column* panel_;
    Button* title_;
    std::vector<Button*> effect_buttons_;
    List* list_;
    Button* assist_chip_;
    TargetMenu* target_menu_;
    bool collapsed_ = false;
    bool beside_column_ = false;
    // Use this instead of calling rebuild(): a row's own signal can lead here through assist(),
    // and that row must not be replaced while it is still emitting.
    Coalesced rebuild_soon_{*this, &Party::rebuild};
};

}  // namespace kv
