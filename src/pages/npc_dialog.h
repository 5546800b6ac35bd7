#pragma once

#include "kit/window_module.h"

namespace kv {

class HtmlView;
class MobileBoard;
class PushButton;
class Row;
struct NpcPage;
struct PageRequest;
struct TeleportNotice;
struct WebsiteNotice;

// What people say when the player talks to them, and whatever else the server shows as such a page.
class NpcDialog : public WindowModule {
public:
    NpcDialog();
    void ready() override;

private:
    void take_page(const NpcPage& page);
    void take_teleport(const TeleportNotice& notice);
    void take_website(const WebsiteNotice& notice);

    std::string show(const std::string& html);  // gives the page's title
    std::string name_of(std::int32_t obj) const;
    void show_money();
    void place();
    void place(float most_height);
    void send(const PageRequest& request);
    void ask(const std::string& question, const std::string& action);

    HtmlView& view_;
    MobileBoard& board_;  // shown in its place for pages that it suits better
    PushButton& back_;
    Row& money_;
    bool talks_ = false;        // on the board stands plain talk
    std::int32_t speaker_ = 0;  // whose page it is; 0: nobody's
};

}  // namespace kv
