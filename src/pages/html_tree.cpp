/*
 * Answers questions about a parsed page and cuts parts out of it. The searches go depth first and
 * change nothing, while remove_farm_controls() and strip_decor() change the lists of children in
 * place, so pointers to nodes from before must not be used after them. question_of() needs no
 * tree: it makes the words for the player out of a "msg".
 */
#include "pages/html_tree.h"

#include <algorithm>
#include <array>

#include "core/game_data.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "pages/page_request.h"

namespace kv {
namespace {

bool is_decor(const HtmlNode& node) {
    constexpr int LEAST_WIDTH = 120, LEAST_HEIGHT = 60;
    const std::string source = text::lower(node.attr("src"));
    // Both sides must reach their limit: a picture of 256 by 64 is decor, one of 256 by 50 is not.
    return node.tag == "img" && !source.starts_with("icon.") && !source.starts_with("zrui") &&
           typed_amount(node.attr("width")) >= LEAST_WIDTH &&
           typed_amount(node.attr("height")) >= LEAST_HEIGHT;
}

}  // namespace

bool is_one_of(std::string_view word, std::initializer_list<std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}

const HtmlNode* find_element(const HtmlNode& node, std::string_view tag) {
    if (node.tag == tag) return &node;
    for (const HtmlNode& child : node.children)
        if (const HtmlNode* found = child.is_text() ? nullptr : find_element(child, tag))
            return found;
    return nullptr;
}

std::string all_text(const HtmlNode& node) {
    // Words on both sides of a line break would otherwise run together: "a", br, "b" gives "a b".
    if (node.text == HtmlNode::LINE_END || is_one_of(node.tag, {"br", "br1"})) return " ";
    std::string text = node.text;
    for (const HtmlNode& child : node.children) text += all_text(child);
    return text;
}

bool is_blank(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<unsigned char>(c) <= ' '; });
}

bool is_interactive(const HtmlNode& node) {
    return is_one_of(node.tag, {"button", "a", "edit", "multiedit", "combobox", "input", "img"});
}

bool has_content(const HtmlNode& node) {
    return std::ranges::any_of(node.children, [](const HtmlNode& child) {
        return child.is_text() ? !is_blank(child.text)
                               : is_interactive(child) || has_content(child);
    });
}

void remove_farm_controls(HtmlNode& node) {
    // An element goes with all it holds, so only the children that stay are searched further.
    std::erase_if(node.children,
                  [](const HtmlNode& child) { return is_farm_action(child.attr("action")); });
    for (HtmlNode& child : node.children) remove_farm_controls(child);
}

bool strip_decor(HtmlNode& node) {
    std::vector<HtmlNode> kept;
    for (HtmlNode& child : node.children)
        if (!is_decor(child) && !strip_decor(child)) kept.push_back(std::move(child));
    // Must be compared before the next line replaces the children. Those moved away still count in
    // the old list.
    const bool dropped = kept.size() < node.children.size();
    node.children = std::move(kept);
    // Only a frame that has just lost something can go; one that came empty stays. With a large
    // picture alone in td, tr and table, each level returns true and the one above drops it.
    return dropped && is_one_of(node.tag, {"table", "tr", "td", "th", "center"}) &&
           !has_content(node);
}

std::string question_of(std::string_view msg, GameData& data) {
    // "57;Name" gives message 57 with "Name" handed to it, while "Sure?" is no number and comes
    // back as it is. Parts between the first and the last are not used.
    const std::string first(msg.substr(0, msg.find(';')));
    const std::string question(msg.substr(msg.rfind(';') + 1));  // all of it without one
    const auto id = strict_int(first);
    if (!id) return question;
    const std::string message = data.sysmsg(saturated<int>(*id), {question});
    return message.empty() || message.starts_with("SystemMessage") ? question : message;
}

}  // namespace kv
