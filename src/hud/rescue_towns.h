#pragma once

#include <array>
#include <cstddef>

#include "engine/ui/containers.h"

namespace kv {

class Button;
class Paragraph;

// Offers other towns to a player whose place does not get ready: there the game may open.
class RescueTowns : public Column {
public:
    RescueTowns();

    void offer(Vec3 character);  // those that he is not in; in the scene
    void withdraw();
    bool pending() const { return refusal_.running(); }  // the server has been asked for one

private:
    void go_to(std::size_t town);
    void show_far();

    Paragraph& text_;
    std::array<Button*, 2> buttons_{};
    Vec3 character_{0};
    Timer refusal_;  // the server has not answered by then
};

}  // namespace kv
