/*
 * Describes the requests and answers behind the records window: the contest of the seals by pages,
 * raid boss points and PC club points. Each message names its opcode and hands its members to io
 * in fields, so that one list of members fixes their order in the packet. A contest request
 * carries a page number, and the status has a different tail for each page. The PC club has only
 * an answer here, no request.
 */
#pragma once

#include "net/fields.h"

// How the player stands in the contest of the seals, against raid bosses and in the PC club.
namespace kv {

struct SealContestRequest {
    static constexpr Op op{0xC7};
    std::uint8_t page{};  // as in SealContestStatus
    void fields(auto& io) { io(page); }
};

struct SealContestStatus {
    static constexpr Op op{0xF5};
    // The values start from 1, so a page is the index of its tab plus one: SEALS is 3 and stands
    // on tab 2.
    enum Page : std::uint8_t { STATE = 1, FESTIVAL, SEALS, FORECAST };
    static constexpr int MOST = 8;  // bands and seals

    struct State {
        // Unpacked by position in show_state: swapping two members of the same type would mislabel
        // the rows without an error.
        struct Side {
            std::int32_t stones{}, festival{}, total{};
            std::uint8_t percent{};
            void fields(auto& io) { io(stones, festival, total, percent); }
        };
        std::int32_t cycle{};
        std::array<std::int32_t, 2> messages{};  // of the system; 0: none
        std::uint8_t side{}, seal{};             // the player's
        std::int32_t stones{}, money{};          // his, too
        // Index 0 is the side that the player's own side calls 1, since there 0 means none.
        std::array<Side, 2> sides;
        void fields(auto& io) { io(cycle, messages, side, seal, stones, money, sides); }
    };

    struct Band {
        struct Side {
            std::int32_t score{};
            std::vector<std::string> names;
            void fields(auto& io) { io(score).list(names, Width::c, 9); }
        };
        std::uint8_t id{};
        std::int32_t threshold{};
        std::array<Side, 2> sides;
        void fields(auto& io) { io(id, threshold, sides); }
    };

    struct Seal {
        std::uint8_t id{}, owner{};
        std::array<std::uint8_t, 2> percent{};  // of each side
        void fields(auto& io) { io(id, owner, percent); }
    };

    struct Forecast {
        std::uint8_t id{}, side{};
        std::int32_t message{};
        void fields(auto& io) { io(id, side, message); }
    };

    std::uint8_t page{}, period{};
    State state;
    std::vector<Band> bands;
    std::vector<Seal> seals;
    std::uint8_t winner{};
    std::vector<Forecast> forecasts;

    void fields(auto& io) {
        // The page has to go first, as it selects what follows; with an unknown page the lists
        // stay untouched.
        io(page, period);
        if (page == STATE) io(state);
        if (page == FESTIVAL) io.skip(2).list(bands, Width::c, MOST);
        if (page == SEALS) io.skip(2).list(seals, Width::c, MOST);
        if (page == FORECAST) io(winner).list(forecasts, Width::c, MOST);
    }
};

struct RaidPointsRequest {
    static constexpr Op op{0xD0, 0x18};
    void fields(auto& io) { io.skip(4); }
};

struct RaidPoints {
    static constexpr Op op{0xFE, 0x33};
    struct Boss {
        std::int32_t npc{}, points{};
        void fields(auto& io) { io(npc, points).skip(4); }
    };
    std::int32_t rank{}, points{};
    std::vector<Boss> bosses;
    void fields(auto& io) { io(rank, points).list(bosses, Width::d, 512); }
};

struct PcClubPoints {
    static constexpr Op op{0xFE, 0x31};
    std::int32_t points{}, added{};
    std::uint8_t period{};
    std::int32_t hours_left{};
    void fields(auto& io) { io(points, added, period, hours_left); }
};

}  // namespace kv
