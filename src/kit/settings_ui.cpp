#include "kit/settings_ui.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <cmath>
#include <utility>

#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/engine.h"

namespace kv {
namespace {

constexpr std::int64_t SAVE_MS = 1000;  // between two writes of what changes often

const char* hud_section(Hand hand) { return hand == Hand::left ? "hud_l" : "hud"; }

std::string section_of(std::string_view character) { return "char_" + std::string(character); }

}  // namespace

SettingsUi::SettingsUi(const Platform& platform, Engine& engine)
    : engine_(engine), table_(settings_of(platform)) {
    file_.load(engine.files, PATH);
    for (const auto& [key, stored] : Value::Map(file_.section("ui"))) {
        const Setting* row = find(key);
        if (!row || row->allows(stored)) continue;
        log::warn("[settings] {} can't be {}", key, to_text(stored));
        file_.set("ui", key, {});
    }
    engine.tree.provide(*this);
    engine.tree.leaving.connect(*this, &SettingsUi::finish);
    engine.window->notice.connect(*this, [this](Notice notice) {
        if (notice == Notice::resumed || notice == Notice::focus_gained) in_background_ = false;
        if (notice != Notice::paused && notice != Notice::focus_lost) return;
        in_background_ = true;
        // Without focus it may still be on the screen, where nothing waits for the disk.
        if (notice == Notice::paused) return finish();
        if (waiting_.running()) save();
    });
}

// --- settings ---

const Setting* SettingsUi::find(std::string_view key) const {
    const auto row = std::ranges::find(table_, key, &Setting::key);
    return row == table_.end() ? nullptr : &*row;
}

const Setting& SettingsUi::row(std::string_view key) const {
    const Setting* row = find(key);
    assert(row);
    return *row;
}

const Value& SettingsUi::value(std::string_view key) const {
    const Setting* row = find(key);
    assert(row);
    const Value& chosen = kept(key);
    return chosen.is_null() && row ? row->usual : chosen;
}

void SettingsUi::set_value(std::string_view key, Value value) {
    assert(find(key));
    keep(key, std::move(value));
    value_changed.emit(std::string(key));
}

void SettingsUi::keep(std::string_view key, Value value) {
    file_.set("ui", key, std::move(value));
    changed();
}

const Value& SettingsUi::char_value(std::string_view character, std::string_view key) const {
    return file_.get(section_of(character), key);
}

void SettingsUi::set_char_value(std::string_view character, std::string_view key, Value value) {
    file_.set(section_of(character), key, std::move(value));
    save_in(0);
}

// --- places ---

void SettingsUi::set_win_offset(std::string_view id, Vec2 offset) {
    offset = glm::round(offset);
    file_.set("win", id, offset == Vec2(0) ? Value() : Value(offset));
    save_in(0);
}

HudPlaces SettingsUi::hud_data(Hand hand) const {
    HudPlaces places;
    for (const auto& [id, value] : file_.section(hud_section(hand)))
        if (const auto place = HudPlace::of(value)) places.set(id, *place);
    return places;
}

void SettingsUi::set_hud_data(Hand hand, const HudPlaces& places) {
    file_.erase(hud_section(hand));
    for (const auto& [id, place] : places) file_.set(hud_section(hand), id, place.value());
    changed();
}

void SettingsUi::reset_layout() {
    for (const char* section : {"win", "hud", "hud_l"}) file_.erase(section);
    constexpr std::array KEYS{"quick_list", "quick1", "quick2", "lefty"};
    for (const char* key : KEYS) file_.set("ui", key, {});
    ++rev_;
    save_in(0);
    layout_reset.emit();
    for (const char* key : KEYS) value_changed.emit(key);
}

// --- quick buttons ---

const std::vector<SettingsUi::Quick>& SettingsUi::quick() {
    static const std::vector<Quick> ALL{
        {"", "Нет"},
        {"inventory", "Инвентарь"},
        {"character", "Персонаж"},
        {"skills", "Умения"},
        {"actions", "Действия"},
        {"quests", "Квесты"},
        {"map", "Карта"},
        {"board", "Сообщество"},
        {"party", "Группа"},
        {"store", "Лавка"},
        {"enchant", "Заточка"},
        {"autouse", "Авто"},
        {"macros", "Макросы"},
        {"clan", "Клан"},
        {"friends", "Друзья"},
        {"olympiad", "Олимпиада"},
        {"siege", "Осады"},
        {"pet", "Питомец"},
        {"recipes", "Рецепты"},
        {"fishing", "Рыбалка"},
        {"settings", "Настройки"},
    };
    return ALL;
}

std::string_view SettingsUi::quick_title(std::string_view id) {
    const auto found = std::ranges::find(quick(), id, &Quick::id);
    return found == quick().end() ? id : found->title;
}

std::vector<std::string> SettingsUi::quick_list() const {
    std::vector<std::string> ids;
    const Value& stored = kept("quick_list");
    if (stored.is_list()) {
        for (const Value& id : stored.list()) ids.push_back(id.as_text());
        return ids;
    }
    for (const char* key : {"quick1", "quick2"}) {
        const std::string id = value(key).as_text();
        if (!id.empty() && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    }
    return ids;
}

void SettingsUi::set_quick_list(const std::vector<std::string>& ids) {
    keep("quick_list", Value::List(ids.begin(), ids.end()));
    value_changed.emit("quick_list");
}

int SettingsUi::picture_percent(std::string_view key) const {
    return static_cast<int>(std::clamp<std::int64_t>(value(key).as_int(), 30, 250));
}

// --- the disk ---

void SettingsUi::changed() {
    ++rev_;
    if (waiting_.running()) return;
    const std::int64_t wait = saved_at_ + SAVE_MS - engine_.clock.ms();
    save_in(static_cast<double>(wait) / 1000);
}

void SettingsUi::save_in(double seconds) {
    waiting_.stop();
    waiting_ = engine_.schedule.after_real(*this, seconds, [this] { save(); });
    if (in_background_) save();
}

void SettingsUi::save() {
    waiting_.stop();
    saved_at_ = engine_.clock.ms();
    if (keeps_) file_.save_soon(engine_.files, PATH);
}

void SettingsUi::stop_keeping() {
    if (waiting_.running()) save();
    keeps_ = false;
}

void SettingsUi::finish() {
    if (waiting_.running()) save();
    engine_.files.finish_writing();
}

}  // namespace kv
