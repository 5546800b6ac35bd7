/*
 * Shows text entry, rich text and things that open above the page, as three sections side by side.
 * The fields are static samples of the text widgets' options. The chat is live: an entered answer
 * is appended to the text, and a pressed name is put into the answer field. The last section opens
 * a message box or a file chooser on demand and has drifting lights drawn from a small SVG.
 */
#include "gallery/pages.h"

#include "engine/files/image_codec.h"
#include "engine/render/texture.h"
#include "engine/ui/file_chooser.h"
#include "engine/ui/message_box.h"
#include "engine/ui/option_list.h"
#include "engine/ui/particles.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/text_area.h"
#include "engine/ui/text_field.h"
#include "gallery/parts.h"

namespace kv {
namespace {

void show_fields(Control& page) {
    auto& column = section(page, "Fields");
    // Takes the focus, so typing works here as soon as the page is shown.
    column.make<TextField>("Name").grab_focus();
    auto& secret = column.make<TextField>("Password");
    secret.set_masked(true);
    secret.set_text("moonlight");
    auto& search = column.make<TextField>("Search");
    search.set_clear_button(true);
    search.set_text("Тихая гавань");
    auto& price = column.make<TextField>();
    price.set_centred(true);
    price.set_text("1 250 000");
    auto& fixed = column.make<TextField>();
    fixed.set_read_only(true);
    fixed.set_text("Cannot be changed");
    auto& letter = expand(column.make<TextArea>("Write a letter"), 0, 1);
    letter.set_text(
        "Дорогая Ундина,\n\nлёд на реке тронулся, и первые лодки уже у причала. Приезжай, пока "
        "цветёт черёмуха.");
}

void show_chat(Control& page) {
    auto& column = section(page, "Rich text");
    auto& area = expand(column.make<ScrollArea>(), 0, 1);
    // Keeps the newest line in view as the chat grows.
    area.follows_end = true;
    auto& chat = area.make<RichText>();
    // A line is made of two runs. The first carries the name a second time as its last value,
    // which makes it a link that link_pressed reports by that name.
    const auto say = [&chat](const std::string& name, const std::string& text) {
        const TextRun line[]{{name + ": ", PALE_GOLD, 17, true, name}, {text, TEXT, 17}};
        chat.append(line);
    };
    // Nine rounds of three lines give 27, enough to have something to scroll.
    for (int i = 0; i < 9; ++i) {
        say("Ярослава", "Кто видел паром? Должен был прийти на рассвете.");
        say("Мороз", "Fog on the strait. They will wait for the bell.");
        // The run at the end supplies the colour and size for the text outside the colour tags.
        chat.append(
            coloured_runs("The bell rings [color=#8fd18f]three[/color] times.", {"", DIM, 15}));
    }

    auto& answer = column.make<TextField>("Tap a name to answer");
    // The lambda say is captured by value because it is a local that ends with this function; the
    // chat it refers to lives on in the page. The text is read before the field is cleared.
    answer.submitted.connect(answer, [&answer, say] {
        say("You", answer.text());
        answer.set_text("");
    });
    chat.link_pressed.connect(answer, [&answer](const std::string& name) {
        // Replaces whatever was typed: a press on "Мороз" leaves "Мороз, " with the caret behind
        // it, ready for the answer.
        answer.set_text(name + ", ");
        answer.caret_to_end();
        answer.grab_focus();
    });
}

// A white disc that fades to nothing at its rim; being white, it can take on the colours of the
// ramp. Gives null when the drawing fails, so the particles then have no texture.
TexturePtr mote() {
    const auto drawn =
        draw_svg(R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32">
  <defs><radialGradient id="g" cx="50%" cy="50%" r="50%">
    <stop offset="0%" stop-color="#fff"/><stop offset="100%" stop-color="#fff" stop-opacity="0"/>
  </radialGradient></defs>
  <circle cx="16" cy="16" r="16" fill="url(#g)"/>
</svg>)svg",
                 1);
    return drawn ? Texture::make(*drawn) : nullptr;
}

void show_popups(Control& page) {
    auto& column = section(page, "Above everything");
    column.make<OptionList>(std::vector<std::string>{"Pathfinder", "Runesmith", "Tide singer"});
    // The box is made as a child of the column at each press. The captured reference stays valid
    // because the column also holds the button.
    column.make<Button>("Ask", [&column] {
        column.make<MessageBox>("Leave the harbour?", "The tide will not turn before the evening.",
                                "Leave", "Stay");
    });
    column.make<Button>("Choose a picture", [&column] {
        column.make<FileChooser>("A picture", std::vector<std::string>{".png", ".jpg"});
    });

    auto& motes = expand(column.make<Particles>(Particles::Form{.texture = mote(),
                                                                .source = {{0, 400}, {460, 0}},
                                                                .rate = 16,
                                                                .life = {4, 7},
                                                                .size = {6, 14},
                                                                .velocity = {{-6, -90}, {6, -50}},
                                                                .ramp = {CLEAR, GOLD, CLEAR},
                                                                .adds = true}),
                         0, 1);
    // The fastest and longest lived rise 90 * 7 = 630, more than the 400 above their source, so
    // they would otherwise be drawn over the widgets above.
    motes.clips = true;
    // As long as the longest life, so the area is already full when first seen.
    motes.prerun(7);
}

}  // namespace

void show_writing(Control& page) {
    auto& row = page.make<Row>(20);
    show_fields(row);
    show_chat(row);
    show_popups(row);
}

}  // namespace kv
