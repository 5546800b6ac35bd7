/*
 * Shows a page of the server and turns presses into requests. show() chooses the form: a page for
 * phones with a usual one inside and no unknown fields becomes a MobileFlow; others are kept in
 * page_ and laid out as a PageSheet, which is made anew when the width or the look changes. A
 * press on the sheet goes through press(), which drops repeats, to run(), which emits a question
 * if there is one; request() fills in the fields and emits the result.
 */
#include "pages/html_view.h"

#include <cmath>
#include <map>

#include "core/address_mask.h"
#include "core/config.h"
#include "core/game_data.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/platform/process.h"
#include "engine/ui/ui.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/page_pictures.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "pages/html_parser.h"
#include "pages/html_tree.h"
#include "pages/mobile_flow.h"
#include "pages/page_sheet.h"

namespace kv {
namespace {

// With the question that comes before each.
void collect_actions(const HtmlNode& node, const std::string& part,
                     std::map<std::string, std::string>& found) {
    const std::string& action = node.attr("action");
    // Equal actions share one entry, so two buttons that do the same count as one. The first
    // question that isn't empty is kept.
    if (action.find(part) != action.npos && found[action].empty()) found[action] = node.attr("msg");
    for (const HtmlNode& child : node.children) collect_actions(child, part, found);
}

}  // namespace

HtmlView::HtmlView(const Form& form) : form_(form), content_(make<Column>()) {
    content_.set_translates(false);
    scrolled.connect(*this, [this] { scrolled_ms_ = tree().clock().ms(); });
    drag_started.connect(*this, [this] { dragged_ = true; });
    drag_ended.connect(*this, [this] { dragged_ = false; });
    content_.resized.connect(*this, &HtmlView::follow_width);  // also when the bar comes
}

void HtmlView::ready() { service<UiStyle>().look_changed.connect(*this, &HtmlView::build); }

// --- the page ---

void HtmlView::show(std::string_view html) {
    HtmlNode page = parse_html(html, service<GameData>());
    // A page for phones may hold one of the usual kind.
    const HtmlNode* mobile = find_element(page, "mpage");
    const HtmlNode* inner = mobile ? find_element(*mobile, "mhtml") : nullptr;
    if (!inner) return show(std::move(page));
    HtmlNode usual{.tag = std::string(HtmlNode::ROOT), .children = inner->children};
    if (has_unknown_fields(usual)) return show(std::move(usual));
    // On this path page_ stays empty, so build() and submit() do nothing and title() gives "".
    // Presses go straight to run(), without the tests for scrolling and repeats.
    clear();
    remove_farm_controls(usual);
    content_.make<MobileFlow>(std::move(usual), mobile->attr("title"))
        .pressed.connect(*this, &HtmlView::run);
}

void HtmlView::show(HtmlNode page) {
    clear();
    remove_farm_controls(page);
    // The title is a node inside the page, so it has to be read before the page is moved.
    if (const HtmlNode* title = find_element(page, "title")) title_ = text::trim(all_text(*title));
    page_ = std::move(page);
    build();
}

void HtmlView::clear() {
    content_.free_children();
    fields.clear();
    page_.reset();
    title_.clear();
    scroll_to({0, 0});
    // Set after scroll_to(), so that a scroll reported by it can't hold up presses on the new
    // page.
    scrolled_ms_ = NEVER;
    dragged_ = false;
}

LaidPage HtmlView::laid_out(float width) const {
    auto& pictures = service<PagePictures>();
    const PageForm form{.width = width, .design = form_.design, .fills = form_.fills};
    return lay_out(*page_, form, ui().fonts(),
                   [&](std::string_view name) { return pictures.size(name); });
}

float HtmlView::height_for(float width) const {
    // Without a kept page, the column measures what stands in it, such as a MobileFlow.
    return page_ ? laid_out(width).size.y : content_.needed_height(width);
}

void HtmlView::build() {
    if (!page_) return;
    constexpr float NO_ROOM = 100;  // the window has had no layout yet
    const float room = view().size.x;
    // Noted before the sheet is made: if that resizes the column, follow_width() finds no
    // difference and doesn't build again.
    laid_width_ = room;
    laid_in_ = size().x;
    // With a design width of 280 the page is first laid out for 560. laid_width_ keeps the real,
    // small width, so the first true layout counts as a change.
    LaidPage laid = laid_out(room < NO_ROOM ? 2 * form_.design : room);

    const PageFields before = std::exchange(fields, {});
    // Looked up before the new sheet is made, so that it can't be mistaken for it.
    auto* old = content_.child<PageSheet>();
    auto& sheet = content_.make<PageSheet>(std::move(laid), fields);
    sheet.set_sizing({.x = form_.fills ? Fill::centre : Fill::start});
    sheet.pressed.connect(*this, [this](const HtmlNode& node) {
        if (!scrolls())
            press(node.tag == "a" ? link_action(node) : node.attr("action"), node.attr("msg"));
    });
    sheet.submitted.connect(*this, &HtmlView::submit);
    // Carries what the player has filled in over to the new sheet.
    fields.copy(before);
    if (old) old->free_now();
}

// Beside a bar a page is smaller. If that has made the bar go, the page stays as it is, or the bar
// would come again.
void HtmlView::follow_width() {
    constexpr float SMALL = 4;
    const float wider = view().size.x - laid_width_;
    // A page laid out at 400 beside a bar of 12 may make that bar go: the view is then 412 wide
    // with the same size(), and nothing is built. When the window itself grows, size() differs and
    // the page is built anew.
    const bool bar_has_gone = wider > 0 && size().x == laid_in_;
    if (std::abs(wider) > SMALL && !bar_has_gone) build();
}

// --- actions ---

// A finger that stops the page, or lets it go, means nothing below it.
bool HtmlView::scrolls() const {
    const std::int64_t rest = tree().clock().ms() - scrolled_ms_;
    // Presses don't count for 250 ms after the last movement, or for 3 seconds while the finger is
    // still dragging.
    return rest < 250 || (dragged_ && rest < 3000);
}

bool HtmlView::repeats(const std::string& press) {
    constexpr std::int64_t MOMENT = 400;  // ms
    const std::int64_t now = tree().clock().ms();
    // A dropped press doesn't renew the time: of equal ones at 0, 300 and 500 ms the second is
    // dropped and the third runs. Another action goes through at once.
    if (press == pressed_ && now - pressed_ms_ < MOMENT) return true;
    pressed_ = press;
    pressed_ms_ = now;
    return false;
}

// Links are small and lie close together: what looks like a slip of the finger is one.
void HtmlView::press(const std::string& action, const std::string& msg) {
    // The "?" keeps an action that asks first apart from the same one without a question.
    if (!repeats(msg.empty() ? action : "?" + action)) run(action, msg);
}

void HtmlView::run(const std::string& action, const std::string& msg) {
    if (msg.empty()) return request(action);
    if (is_farm_action(action)) return;
    // The question is shown with the fields filled in, but the action goes out as written. When
    // the window calls run() with it, request() fills in what the fields hold by then.
    asked.emit(fields.fill(question_of(msg, service<GameData>())).text, action);
}

void HtmlView::request(const std::string& action) {
    const auto [filled, any] = fields.fill(text::trim(action));
    // Tested on the filled text, since a field may supply part of the action.
    if (is_farm_action(filled)) return;
    // Whoever hears the request may free this view, so it is checked before the next signal.
    const Ref<HtmlView> self = *this;
    requested.emit(request_of(filled));
    if (self && any) form_sent.emit();
}

// Enter does what the page has only one button for.
void HtmlView::submit(const std::string& field) {
    std::map<std::string, std::string> actions;
    if (page_) collect_actions(*page_, "$" + field, actions);
    // With no such action, or several, Enter does nothing. The map holds copies, so the strings
    // stay valid even if the page is replaced meanwhile.
    if (actions.size() == 1) press(actions.begin()->first, actions.begin()->second);
}

// --- the world outside ---

void HtmlView::open_url(const std::string& url) {
    const std::string address = safe_url(url);
    if (address.empty()) return log::print("[html] внешняя ссылка отклонена: схема не http(s)");
    constexpr auto TITLE = "Внешняя ссылка";
    // Here the player gets only a notice, placed in the module around the view, or at the root if
    // there is none.
    if (service<Platform>().is_ios() && !service<Config>().build.code_updates_allowed) {
        Node* module = module_of(*this);
        auto& notice = (module ? *module : tree().root()).make<ModalWindow>(TITLE);
        notice.box.make<Paragraph>(
            "Ссылки на сайты из окон игры в версии для iPhone и iPad не открываются.", 22, TEXT);
        return;
    }
    constexpr std::size_t SHOWN = 200;  // characters
    // The host has a line of its own, so it can be read even where the address below is cut.
    ask_yes_no(*this,
               {.text = Phrase("Открыть в браузере сайт\n%s ?\n\n%s", host_of(address),
                               text::cut(address, SHOWN)),
                .yes = "Открыть",
                .no = "Отмена",
                .title = TITLE},
               [this, address](bool yes) {
                   if (yes) service<Process>().open_link(address);
               });
}

}  // namespace kv
