/*
 * Shows pages in a plain view or on a board and sends on what the player presses there. Requests
 * from either arrive in send(), which passes commands and links to the server and opens addresses.
 * The auction may take a command before it is sent; otherwise the last page and the last command
 * are remembered, and offer_auction() uses both to decide whether its button is shown. It
 * therefore has to run after each change of either.
 */
#include "pages/page_window.h"

#include "core/game_data.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/picture.h"
#include "faces/auction.h"
#include "kit/bag.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"

namespace kv {

PageWindow::PageWindow(Phrase title, GameWindow::Size size, const HtmlView::Form& form)
    : WindowModule(std::move(title), size),
      view_(expand(window.body.make<HtmlView>(form), 1, 1)),
      board_(expand(window.body.make<MobileBoard>(), 1, 1)),
      back_(window.bar.head.make<PushButton>("‹", nullptr, Vec2(52, 44), 28)),
      money_(window.bar.head.make<Row>()),
      to_auction_(window.bar.head.make<PushButton>(
          "Новый вид", [this] { return_to_auction(); }, Vec2(140, 44), 18)) {
    back_.move_to(0);
    board_.set_visible(false);
    to_auction_.set_visible(false);
    // What was filled in there stands in the action already; the view knows none of its fields.
    board_.pressed.connect(view_, &HtmlView::run);
    // Views that the board announces are heard in the same way as view_.
    board_.embedded.connect(*this, &PageWindow::listen);
    listen(view_);
}

void PageWindow::close() {
    page_.clear();
    forget_command();
    if (question_) question_->free();
    WindowModule::close();
}

// --- pages ---

bool PageWindow::is_taken(const std::string& html) {
    return auction() && auction()->takes_page(*this, html);
}

void PageWindow::begin_page(const std::string& html, bool on_board) {
    if (question_) question_->free();
    awaits_answer_ = false;
    view_.clear();
    view_.set_visible(!on_board);
    board_.set_visible(on_board);
    // Must be set before offer_auction(), which asks about this page.
    page_ = html;
    offer_auction();
}

void PageWindow::show_money(const std::vector<std::int32_t>& items) {
    money_.free_children();
    for (const std::int32_t item : items) {
        const auto box = card_box({0.12f, 0.1f, 0.07f, 0.95f}, GOLD.with_alpha(0.3f), 1, 6);
        auto& row = money_.make<Panel>(box).make<Row>(6);
        row.make<Picture>(service<GameData>().item_icon(item), Vec2(28));
        auto& amount = row.make<Label>(group_digits(owned(item)), 18, TEXT);
        // The label is the receiver because the lambda refers to it, and free_children() removes
        // it when the row is filled anew.
        service<Bag>().changed.connect(
            amount, [this, item, &amount] { amount.set_text(group_digits(owned(item))); });
    }
}

std::int64_t PageWindow::owned(std::int32_t item) const {
    std::int64_t count = 0;
    // The same item may lie in several records, so their counts are added up.
    for (const auto& [obj, record] : inventory(*this))
        if (record.id == item) count += record.count;
    return count;
}

// --- what the player does ---

void PageWindow::listen(HtmlView& view) {
    view.requested.connect(*this,
                           [this, &view](const PageRequest& request) { send(view, request); });
    view.asked.connect(*this, [this, &view](const std::string& question, const std::string& act) {
        ask(view, question, act);
    });
    view.form_sent.connect(*this, [this] { form_sent(); });
}

void PageWindow::send(HtmlView& from, const PageRequest& request) {
    using Kind = PageRequest::Kind;
    // An address is no request to the server, so no page will answer it.
    awaits_answer_ = request.kind != Kind::url;
    if (request.kind == Kind::bypass) send_command(from, request.value);
    if (request.kind == Kind::url) view_.open_url(request.value);
    if (request.kind != Kind::link) return;
    service<Net>().send(LinkRequest{request.value});
    // The next page will come from the link, so the earlier command must no longer count for the
    // auction.
    forget_command();
}

bool PageWindow::send_command(HtmlView&, const std::string& command) {
    // Nothing is sent in this case, and command_ keeps the one before.
    if (auction() && auction()->takes_command(command)) return false;
    service<Net>().send(BypassRequest{command});
    command_ = command;
    offer_auction();
    return true;
}

void PageWindow::ask(HtmlView& from, const std::string& question, const std::string& action) {
    // The question mark is taken off and added again, so that a text with or without one ends in
    // exactly one.
    std::string text = text::trim(question);
    if (text.ends_with('?')) text.pop_back();
    // The view may be gone by the time the player answers, so it is held by a Ref and checked.
    question_ = confirm(*this, as_is(text + "?"), [from = Ref(from), action] {
        if (from) from->run(action);
    });
}

// --- the auction ---

AuctionFace* PageWindow::auction() const { return module<AuctionFace>(*this); }

void PageWindow::forget_command() {
    command_.clear();
    offer_auction();
}

void PageWindow::offer_auction() {
    to_auction_.set_visible(auction() && auction()->is_left_to(page_, command_));
}

void PageWindow::return_to_auction() {
    // Copies, because close() empties both members before the auction gets them.
    const std::string page = page_, command = command_;
    close();
    if (auction()) auction()->return_from(*this, page, command);
}

}  // namespace kv
