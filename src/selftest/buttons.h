#pragma once

#include <string>

namespace kv {

class Button;
class Node;

std::string caption_of(Button& button);  // or what its picture stands for

// The first button on the screen whose text has the word in it, or is the word when that begins
// with "="; in any case of letters. Others have higher numbers.
Button* find_button(const Node& below, const std::string& word, int number = 1);

}  // namespace kv
