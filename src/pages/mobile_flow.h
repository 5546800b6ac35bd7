#pragma once

#include "engine/ui/containers.h"
#include "pages/flow_rows.h"
#include "pages/page_fields.h"

namespace kv {

class Button;

// A usual page as one column for fingers: its rows become tiles, buttons, headings and cards.
class MobileFlow : public Column {
public:
    // The title is what the player reads above the page already.
    MobileFlow(HtmlNode page, std::string title);
    void ready() override;

    Signal<const std::string& /*action*/, const std::string& /*msg*/> pressed;  // filled in
    PageFields fields;

private:
    void go_on();
    void add_icon_items(const FlowCell& row);
    void add_presses(const FlowCell& row);
    void add_heading(const std::string& text);
    void add_column_heads(const FlowCell& row);
    void add_card(const FlowRow& row);
    void add_values(Node& parent, const FlowRow& row);
    void add_field(Node& parent, const HtmlNode& node);
    void add_button(Node& parent, const FlowCell::Press& press, bool primary);
    void add_icon(Node& parent, const std::string& source, float size);
    void connect(Button& button, const FlowCell::Press& press);

    const HtmlNode page_;
    std::vector<FlowRow> rows_;
    std::size_t next_ = 0;  // of them to be shown
    const std::string title_;
    Grid* icons_ = nullptr;  // which the next row may join
    Grid* tiles_ = nullptr;
    bool first_heading_ = true;
};

// Whether the page has fields that only its usual form can show.
bool has_unknown_fields(const HtmlNode& page);

}  // namespace kv
