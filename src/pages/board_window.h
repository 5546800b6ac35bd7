#pragma once

#include <array>
#include <optional>

#include "pages/board_menus.h"
#include "pages/page_window.h"

namespace kv {

struct ShowBoard;

// What the server offers at any place: a board with pages that the player asks for by the menu.
class BoardWindow : public PageWindow {
public:
    static constexpr std::string_view MODULE = "52_board";

    BoardWindow();
    void ready() override;
    void toggle() override;
    void close() override;
    void show_auction_page(const std::string& html) override { turn_to(html); }

private:
    void take_board(const ShowBoard& board);
    void take_part(const std::string& kind, const std::string& content);
    void show_parts();
    void fill_letter();

    void turn_to(const std::string& html);  // a new page of the history
    void show(const std::string& html, bool again = false);
    void show_header(bool classic);
    void show_sections();
    void go_back();

    bool send_command(HtmlView& from, const std::string& command) override;
    void write(const PageFields& fields, const std::string& command);

    PushButton& menu_;
    Row& tabs_;
    PushButton& home_;

    std::vector<std::string> history_;  // the last is on the screen, or was
    std::optional<std::string> page_;   // as far as it has come; none: it was left meanwhile
    bool whole_ = true;                 // nothing more of it is likely to follow
    bool changed_ = false;              // since it was shown
    bool begun_ = false;                // it stands in the history already
    Timer next_part_;                   // runs while one may follow
    Coalesced show_soon_{*this, &BoardWindow::show_parts};
    std::vector<std::string> letter_;  // for the form that the page has

    std::array<std::string, 8> commands_;  // of the board's own tabs; the first leads home
    BoardMenus menus_;
    std::string tab_;  // title of the one that is on
};

}  // namespace kv
