#pragma once

#include "pages/page_window.h"

namespace kv {

struct NpcPage;
struct TeleportNotice;
struct WebsiteNotice;

// What people say when the player talks to them, and whatever else the server shows as such a page.
class NpcDialog : public PageWindow {
public:
    static constexpr std::string_view MODULE = NPC_DIALOG;

    NpcDialog();
    void ready() override;
    void show_auction_page(const std::string& html) override { show(html, ""); }

private:
    void take_page(const NpcPage& page);
    void take_teleport(const TeleportNotice& notice);
    void take_website(const WebsiteNotice& notice);
    void form_sent() override;

    void show(const std::string& html, const std::string& speaker);
    std::string name_of(std::int32_t obj) const;
    void place();
    void place(float most_height);

    bool talks_ = false;        // no page for phones
    std::int32_t speaker_ = 0;  // whose page it is; 0: nobody's
};

}  // namespace kv
