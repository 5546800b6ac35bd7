#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// What the player has learned of his talents, and what he would like to learn: a draft that keeps
// to the rules until the server has it. Three blocks of six rows of four cells.
class TalentTree {
public:
    static constexpr int BLOCKS = 3, ROWS = 6, COLUMNS = 4, CELLS = ROWS * COLUMNS;

    struct Talent {
        std::int32_t skill = 0;
        int learned = 0, max = 0, draft = 0;
    };
    struct Cell {
        int block = 0, slot = 0;  // from 1
        int row() const { return (slot - 1) / COLUMNS + 1; }
        bool exists() const { return 1 <= block && block <= BLOCKS && 1 <= slot && slot <= CELLS; }
        auto operator<=>(const Cell&) const = default;
    };

    void define(Cell cell, Talent talent);  // unless something stands there
    const Talent* at(Cell cell) const;      // null: nothing

    int points = 0;  // that the server has left him
    int free_points() const { return points - spent(); }
    int spent() const;                   // by the draft
    int points_in_row(Cell cell) const;  // of the cell
    int points_in_block(int block) const;
    static int row_cap(int row);

    bool can_raise(Cell cell) const;
    bool can_lower(Cell cell) const;
    void raise(Cell cell) { ++talents_.at(cell).draft; }
    void lower(Cell cell) { --talents_.at(cell).draft; }
    void discard();  // the draft
    void forget();   // what was learned, too: another profile has other talents

    enum class Draft { kept, replaced };
    // "1,...:7,3,5,2/5,true;...", as the server tells of a block after the profile's letter.
    struct Line {
        char profile;
        int block;
        struct Row {
            int slot;
            std::int32_t skill;
            int learned, max;
        };
        std::vector<Row> rows;
    };
    static std::optional<Line> read(std::string_view text);  // "Ability A,1,...:..."
    void take(const Line& line, Draft draft);

    std::string wishes() const;  // "5@2,9@1": skills and the levels to be learned

private:
    std::map<Cell, Talent> talents_;
};

}  // namespace kv
