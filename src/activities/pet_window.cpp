/*
 * Ties the pet, its HUD panel and the three pages of its window together. News from the pet, the
 * bag or the language goes through renew_, while opening the window or changing the tab calls
 * renew() directly. renew() closes the window when the pet goes, and otherwise refreshes the
 * title, the tabs and the page in view; hidden pages wait until they are chosen.
 */
#include "activities/pet_window.h"

#include "activities/pet_page.h"
#include "activities/pet_panel.h"
#include "core/i18n.h"
#include "faces/item.h"
#include "kit/bag.h"
#include "kit/old_questions.h"
#include "kit/widgets.h"

namespace kv {
namespace {

// Indices into both the tabs and pages_, so the captions and the page makers in the constructor
// must keep this order.
enum Tab { STATUS, SKILLS, BAG };

}  // namespace

PetWindow::PetWindow() : WindowModule("Питомец", GameWindow::Size::screen), pet_(make<Pet>()) {
    make<PetPanel>(pet_, [this] { toggle(); });
    // The panel was added after the window, which therefore has to be raised above it.
    window.raise();
    tabs_ = &window.body.make<Tabs>(std::vector<std::string>{"Состояние", "Умения", "Инвентарь"},
                                    [this](int) { renew(); });
    for (const auto page : {pet_status_page, pet_skills_page, pet_bag_page})
        pages_.push_back(static_cast<PetPage*>(&window.body.add(page(pet_))));
    for (PetPage* page : pages_) expand(*page, 1, 1);
}

void PetWindow::ready() {
    register_window("pet");
    for (auto* changed : {&pet_.changed, &pet_.items_changed, &pet_.effects_changed})
        changed->connect(*this, [this] { renew_(); });
    pet_.opened.connect(*this, [this] { open(); });
    service<Bag>().changed.connect(*this, [this] { renew_(); });
    service<I18n>().changed.connect(*this, [this] { renew_(); });
}

void PetWindow::open() {
    WindowModule::open();
    renew();
}

void PetWindow::renew() {
    // Closes just when a pet was there and is gone. A window opened without a pet stays, and its
    // page says that there is none.
    if (!pet_.info() && had_pet_) {
        dismiss_questions(*this);
        close();
    }
    had_pet_ = pet_.info();
    if (!is_open()) return;
    window.bar.title.set_text(!pet_.info()    ? Phrase("Питомец")
                              : pet_.is_pet() ? Phrase("Питомец: %s", pet_.name())
                                              : Phrase("Слуга: %s", pet_.name()));
    tabs_->tab(BAG).set_disabled(!pet_.is_pet());
    // A servitor has no bag. The early return counts on the callback given to the tabs to renew
    // the page they switch to.
    if (tabs_->current() == BAG && !pet_.is_pet()) return tabs_->show(STATUS);
    // Visibility is settled before the page is renewed, as a page may take the change as a reason
    // to rebuild itself.
    for (std::size_t i = 0; i < pages_.size(); ++i)
        pages_[i]->set_visible(std::cmp_equal(i, tabs_->current()));
    pages_[tabs_->current()]->renew();
}

std::vector<PetAction> PetWindow::pet_actions() const {
    std::vector<PetAction> all = pet_.commands();
    std::ranges::copy(pet_.skills(), std::back_inserter(all));
    return all;
}

}  // namespace kv
