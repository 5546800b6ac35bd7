#pragma once

#include <string>
#include <vector>

#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "kit/stat_bar.h"

namespace kv {

// What the player reads below a node, in the order of the tree.
inline std::vector<std::string> shown_texts(const Node& below) {
    std::vector<std::string> texts;
    for (const auto& child : below.children()) {
        const auto* control = dynamic_cast<Control*>(child.get());
        if (control && (!control->visible() || control->tint.a == 0)) continue;
        std::string text;
        if (auto* label = dynamic_cast<Label*>(child.get())) text = label->shown_text();
        if (auto* button = dynamic_cast<Button*>(child.get())) text = button->shown_text();
        if (auto* bar = dynamic_cast<StatBar*>(child.get())) text = bar->shown_text();
        if (!text.empty()) texts.push_back(text);
        for (std::string& deeper : shown_texts(*child)) texts.push_back(std::move(deeper));
    }
    return texts;
}

// The first label below a node that was given this text, or null.
inline Label* find_label(const Node& below, std::string_view text) {
    for (const auto& child : below.children()) {
        auto* label = dynamic_cast<Label*>(child.get());
        if (label && label->text() == text) return label;
        if (Label* found = find_label(*child, text)) return found;
    }
    return nullptr;
}

}  // namespace kv
