#pragma once

#include <filesystem>

namespace kv {

std::filesystem::path source_folder();  // of the project

// An empty folder in memory, where the system offers that, and gone with this object.
class TestFolder {
public:
    TestFolder();
    ~TestFolder();
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    const std::filesystem::path path;
};

}  // namespace kv
