#pragma once

namespace kv {

// Which way to try when the server does not let the character go straight: two refusals in a row
// lead to the next one. A way that worked is the first to be tried again.
class Detours {
public:
    bool straight() const { return now_ == 0; }
    float angle() const;  // degrees to the left

    void note(bool blocked);  // what has come of the last order
    void next();
    void forget() { *this = {}; }
    void rest();  // straight on, but a way that worked is not forgotten

    // One more period on a detour. Whether the move that is under way is to go on; else the
    // character goes straight again.
    bool goes_on(bool moving);

private:
    int now_ = 0, good_ = 0;  // among the angles; the first of them is no detour
    bool works_ = false;
    int blocks_ = 0;  // in a row
    int periods_ = 0;
};

}  // namespace kv
