/*
 * Fills the shared `Tables` in the background. `ready` starts a flow that lists the unread tables,
 * hands them to one worker job and waits for it; a change of language cancels the flow and starts
 * another. Weak devices read in two rounds, with the loading of the world between them. The flows
 * share `job_`, so each one ends the job before it first.
 */
#include "core/data_prefetch.h"

#include <algorithm>
#include <array>

#include "core/device.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "core/power.h"
#include "engine/base/log.h"

namespace kv {

// The job has its own list and uses `Tables`, not this node. It looks at the flag between tables,
// so one already begun is read to its end.
DataPrefetch::~DataPrefetch() { job_.stop(); }

void DataPrefetch::ready() {
    // The capture itself makes the first run, and the handler keeps its handle to cancel it later.
    service<I18n>().changed.connect(*this, [this, now = run()]() mutable {
        now.cancel();
        now = run();
    });
}

std::vector<DataPrefetch::Table> DataPrefetch::unread() const {
    std::vector<Table> tables;
    const auto add = [&](bool large, std::initializer_list<const char*> names) {
        for (const char* name : names)
            tables.push_back({service<GameData>().table_path(name), large});
    };
    add(true, {"skills", "items"});
    add(false, {"sysmsg", "sysstring", "npcs"});
    tables.push_back({"world:/characters/npc_index.json", true});
    tables.push_back({"world:/characters/items_index.json", true});
    add(false, {"skill_anims", "npc_skills", "npc_skill_fx", "npc_skill_anims", "debuffs",
                "actions", "pet_actions", "henna", "recipes", "skills_index", "quests"});
    tables.push_back({"world:/characters/players_index.json", false});
    tables.push_back({"app:/bundle/enchant_746.txt", false});
    const auto& known = service<Tables>();
    // Goes by path: after a change of language, a table whose path stayed the same is not read
    // again.
    std::erase_if(tables, [&](const Table& table) { return known.is_read(table.path); });
    return tables;
}

Flow DataPrefetch::run() {
    constexpr int LONGEST_LOADING = 60'000;         // ms, with the first tables
    constexpr std::array FIRST{"skills", "items"};  // which the first windows need
    auto& device = service<Device>();
    const Clock& clock = tree().clock();
    // Cancelling a flow leaves its job running. It is stopped and awaited before `unread`, so that
    // two jobs don't read at once and the list knows what the old one has finished.
    job_.stop();
    co_await finished(job_);

    const auto start = clock.ms();
    auto tables = unread();
    if (tables.empty()) co_return;
    if (device.tier() == Tier::WEAK) {
        // The first round keeps just the tables named in `FIRST`.
        std::erase_if(tables, [&](const Table& table) {
            return std::ranges::none_of(FIRST, [&](const char* name) {
                return table.path == service<GameData>().table_path(name);
            });
        });
        job_ = read(tables);
        co_await finished(job_);
        // Waits until the world is no longer covered, but at most 60 s from the start: if the
        // first round took 20 s, 40 s are left.
        const Power& power = service<Power>();
        co_await until([&power] { return !power.world.covered; },
                       start + LONGEST_LOADING - clock.ms());
        log::print("data prefetch: слабое устройство - начало после загрузки мира");
        // Listed afresh, since the first round, and perhaps others meanwhile, have read some.
        tables = unread();
    }
    job_ = read(tables);
    co_await finished(job_);
    log::print("data prefetch: таблиц {} за {} мс в фоне, память {} МБ", tables.size(),
               clock.ms() - start, device.allocated_mb());
}

Job DataPrefetch::read(std::vector<Table> tables) {
    auto work = [&known = service<Tables>(), tables = std::move(tables)](StopFlag stop) {
        for (const auto& [path, large] : tables) {
            if (stop.stopped()) return;
            // Large tables are asked for through `packed`, the others through `whole`.
            if (large) {
                known.packed(path);
            } else {
                known.whole(path);
            }
        }
    };
    return tree().service<Workers>().run("data prefetch", Priority::normal, std::move(work));
}

}  // namespace kv
