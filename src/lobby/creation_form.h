#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/text_field.h"
#include "lobby/lobby_parts.h"

namespace kv {

class LobbyStage;
struct CharacterSummary;

// Where players make up a character: who it is, how it looks, and what it is called.
class CreationForm : public Control {
public:
    explicit CreationForm(LobbyStage& stage);

    Signal<> left;                      // back to the characters
    Signal<const std::string&> failed;  // the creation; in the player's language

    void open();  // with the last choice and no name
    struct Choice {
        int race = 0, mystic = 0, sex = 0;
        int hair_style = 0, hair_color = 0, face = 0;
    };
    void choose(const Choice& choice, const std::string& name);
    void create();

    // The server has been asked and may answer soon.
    bool waiting() const { return patience_.running(); }
    void confirm();                      // the server has made it and will send another list
    void fail(int code);                 // the server's
    void fail(const std::string& text);  // in the player's language
    // With the lists before and after a creation, however late. Answers the new character's place,
    // if there is one.
    using Characters = std::vector<CharacterSummary>;
    std::optional<int> find_created(const Characters& before, const Characters& now);

    void ready() override;

private:
    using Part = int Choice::*;
    struct Option {
        Card* card;
        Part part;
        int value;
    };
    struct Stepper {
        Label* value;
        Part part;
    };

    void build_races();
    void build_looks();
    void build_summary();
    Card& add_option(Node& parent, Part part, int value, std::string text = {});
    void add_heading(Node& parent, const std::string& text);
    void add_stepper(Node& parent, const std::string& title, Part part);

    int count(Part part) const;  // of its values
    int chosen_class() const;
    void pick(Part part, int value);
    void step(Part part, int by);
    enum class Race { same, changed };
    void refresh(Race race);
    void validate();
    void hint(const std::string& text, Colour colour);

    LobbyStage& stage_;
    Choice choice_;
    std::string asked_name_;  // of the character that the server is to make; "" when it has
    Timer patience_;

    std::vector<Option> options_;
    std::vector<Stepper> steppers_;
    std::vector<StatRow*> stats_;
    Label *title_ = nullptr, *description_ = nullptr, *hint_ = nullptr;
    TextField* name_ = nullptr;
    Button* create_ = nullptr;
};

}  // namespace kv
