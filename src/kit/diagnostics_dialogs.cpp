/*
 * Builds two popups over a darkened background, one with the full device report and one with a
 * summary in two columns. Each is put together in a single call: the memory is noted, the texts
 * are fetched, then the controls are made from the outside in. After that only the button handlers
 * act, to copy or to close. They refer to controls of their own dialog, and each connection is
 * tied to the button that it serves.
 */
#include "kit/diagnostics_dialogs.h"

#include <span>

#include "core/device_report.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/platform/process.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "engine/ui/popup.h"
#include "engine/ui/progress_bar.h"
#include "engine/ui/text_area.h"
#include "engine/ui/ui.h"
#include "kit/device_info.h"
#include "kit/palette.h"

namespace kv {
namespace {

constexpr Colour AMBER = Colour::hex(0xffb27a), KEY = Colour::hex(0xa0a4b0);
constexpr Sizing WIDE{.expand_x = 1};

// The shared base: a veil over the whole parent, on which the caller builds its panel.
struct InfoDialog : Popup {
    InfoDialog(const char* name, float shade)
        : veil(sheet_.make<ColourRect>(BLACK.with_alpha(shade))) {
        set_name(name);
        veil.fill_parent();
    }
    void enter() override {
        Popup::enter();
        // This comes after the base class has entered, so nothing holds the focus once the dialog
        // is open, whatever had it before.
        service<Ui>().input.focus(nullptr);
    }

    Control& veil;
};

Button& add_button(Control& parent, const char* text, Vec2 min_size, float font_size) {
    auto& button = parent.make<Button>(text);
    button.set_min_size(min_size);
    button.set_style(Measure::font_size, font_size);
    return button;
}

// The title is translated first and put in capitals afterwards, so as_is() keeps it from being
// looked up again. Values arrive ready for the same reason; keys are passed on as they are.
void add_section(Control& column, const InfoSection& section) {
    const std::string title = column.service<I18n>().t(section.title);
    column.make<Label>(as_is(text::upper(title)), 17, GOLD);
    auto& grid = column.make<Grid>(2, Vec2(20, 3));
    for (const auto& [key, value, worrying] : section.rows) {
        grid.make<Label>(key, 17, KEY).set_min_size({190, 0});
        auto& shown = grid.make<Paragraph>(as_is(value), 17, worrying ? AMBER : TEXT);
        shown.set_min_size({270, 0});
        shown.set_sizing(WIDE);
    }
    // Only a section with a gauge gets a bar; in device_info() that is the memory.
    if (!section.gauge) return;
    constexpr float MUCH = 0.8f, RADIUS = 5;
    // The fill changes its colour from 0.8 on: 0.79 still has the first one, 0.875 the second.
    // This limit is apart from the one that marks a row.
    const Colour fill = Colour::hex(*section.gauge < MUCH ? 0xc9a457 : 0xe06b5b);
    const auto bar = [](Colour colour) {
        return flat_box({.fill = colour, .radius = {RADIUS, RADIUS, RADIUS, RADIUS}});
    };
    auto& gauge = column.make<ProgressBar>();
    gauge.set_min_size({0, 10});
    gauge.set_style(Box::background, bar(Colour::hex(0x2a2a30)));
    gauge.set_style(Box::fill, bar(fill));
    gauge.set_share(*section.gauge);
}

void add_sections(Row& columns, std::span<const InfoSection> sections) {
    auto& column = columns.make<Column>(3);
    column.set_sizing(WIDE);
    for (const InfoSection& section : sections) add_section(column, section);
}

}  // namespace

void show_report_dialog(Control& parent) {
    auto& report = parent.service<DeviceReport>();
    // Noted before the report is read below.
    report.note_memory();

    auto& dialog = parent.make<InfoDialog>("DeviceReportDialog", 0.75f);
    auto& panel = dialog.veil.make<Panel>(
        flat_box({.fill = Colour::hex(0x10141f), .border = GOLD, .border_width = 1}, 16));
    panel.fill_parent(32);
    auto& column = panel.make<Column>(12);
    column.make<Label>("Диагностика").set_colour(GOLD);
    column.make<Paragraph>("Скопируйте отчёт в техподдержку. После вылета откройте игру снова.", 18,
                           TEXT);
    auto& text = column.make<TextArea>();
    // The report is read once, here. The copy button takes its text from this area, so the player
    // copies just what is shown.
    text.set_text(report.report());
    text.set_read_only(true);
    text.set_style(Measure::font_size, 16);
    text.set_style(Tone::read_only, TEXT);
    text.set_sizing({.expand_y = 1});

    auto& buttons = column.make<Row>(16);
    auto& copy = add_button(buttons, "Скопировать отчёт", {0, 56}, 18);
    copy.set_name("CopyReport");
    copy.set_sizing(WIDE);
    copy.pressed.connect(copy, [&copy, &text] {
        copy.service<Process>().set_clipboard(text.text());
        copy.set_text("Скопировано — вставьте в сообщение");
    });
    auto& close = add_button(buttons, "Закрыть", {160, 56}, 18);
    close.pressed.connect(close, [&dialog] { dialog.free(); });
}

void show_device_dialog(Control& parent) {
    auto& report = parent.service<DeviceReport>();
    report.note_memory();
    // A snapshot: the dialog doesn't refresh its rows while it is open.
    const std::vector<InfoSection> info = device_info(parent.tree());

    auto& dialog = parent.make<InfoDialog>("DeviceInfoDialog", 0.6f);
    auto& panel = dialog.veil.make<Panel>(flat_box({.fill = {0.03f, 0.036f, 0.06f, 0.97f},
                                                    .border = Colour::hex(0xff8a3d),
                                                    .border_width = 1,
                                                    .radius = {14, 14, 14, 14}},
                                                   {26, 18, 26, 22}));
    panel.dock({0.5f, 0.5f});
    // Each column needs 190 + 20 + 270 = 480, and two of them with the gap of 40 need 1000, which
    // has to fit between the margins.
    panel.set_min_size({1060, 0});
    auto& column = panel.make<Column>(8);

    auto& head = column.make<Row>(10);
    head.make<Label>("Диагностика устройства", 25, AMBER).set_sizing(WIDE);
    auto& copy = add_button(head, "Скопировать отчёт", {0, 46}, 18);
    // The summary is kept by value, since the sections are gone when this function returns. The
    // report is read anew at the press, so it may hold more than it did when the dialog opened.
    copy.pressed.connect(copy, [&copy, &report, summary = text_of(info)] {
        copy.service<Process>().set_clipboard(summary + "\n\n" + report.report());
        copy.set_text("Скопировано");
    });
    auto& close = add_button(head, "✕", {56, 46}, 22);
    close.pressed.connect(close, [&dialog] { dialog.free(); });

    // Device and graphics go to the left. first() needs at least this many sections.
    constexpr std::size_t LEFT = 2;  // sections
    auto& columns = column.make<Row>(40);
    add_sections(columns, std::span(info).first(LEFT));
    add_sections(columns, std::span(info).subspan(LEFT));
}

}  // namespace kv
