#pragma once

#include "activities/pet.h"
#include "kit/window_module.h"

namespace kv {

class PetPage;
class Tabs;

// The player's pet or servitor, with a panel of its own among his.
class PetWindow : public WindowModule, public PetFace {
public:
    PetWindow();

    std::vector<PetAction> pet_actions() const override;
    void pick_up() override { pet_.pick_up(); }

    void ready() override;
    void open() override;

private:
    void renew();

    Pet& pet_;
    Tabs* tabs_;
    bool had_pet_ = false;
    std::vector<PetPage*> pages_;
    Coalesced renew_{*this, &PetWindow::renew};
};

}  // namespace kv
