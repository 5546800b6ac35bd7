/*
 * Takes the menus out of a board page and returns their entries, leaving the page with its own
 * content. Buttons are told apart by their pictures; `find_block` looks for the smallest table or
 * cell holding enough of them, `collect` copies the entries, and `remove` cuts the block out of
 * the tree. `language_title` then names an entry of the language menu.
 */
#include "pages/board_menus.h"

#include <algorithm>

#include "engine/base/text.h"
#include "pages/html_tree.h"

namespace kv {
namespace {

enum class Menu : std::uint8_t { none, top, left, languages };

Menu menu_of(const HtmlNode& node) {
    if (node.tag != "button") return Menu::none;
    // Lowered first, so the pictures compared below have to be written in lower case.
    const std::string picture = text::lower(node.attr("fore"));
    if (picture == "zrmeta_ostrel.119") return Menu::top;
    if (picture == "zrmeta_ostrel.135") return Menu::left;
    return picture.starts_with("zrmeta_ostrel.flag") ? Menu::languages : Menu::none;
}

// Leaves out the node itself and counts at any depth beneath it.
int count_below(const HtmlNode& node, Menu menu) {
    int count = 0;
    for (const HtmlNode& child : node.children)
        count += (menu_of(child) == menu) + count_below(child, menu);
    return count;
}

void collect(const HtmlNode& node, Menu menu, std::vector<BoardMenus::Entry>& found) {
    for (const HtmlNode& child : node.children) {
        if (menu_of(child) == menu)
            found.push_back({text::trim(child.attr("value")), child.attr("action"),
                             child.attr("msg"), child.attr("fore")});
        collect(child, menu, found);
    }
}

// The innermost table or cell that passes the test.
template <class Test>
const HtmlNode* find_block(const HtmlNode& node, const Test& test) {
    for (const HtmlNode& child : node.children) {
        // Counts only grow towards the root, so a node that fails cannot hold a block that passes.
        if (!test(child)) continue;
        // With three tabs in a cell each, no cell reaches three, so the table around them is the
        // block; with all three in one cell, it is that cell.
        if (const HtmlNode* inner = find_block(child, test)) return inner;
        if (child.tag == "table" || child.tag == "td") return &child;
    }
    return nullptr;
}

// Frames go with the last that they held.
enum class Removal : std::uint8_t { none, done, left_empty };
Removal remove(HtmlNode& node, const HtmlNode& target) {
    for (auto child = node.children.begin(); child != node.children.end(); ++child) {
        // Compared by address: the target has to be a node of this very tree, not a copy.
        const bool found = &*child == &target;
        const Removal within = found ? Removal::done : remove(*child, target);
        if (within == Removal::none) continue;
        // Ends the use of both `child` and `target`, so the function has to return without going
        // on with the loop.
        if (found || within == Removal::left_empty) node.children.erase(child);
        const bool is_frame = node.tag == "table" || node.tag == "tr" || node.tag == "td";
        // Passes emptiness upwards: a cell that held just the target goes, then its row, then its
        // table, until a frame with other content or a node of another kind stops it.
        return is_frame && !has_content(node) ? Removal::left_empty : Removal::done;
    }
    return Removal::none;
}

void trim_top(HtmlNode& node) {
    const auto is_empty = [](const HtmlNode& child) {
        return child.is_text() ? is_blank(child.text)
                               : !is_interactive(child) && !has_content(child);
    };
    auto& children = node.children;
    // Drops the blank start of the page, then goes down into the first node that stays, unless
    // that is text or interactive.
    children.erase(children.begin(), std::ranges::find_if_not(children, is_empty));
    if (!children.empty() && !children[0].is_text() && !is_interactive(children[0]))
        trim_top(children[0]);
}

bool is_letter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

bool has_word(std::string_view text, std::string_view word) {
    for (std::size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
        const std::size_t end = at + word.size();
        // "ru" is found in "flag_ru.1" but not in "true" or "run", as digits and signs end a word
        // and letters do not.
        if ((at == 0 || !is_letter(text[at - 1])) && (end == text.size() || !is_letter(text[end])))
            return true;
    }
    return false;
}

}  // namespace

BoardMenus take_menus(HtmlNode& page) {
    constexpr int LEAST = 3;  // tabs make a menu
    BoardMenus menus;
    const auto has_tabs = [](const HtmlNode& node) {
        return count_below(node, Menu::top) >= LEAST;
    };
    if (const HtmlNode* block = find_block(page, has_tabs)) {
        // The entries have to be copied before `remove` destroys the block.
        collect(*block, Menu::top, menus.top);
        remove(page, *block);
    }
    // Asks for both kinds, so section buttons without languages stay in the page.
    const auto has_sections = [](const HtmlNode& node) {
        return count_below(node, Menu::left) > 0 && count_below(node, Menu::languages) > 0;
    };
    if (const HtmlNode* block = find_block(page, has_sections)) {
        collect(*block, Menu::left, menus.left);
        collect(*block, Menu::languages, menus.languages);
        remove(page, *block);
    }
    if (!menus.top.empty() || !menus.left.empty()) trim_top(page);
    return menus;
}

std::string language_title(const BoardMenus::Entry& entry, std::size_t index) {
    constexpr std::string_view KNOWN[]{"RU", "EN"};
    // The space keeps the end of the action and the start of the picture from forming one word.
    const std::string words = text::lower(entry.action + " " + entry.picture);
    for (const std::string_view known : KNOWN)
        if (has_word(words, text::lower(known))) return std::string(known);
    if (!entry.title.empty()) return entry.title;
    // Goes by position when nothing else names it: index 0 gives RU, 1 gives EN and 2 gives "3".
    return index < std::size(KNOWN) ? std::string(KNOWN[index]) : std::to_string(index + 1);
}

}  // namespace kv
