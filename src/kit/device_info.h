#pragma once

#include <optional>
#include <string>
#include <vector>

namespace kv {

class Tree;

// What is known about the device and the game on it. Titles and keys are to be translated, values
// are ready to be shown.
struct InfoSection {
    struct Row {
        std::string key, value;
        bool worrying = false;
    };
    std::string title;
    std::vector<Row> rows;
    std::optional<float> gauge;  // from 0 to 1
};
std::vector<InfoSection> device_info(const Tree& tree);
std::string text_of(const std::vector<InfoSection>& info);  // for support, so in Russian

}  // namespace kv
