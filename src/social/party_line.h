#pragma once

#include "kit/widgets.h"
#include "social/party.h"

namespace kv {

class EffectRow;
class Label;
class StatBar;

// A member of the party: who he is and how he is, with what works on him to the right.
class PartyLine : public Row {
public:
    PartyLine(const Party::Member& member, const Party::Look& look);

    const std::int32_t obj;
    Signal<> chosen, held;  // a short press, a long one
    Signal<> assist;        // the button at the end

    void show(const Party::Member& member);
    void show_effects(const Party::Member& member, Party::Effects which);
    void mark(bool leader, bool target, bool assisted);

private:
    ListRow* body_;
    Label *tag_, *name_;
    StatBar *cp_, *hp_, *mp_;
    Button* sight_;
    EffectRow* effects_;
    Timer hold_;
};

}  // namespace kv
