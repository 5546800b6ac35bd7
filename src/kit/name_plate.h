#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/scene/label3d.h"

namespace kv {

class Sprite3D;
struct UserInfo;

// What a title and a player's clan add to the name. Colours are 0x00BBGGRR.
struct ClanPlate {
    bool npc = false;  // whose title stands below the name
    std::string title;
    std::int32_t clan_id{}, crest{}, ally_id{}, ally_crest{};
    std::int32_t title_color{};  // 0 or less: the usual one

    ClanPlate() = default;
    explicit ClanPlate(const auto& info)  // `PlayerInfo` or `UserInfo`
        : title(info.title),
          clan_id(info.clan_id),
          crest(info.clan_crest),
          ally_id(info.ally_id),
          ally_crest(info.ally_crest),
          title_color(info.title_color) {}
    friend bool operator==(const ClanPlate&, const ClanPlate&) = default;
};

// By which others judge a player. It colours the name.
struct Repute {
    std::int32_t karma{}, pvp_flag{};
    std::int32_t name_color = 0xFFFFFF;
    int recommendations = 0;
};
Colour name_colour(const Repute& repute);
Colour title_colour(std::int32_t colour);  // as the server tells it

// The name over a character, a child of its node. Title, crests and the mark of a clan war lie
// around it; crests that are still on their way appear by themselves.
class NamePlate : public Label3D {
public:
    static constexpr float PIXEL = 0.0025f;  // metres, of all texts up there
    // One right before the eye would cover the whole picture.
    static constexpr Sight SIGHT{.begin = 0.5f, .end = 22, .margin = 3};

    explicit NamePlate(const std::string& name = {});

    void rename(std::string name);
    void set_colour(Colour colour);
    const ClanPlate& clan() const { return clan_; }
    void set_clan(const ClanPlate& plate);
    void set_title(std::string title);
    void set_relation(std::int32_t relation);  // to the player, as the server tells it
    void stand_on(float feet, double height);  // of the character, in metres
    void rise(float above);                    // its usual place, for a head that has grown
    void sink(float below, float share);       // by a share of the way: he sits down

    void set_far(bool far);  // the name alone, which is cheaper

    float top() const;  // from the middle of the name, in its pixels
    Rect room() const;  // that it takes in its plane, from there, in metres; y upwards

    void ready() override;

protected:
    virtual bool is_wanted() const;  // by the settings

private:
    enum Sign : std::uint8_t { CLAN, ALLY, WAR };

    void arrange();
    void show_title();
    void show_war_mark();
    void show_crests();
    // Shows it this high, its right edge at `x`.
    void put(Sign sign, TexturePtr picture, Vec2 picture_size, float height, float x, float y);
    void remove(Sign sign);

    ClanPlate clan_;
    std::int32_t relation_ = 0;
    bool far_ = false;
    float risen_ = 0, sunk_ = 0;
    Label3D* title_ = nullptr;
    std::array<Sprite3D*, 3> signs_{};
};

// The player's own.
class OwnNamePlate : public NamePlate {
public:
    void set_player(const UserInfo& info, float feet);

private:
    bool is_wanted() const override;
};

}  // namespace kv
