#pragma once

#include <string>
#include <vector>

#include "engine/ui/popup.h"

namespace kv {

class FileRows;
class Label;
class ScrollArea;

// Lets the player choose one of the system's files. Gone with the answer.
class FileChooser : public Dialog {
public:
    // Shows files with these endings, as ".png"; without any, all that are not hidden.
    FileChooser(std::string title, std::vector<std::string> endings);
    void ready() override;
    void open(std::string folder);

    Signal<const std::string&> chosen;  // a path for Files

private:
    void choose(std::size_t row);

    std::vector<std::string> endings_;
    std::string folder_;
    Label* path_;
    ScrollArea* list_;
    FileRows* rows_;
};

}  // namespace kv
