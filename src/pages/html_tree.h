#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "pages/html_node.h"

// What is asked of a page, or done to it, before it is shown.
namespace kv {

class GameData;

bool is_one_of(std::string_view word, std::initializer_list<std::string_view> words);

// The first one of this kind, the node itself included, each before what it holds; null for none.
const HtmlNode* find_element(const HtmlNode& node, std::string_view tag);
std::string all_text(const HtmlNode& node);  // of everything in it, in one line

bool is_blank(std::string_view text);       // a no-break space is none
bool is_interactive(const HtmlNode& node);  // counts as content by itself
bool has_content(const HtmlNode& node);     // in it: words, pictures, or what can be pressed

void remove_farm_controls(HtmlNode& node);
// Takes the large pictures out, with the frames around them. True: nothing is left but a frame.
bool strip_decor(HtmlNode& node);

// What the player is asked before he does something that has this "msg".
std::string question_of(std::string_view msg, GameData& data);

}  // namespace kv
