#pragma once

#include <string>

#include "kit/item_bonuses.h"

// What players read about a kind of item, in their language. `from` is any node in the tree.
namespace kv {

std::string item_grade(const Node& from, std::int32_t item);  // "C"; "" without one
std::string item_kind(const Node& from, std::int32_t item);  // "Меч (двуручное)"; "" for things
std::string item_facts(const Node& from, std::int32_t item);  // "Грейд: C   Меч   Вес: 1600"
std::string item_stats(const Node& from, std::int32_t item);  // a line each
std::string item_story(const Node& from, std::int32_t item);

bool has_details(const Node& from, std::int32_t item);  // more than the facts

// All of it for a card, without saying anything twice.
struct ItemTexts {
    std::string facts, stats;
    std::vector<TextRun> bonuses;
    std::string story;

    bool empty() const {
        return facts.empty() && stats.empty() && bonuses.empty() && story.empty();
    }
};
ItemTexts item_texts(const Node& from, std::int32_t item, const WornItems& worn = {});

}  // namespace kv
