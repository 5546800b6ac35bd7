// Pages as windows show them, on the board and as they were written: whatever one holds, it stands
// on the screen, and all that can be pressed may be pressed. The bytes choose among what pages are
// made of.

#include <cstdlib>

#include "engine/base/text.h"
#include "engine/ui/button.h"
#include "pages/board_menus.h"
#include "pages/card_page.h"
#include "pages/html_parser.h"
#include "pages/html_view.h"
#include "pages/mobile_board.h"
#include "support/test_client.h"

namespace {

using namespace kv;

// A byte below 111, the number of entries, stands for the fragment at that index; 0 and then 55
// make a whole mpage tag. Many tags lack their closing bracket so that attributes can follow, and
// attributes end in the equals sign so that a value can. Values include numbers too large for
// their fields and a lone quote. Inserting or reordering entries changes what every stored input
// means, so new ones are best put at the end, though even there they take over bytes that were
// plain characters.
constexpr const char* PARTS[]{"<mpage",
                              "<mtabs>",
                              "<mtab",
                              "<mtiles",
                              "<mtile",
                              "<mlist",
                              "<msect>",
                              "<mrow",
                              "<mplans>",
                              "<mplan",
                              "<mform>",
                              "<medit",
                              "<mcombo",
                              "<mstep",
                              "<mbtn",
                              "<mnote>",
                              "<mresult",
                              "<mside>",
                              "<mcard",
                              "<mkv",
                              "<mhtml>",
                              "</mpage>",
                              "</mtabs>",
                              "</mtiles>",
                              "</mlist>",
                              "</mrow>",
                              "</mplan>",
                              "</mform>",
                              "</medit>",
                              "</mstep>",
                              "</mbtn>",
                              "</mcard>",
                              "</mhtml>",
                              "</mside>",
                              "</mtile>",
                              "<table>",
                              "<tr>",
                              "<td",
                              "</td>",
                              "</tr>",
                              "</table>",
                              "<button",
                              "<a",
                              "</a>",
                              "<edit",
                              "<multiedit",
                              "<combobox",
                              "<input",
                              "<img",
                              "<font",
                              "</font>",
                              "<br>",
                              "<center>",
                              "<title>",
                              "</title>",
                              ">",
                              " title=",
                              " action=",
                              " msg=",
                              " value=",
                              " var=",
                              " list=",
                              " cols=",
                              " key=k",
                              " fav=1",
                              " search=1",
                              " icon=",
                              " sub=",
                              " btn=",
                              " btn2=",
                              " tog=1",
                              " tog_on=",
                              " tog_off=",
                              " off=1",
                              " why=",
                              " cost=",
                              " minlvl=",
                              " min=",
                              " max=",
                              " step=",
                              " length=",
                              " type=number",
                              " width=",
                              " height=",
                              " bgcolor=",
                              " color=",
                              " src=icon.x",
                              " side=left",
                              " sidew=",
                              " money=",
                              " back=",
                              " big=1",
                              " wrap=1",
                              " primary=1",
                              " colspan=",
                              " fore=zrmeta_ostrel.119",
                              " fore=zrmeta_ostrel.135",
                              " fore=zrmeta_ostrel.flag",
                              "bypass $v",
                              "1;2;3",
                              "57:1000",
                              "-9223372036854775808",
                              "99999999999",
                              "24",
                              "1e39",
                              "\"",
                              "$v",
                              "v",
                              "on",
                              "Ж",
                              " "};

// Only gathers the buttons below a node, parents before children; the caller does the pressing.
// They are gathered beforehand because a press may change the tree while it is being walked, and
// kept as Ref so that each can be tested again before its turn.
void press_all(Node& node, std::vector<Ref<Button>>& found) {
    if (auto* button = dynamic_cast<Button*>(&node)) found.emplace_back(*button);
    for (const auto& child : node.children()) press_all(*child, found);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The client and both windows are made once and serve all inputs, which spares building them
    // each time. It also means that a window still holds the page of the previous input when the
    // next one starts.
    static TestClient client;
    static auto& board = client.open<MobileBoard>();
    static auto& view = client.open<HtmlView>();
    // The first byte sets the width and the others make the page, so both are needed.
    if (size < 2) return 0;
    std::string text;
    // Bytes from 111 on have no fragment and are appended as characters, which lets free text
    // appear between the tags.
    for (const std::uint8_t byte : ByteView(data + 1, size - 1))
        if (byte < std::size(PARTS))
            text += PARTS[byte];
        else
            text::append(text, byte);

    // Widths run from 100 to 1375 in steps of 5; a first byte of 100 gives 600. The other window
    // takes the same size.
    board.set_size({100.0f + 5.0f * data[0], 600});
    view.set_size(board.size());
    HtmlNode page = parse_html(text);
    // The menus are taken out of the page before it is tried as a card. The card is built while
    // the page is still whole, because showing the page further down moves it away.
    take_menus(page);
    if (auto card = card_page(page)) board.show(std::move(*card));
    // Draws the card before the page takes its place on the board; otherwise it would be replaced
    // without ever having been laid out.
    client.frame();
    board.show(std::move(page));
    // This window gets the text as written and not the parsed page, from which the menus were
    // removed.
    view.show(text);
    client.frame();
    std::vector<Ref<Button>> buttons;
    // Starting at the root takes in the buttons of both windows and whatever else the client has
    // open.
    press_all(client.tree.root(), buttons);
    // An earlier press may have removed or disabled a button that was found, so each is looked at
    // again right before it is pressed.
    for (const auto& button : buttons)
        if (button && !button->disabled()) button->press();
    // Frames after the presses, so that what they changed is updated and drawn within the same
    // input and a failure is blamed on the right one.
    client.frame();
    client.frame();
    return 0;
}
