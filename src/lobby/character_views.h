#pragma once

#include <vector>

#include "lobby/lobby_parts.h"

namespace kv {

class I18n;
class StatBar;
struct CharacterSummary;

// "1 д 3 ч"
std::string format_remaining(const I18n& i18n, int seconds);

// The characters of the account, one below the other.
class CharacterList : public Column {
public:
    CharacterList() : Column(8) {}

    Signal<int> chosen;  // by the player
    void fill(const std::vector<CharacterSummary>& list);
    void mark(int place);  // as the chosen one

private:
    std::vector<Card*> rows_;
};

// Everything worth knowing of one character.
class CharacterDetails : public Column {
public:
    CharacterDetails();
    void show(const CharacterSummary* character);  // null: nobody

private:
    ClassIcon* icon_;
    Label *name_, *calling_, *stats_;
    StatBar *hp_, *mp_, *exp_;
};

}  // namespace kv
