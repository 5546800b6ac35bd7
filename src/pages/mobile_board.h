#pragma once

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "engine/ui/containers.h"
#include "pages/html_node.h"
#include "pages/page_fields.h"
#include "pages/service_icons.h"

namespace kv {

class Button;
class HtmlView;
class Picture;

// Shows a page that the server has written for phones: columns of tabs, tiles, lists, forms and
// cards. It sends nothing: that is up to its window, which hears of presses.
class MobileBoard : public Row {
public:
    MobileBoard();
    void ready() override;

    // What the player has, for rows that ask for it; what isn't known keeps nothing from him.
    struct Means {
        std::optional<std::int32_t> level = {};
        std::function<std::int64_t(std::int32_t /*item*/)> owned = {};
    } means;

    // Whether the page has something that only a board can show.
    static bool is_for(std::string_view html);
    void show(HtmlNode page, bool again = false);  // the same one: its lists stay searched
    const std::string& title() const { return page().attr("title"); }
    const std::string& back() const { return page().attr("back"); }  // what its "back" does
    std::vector<std::int32_t> money() const;  // items of which the player sees how many he has

    // With what was filled in, and the question that comes first.
    Signal<const std::string& /*action*/, const std::string& /*msg*/> pressed;
    Signal<HtmlView&> embedded;  // a usual page within the page

    // --- for the parts of a page ---

    PageFields fields;
    std::map<int, std::string> sought;  // in its lists, by their places, as the player has written
    void press(Button& button, const std::string& action, const std::string& msg = {});
    TexturePtr icon(std::string_view name);
    Picture& add_icon(Node& parent, std::string_view name, float size);
    void rebuild();  // at the end of the frame

private:
    const HtmlNode& page() const;
    void build();
    void add_tabs(const HtmlNode& tabs);
    void add_tiles(Node& parent, const HtmlNode& tiles);
    void add_tile(Node& parent, const HtmlNode& tile);

    std::optional<HtmlNode> root_;
    std::optional<ServiceIcons> icons_;
};

}  // namespace kv
