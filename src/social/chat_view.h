#pragma once

#include <deque>
#include <list>

#include "engine/ui/rich_text.h"
#include "engine/ui/scroll_area.h"

namespace kv {

struct ChatLine;

// The lines of a tab. It stays at the newest one, unless the player has scrolled to older ones.
class ChatView : public ScrollArea {
public:
    ChatView();

    Signal<std::int64_t> name_pressed;  // of the line with this id

    void set_scrolls(bool on);
    void set_room(Vec2 room);  // takes as many whole lines as there is room for
    void clear();              // what comes next is seen from its end
    void add(const ChatLine& line, std::size_t most);  // the oldest ones go
    // Other words for a line among the newest ones. False: too many would have to be laid anew.
    bool renew(const std::list<ChatLine>& lines, std::int64_t id);

    void draw(Canvas& canvas) override;

private:
    float line_height() const;

    RichText& text_;
    std::deque<std::int64_t> held_;  // ids; each is a paragraph
    std::int64_t moved_ms_ = 0;      // when a new line has pushed the others up
    bool scrolls_ = false;
};

}  // namespace kv
