#include "kit/settings_window.h"

#include <algorithm>
#include <utility>

#include "engine/base/tree.h"
#include "engine/ui/scroll_area.h"
#include "kit/settings_page.h"
#include "kit/widgets.h"

namespace kv {
namespace {

struct Entry {
    const char* title;
    std::unique_ptr<SettingsPage> (*make)();
};
constexpr Entry ENTRIES[]{
    {"Графика", graphics_page},    {"Звук", sound_page}, {"Интерфейс", interface_page},
    {"Управление", controls_page}, {"HUD", hud_page},    {"Игра", game_page}};

std::vector<std::string> titles(const std::vector<SettingsWindow::Tab>& tabs) {
    std::vector<std::string> titles;
    for (const auto tab : tabs) titles.emplace_back(ENTRIES[tab].title);
    return titles;
}

}  // namespace

SettingsWindow::SettingsWindow(std::vector<Tab> tabs)
    : GameWindow("Настройки", Size::whole, "settings"),
      tabs_(std::move(tabs)),
      current_(tabs_.front()),
      buttons_(&body.make<Tabs>(titles(tabs_),
                                [this](int index) {
                                    current_ = tabs_[static_cast<std::size_t>(index)];
                                    content_->scroll_to({0, 0});
                                    fill();
                                })),
      content_(&expand(body.make<ScrollArea>(), 1, 1)) {}

void SettingsWindow::open(std::optional<Tab> tab) {
    GameWindow::open();
    const auto found = std::ranges::find(tabs_, tab.value_or(current_));
    buttons_->show(found == tabs_.end() ? 0 : static_cast<int>(found - tabs_.begin()));
}

void SettingsWindow::fill() {
    content_->free_children();
    auto page = ENTRIES[current_].make();
    page->outdated.connect(*this, [this] { refill_(); });
    content_->add(std::move(page));
}

}  // namespace kv
