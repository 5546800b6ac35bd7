#pragma once

#include <filesystem>
#include <string>

#include "engine/files/image.h"

namespace kv::sample {

// The picture of an item, a skill or an action, by the name of its file: "sabre_3.png" is a sabre
// of the third grade. Empty when there is no such drawing.
Image icon(const std::string& file);
Image macro_icon(int number);  // that players choose from, from 0

void write_icons(const std::filesystem::path& folder);        // all that the tables name
void write_class_marks(const std::filesystem::path& folder);  // of players' classes
void write_ui_pictures(const std::filesystem::path& folder);  // what windows are made of

}  // namespace kv::sample
