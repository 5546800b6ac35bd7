#pragma once

#include "app/modules.h"
#include "faces/loading.h"
#include "figures/figures.h"
#include "kit/ui_root.h"
#include "net/world_messages.h"
#include "realm/scene.h"
#include "support/realm_guest.h"
#include "support/test_session.h"
#include "support/world_files.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {

// Sent as an answer to an NPC they open a window, too.
inline constexpr const char* OPENED_BY_TALK[]{
    "shop buy",     "shop sell",       "exchange",        "manor crops",   "manor seeds",
    "symbols draw", "symbols remove",  "teacher enchant", "teacher learn", "warehouse store",
    "walk",         "warehouse fetch", "warehouse send",  "arena fights"};

// In the village with all windows, where answers come when the test lets them.
class Village : public TestSession {
public:
    Village() {
        expected_warnings = ANY;
        hasty = true;
        WorldFiles(files).write_tables();
        tree.root().make<OwnCharacter>();
        enter_world({.pos = anna_.self->from, .obj_id = anna_.self->obj_id, .name = "Anna"});
        Modules modules = MODULES;
        modules.erase(LoadingFace::MODULE);  // there is no land to wait for
        scenes.add("world", [modules] { return make_world_scene(modules); });
        scenes.change("world");
        live(5000);
        core.config.build.meta_extensions = true;  // with all that few servers offer
        say(CreatureSay{.text = "FEATURES:mail=1;auction=1;tr=1;combine=1"});
        live(2000);
    }
    ~Village() { leave(); }

    UiRoot& root() { return *tree.root().find_below<UiRoot>(); }

    void answer(const std::vector<Bytes>& requests) {
        for (const Bytes& packet : requests) anna_.say(packet);
        place_.pass(250);
        for (const Bytes& packet : anna_.hears_all()) lines.back().say(Packet().b(packet));
        frame();
    }
    void live(double ms) {
        for (; ms > 0; ms -= 50) answer(lines.back().heard()), frame(34);
    }
    // A name of `UiRoot::windows`, or of OPENED_BY_TALK.
    void open(const std::string& id) {
        close_all();
        if (!root().open_window(id)) net.send(BypassRequest{id});
        live(700);
    }
    std::vector<std::string> windows() {
        std::vector<std::string> all = root().windows();
        all.insert(all.end(), std::begin(OPENED_BY_TALK), std::end(OPENED_BY_TALK));
        return all;
    }
    void close_all() {
        for (int i = 0; i < 6; ++i) press(Key::escape), frame();
        live(400);
    }

private:
    Figures figures_{core, *this};
    realm::Place place_{realm::village()};
    realm::Guest anna_{place_, "Anna", 40};
};

}  // namespace kv
