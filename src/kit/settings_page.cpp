#include "kit/settings_page.h"

#include <utility>

#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"
#include "kit/hud_layout.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"

namespace kv {
namespace {

// Whole and real numbers of the same size are one value to the player.
bool same(const Value& a, const Value& b) {
    const auto number = [](const Value& value) { return value.is_int() || value.is_real(); };
    return number(a) && number(b) ? a.as_real() == b.as_real() : a == b;
}

constexpr int percent_of(float share) { return static_cast<int>(share * 100); }

}  // namespace

void SettingsPage::section(std::string title) {
    auto& label = make<Label>(std::move(title), 22, GOLD);
    label.set_min_size({0, 44});
    label.set_align(Align::start, Align::end);
}

void SettingsPage::explain(std::string text) { make<Paragraph>(std::move(text), 17, DIM); }

Row& SettingsPage::line(std::string title) {
    auto& row = make<Row>();
    row.set_min_size({0, 60});
    row.make<Paragraph>(std::move(title), 21, TEXT).set_min_size({330, 56});
    return row;
}

void SettingsPage::choice(std::string title, const Options& options, const Value& current,
                          std::function<void(const Value&)> pick) {
    auto& buttons = expand(line(std::move(title)).make<Wrap>());
    const auto group = std::make_shared<ButtonGroup>();
    for (const Setting::Option& option : options) {
        auto& button = buttons.make<PushButton>(
            option.text, [pick, value = option.value] { pick(value); }, Vec2(118, 58));
        button.set_group(group);
        button.set_on(same(option.value, current));
    }
}

void SettingsPage::setting(std::string title, std::string_view key) {
    auto& settings = service<SettingsUi>();
    const Setting& row = settings.row(key);
    const Value& now = settings.value(key);
    if (row.options.empty())
        slider(std::move(title), row.range, now.as_real(),
               [&settings, key](int value) { settings.set_value(key, value); });
    else
        choice(std::move(title), row.options, now,
               [&settings, key](const Value& chosen) { settings.set_value(key, chosen); });
}

Slider& SettingsPage::slider(std::string title, const Setting::Range& range, double value,
                             std::function<void(int)> changed) {
    Row& row = line(std::move(title));
    auto& slider = expand(row.make<Slider>(range.least, range.most, range.step));
    slider.set_min_size({360, 58});
    slider.set_value(value);
    auto& number = row.make<Label>(fill("%d%%", slider.value()), 20, GOLD);
    number.set_min_size({80, 0});
    number.set_align(Align::end);
    slider.changed.connect(number, [&number, changed = std::move(changed)](double now) {
        number.set_text(fill("%d%%", now));
        changed(rounded(now));
    });
    return slider;
}

void SettingsPage::hud_size(const std::string& id, std::string title) {
    auto& hud = service<HudLayout>();
    hud.sync();
    constexpr Setting::Range RANGE{percent_of(HudLayout::MIN_SCALE),
                                   percent_of(HudLayout::MAX_SCALE), 5};
    slider(std::move(title), RANGE, hud.element_values(id).scale * 100, [&hud, id](int percent) {
        hud.set_scale_alpha(id, static_cast<float>(percent) / 100, hud.element_values(id).alpha);
    });
}

void SettingsPage::hud_opacity(const std::string& id, std::string title) {
    auto& hud = service<HudLayout>();
    hud.sync();
    constexpr Setting::Range RANGE{percent_of(HudLayout::MIN_ALPHA), 100, 5};
    slider(std::move(title), RANGE, hud.element_values(id).alpha * 100, [&hud, id](int percent) {
        hud.set_scale_alpha(id, hud.element_values(id).scale, static_cast<float>(percent) / 100);
    });
}

}  // namespace kv
