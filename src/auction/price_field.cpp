/*
 * Takes a typed price, drops letters that cannot belong to one, and writes below it how
 * typed_price() understood the rest. A new text, whether typed, set or multiplied by a button,
 * goes through read(), which renews the echo before it emits changed.
 */
#include "auction/price_field.h"

#include "auction/price_texts.h"
#include "engine/base/text.h"
#include "kit/num_pad.h"

namespace kv {

PriceField::PriceField(std::int64_t most)
    : Column(2),
      most_(most),
      row_(make<Row>()),
      field_(expand(row_.make<TextField>("цена"))),
      echo_(make<Label>("", 15, DIM)) {
    constexpr std::size_t LONGEST = 20;
    field_.set_min_size({160, 56});
    field_.set_limit(LONGEST);
    field_.set_centred(true);
    field_.changed.connect(*this, &PriceField::read);
    for (const std::int64_t by : {1'000, 1'000'000})
        row_.make<PushButton>("", [this, by] { multiply(by); });
}

// The letters depend on the language, which is asked from the tree, so the constructor leaves the
// captions empty. The first button gets one letter and the second two, so their order must match
// the factors there.
void PriceField::ready() {
    NumPad::attach(field_, row_);
    for (int i = 0; const auto& child : row_.children())
        if (auto* button = dynamic_cast<PushButton*>(child.get()))
            button->set_text(as_is(thousands(*this, ++i)));
}

std::int64_t PriceField::value() const {
    const std::int64_t price = typed_price(field_.text());
    return price > most_ ? -1 : price;
}

void PriceField::set_value(std::int64_t price) {
    if (price > 0) set_text(std::to_string(price));
}

void PriceField::set_text(const std::string& text) {
    field_.set_text(text);
    read();
}

void PriceField::multiply(std::int64_t by) {
    // Dividing the limit avoids an overflow: with most_ at 2 000 000 and by at 1 000, a price
    // above 2 000 stays as it is.
    if (const std::int64_t price = value(); price > 0 && price <= most_ / by) set_value(price * by);
}

void PriceField::read() {
    constexpr std::u32string_view TYPED = U"0123456789 .,кКkK";  // untranslated
    std::string kept;
    for (const char32_t letter : text::characters(field_.text()))
        if (TYPED.find(letter) != std::u32string_view::npos) text::append(kept, letter);
    if (kept != field_.text()) field_.set_text(kept);

    // Too high is tested before invalid, since value() gives -1 for both. A typed "0" counts as
    // invalid, while an empty field shows nothing.
    const std::int64_t typed = typed_price(kept), price = value();
    if (typed == 0 && text::trim(kept).empty())
        echo_.set_text("");
    else if (typed > most_)
        echo_.set_text("Больше предела %s", group_digits(most_));
    else if (price <= 0)
        echo_.set_text("Неверная цена");
    else
        echo_.set_text(as_is("= " + group_digits(price) + " (" + short_price(*this, price) + ")"));
    echo_.set_colour(price > 0 ? GOLD : BAD);
    changed.emit();
}

}  // namespace kv
