/*
 * Lays down a fixed table of the people who stand in the two towns: for each a number, a place, a
 * trade and, where wanted, a name and a title in Russian and English. It is built at compile time
 * and shared by all that include it. Places in both towns count from one origin, so people of the
 * other town are written as `FORD` plus a small offset, and `at` can be used without asking which
 * town somebody lives in.
 */
#pragma once

#include <array>

#include "sampleworld/land.h"
#include "sampleworld/words.h"

namespace kv::sample {

// Somebody of the two towns whom people know by name.
struct Townsman {
    int npc;
    Vec2 at;  // from the middle of the village
    // The entries below fill the fields by position, so a new field belongs at the end and needs a
    // default, as the names have. The trade has none: an entry that left it out would become a
    // `shop`, the first value.
    enum Trade { shop, ways, warehouse, smith, master, services } trade;  // as maps mark him
    Words name = {"", ""}, title = {"", ""};  // empty: as usual for his number
};

// The array counts its entries itself, so no size has to be kept in step when a line is added. No
// number occurs twice, but they do not rise throughout: 30'045 follows 30'059, and 30'066 comes
// after 30'069. Look somebody up by going through them all, not by halving.
inline constexpr std::array TOWNSFOLK{
    Townsman{30'000, {-3, -6.4f}, Townsman::services},
    Townsman{30'001, {5.6f, 8.2f}, Townsman::smith},
    Townsman{30'002, {-5.5f, 5.7f}, Townsman::shop},
    Townsman{30'003, {3.3f, 17.2f}, Townsman::services},
    Townsman{30'004, {7, -1.8f}, Townsman::master},
    Townsman{30'005, {-5, 16.9f}, Townsman::warehouse},
    Townsman{30'006, {9.4f, 17.6f}, Townsman::ways},
    Townsman{30'007, {5.7f, 5.5f}, Townsman::shop},
    Townsman{30'008, {6.1f, 3.4f}, Townsman::services},
    Townsman{30'009, {1.7f, -24.2f}, Townsman::services},
    Townsman{30'011,
             {-2.6f, 5.6f},
             Townsman::services,
             {"Мейва", "Maive"},
             {"Мастерица символов", "Symbol Master"}},
    Townsman{30'013,
             {1.2f, 3.3f},
             Townsman::master,
             {"Эдда", "Edda"},
             {"Глава гильдии", "Grand Master"}},
    Townsman{30'014,
             {-4.8f, 0.6f},
             Townsman::shop,
             {"Алард", "Alard"},
             {"Управляющий поместьем", "Manor Steward"}},
    Townsman{
        30'016, {5.2f, 28.3f}, Townsman::services, {"Сандер", "Sander"}, {"Рыбак", "Fisherman"}},
    Townsman{30'017, {3, 0.6f}, Townsman::smith, {"Това", "Tove"}, {"Гранильщица", "Gem Cutter"}},
    Townsman{
        30'019, {-3.1f, 3.3f}, Townsman::master, {"Сигрун", "Sigrun"}, {"Наставница", "Teacher"}},
    Townsman{30'021,
             {2.2f, -1.8f},
             Townsman::services,
             {"Марла", "Marla"},
             {"Трактирщица", "Innkeeper"}},
    Townsman{
        30'028, {-1.8f, 1.4f}, Townsman::services, {"Осрик", "Osric"}, {"Дозорный", "Watchman"}},
    Townsman{30'031,
             {3.3f, 3},
             Townsman::services,
             {"Суннива", "Sunniva"},
             {"Хозяйка волков", "Wolf Keeper"}},
    Townsman{30'038,
             {3.6f, -4.2f},
             Townsman::services,
             {"Гервин", "Gerwin"},
             {"Распорядитель арены", "Arena Steward"}},
    Townsman{30'059, {4, -1.8f}, Townsman::shop, {"Лив", "Liv"}, {"Швея", "Seamstress"}},

    // behind the stalls of the other town, and before its inn
    Townsman{30'045,
             FORD + Vec2(6.2f, -5.2f),
             Townsman::ways,
             {"Венна", "Wenna"},
             {"Трактирщица", "Innkeeper"}},
    Townsman{30'061,
             FORD + Vec2(-1.49f, 4.01f),
             Townsman::shop,
             {"Ильза", "Ilse"},
             {"Ткачиха", "Weaver"}},
    Townsman{30'062,
             FORD + Vec2(8.9f, 4.8f),
             Townsman::services,
             {"Брам", "Bram"},
             {"Мельник", "Miller"}},
    Townsman{30'063,
             FORD + Vec2(7.74f, -3.9f),
             Townsman::shop,
             {"Хильке", "Hilke"},
             {"Торговка рыбой", "Fishmonger"}},
    Townsman{
        30'068, FORD + Vec2(2.07f, -4.62f), Townsman::shop, {"Йорн", "Jorn"}, {"Гончар", "Potter"}},
    Townsman{30'069,
             FORD + Vec2(-0.66f, -4.82f),
             Townsman::shop,
             {"Оттолина", "Ottoline"},
             {"Садовница", "Gardener"}},
    Townsman{30'066,
             FORD + Vec2(4, 0.6f),
             Townsman::services,
             {"Альдо", "Aldo"},
             {"Дозорный", "Watchman"}},
};

}  // namespace kv::sample
