/*
 * Declares the window where skills are learned or enchanted. The take_ methods receive the
 * server's messages and keep the offers, the choice and the mode here; the drawing methods read
 * them, and act() and send() answer the server.
 */
#pragma once

#include "kit/palette.h"
#include "kit/window_module.h"

namespace kv {

class Column;
class DeedButton;
class List;
struct EnchantableSkill;
struct EnchantableSkills;
struct LearnableSkill;
struct LearnableSkills;
struct ServerMessage;
struct SkillNeed;

// The server opens it: skills that a teacher offers to the player, or
// those of his own that can be enchanted.
class SkillLearnWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "79_skill_learn";

    SkillLearnWindow();
    void ready() override;

private:
    // Equality covers all four fields, so a row is lit only for the very offer chosen, not for
    // another level or price of that skill.
    struct Offer {
        std::int32_t id{}, level{}, cost{};
        std::int64_t exp = 0;
        friend bool operator==(const Offer&, const Offer&) = default;
    };

    void take_learnable(const LearnableSkills& list);
    void take_enchantable(const EnchantableSkills& list);
    void take_price(const LearnableSkill& price);
    void take_enchant_price(const EnchantableSkill& price);
    void take_message(const ServerMessage& message);

    void start();  // with other offers
    void fill();
    void add_row(const Offer& offer);
    bool follows_choice(const Offer& offer) const;
    void choose(const Offer& offer);
    bool waits_for(std::int32_t id, std::int32_t level) const;

    // An empty chance means that there is none to tell, as in learning.
    void show(const Offer& price, std::optional<int> chance, const std::vector<SkillNeed>& needs);
    void tell(Phrase text, Colour colour = TEXT);
    void tell_need(const SkillNeed& need);
    void say(Phrase text, Colour colour = DIM);  // below

    void act();
    void send(const Offer& offer);

    std::string name(const Offer& offer) const;
    Phrase level(const Offer& offer) const;
    Phrase price(const Offer& offer) const;

    // The widgets belong to the window's tree; these only point into it and are set in the
    // constructor.
    Label* points_;
    List *list_, *details_;
    Label* status_;
    DeedButton* action_;

    bool enchants_ = false;  // else he learns
    std::int32_t kind_ = 0;  // of learning
    // In the order of the rows, which choose() relies on.
    std::vector<Offer> offers_;
    std::optional<Offer> chosen_;
};

}  // namespace kv
