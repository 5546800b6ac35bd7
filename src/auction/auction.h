#pragma once

#include <set>

#include "auction/records.h"
#include "auction/requests.h"
#include "engine/ui/phrase.h"

namespace kv {

// What the player looks for, as the server reads it.
struct AuctionQuery {
    std::string type = "all";  // of the list, as in `AuctionList`
    std::int64_t page = 0;
    std::string category = "all";  // "weapon", "armor", "jewelry", "materials", "other", "stack"
    std::string grade = "any";     // or "D" to "S"
    std::int64_t least_enchant = -1, most_enchant = -1;  // -1: any
    std::int32_t currency = 0;                           // 0: any
    std::int64_t least_price = 0, most_price = 0;        // 0: any
    std::string sort = "price_asc";                      // or "price_desc", "new"
    std::string text;                                    // in the item's name
    friend bool operator==(const AuctionQuery&, const AuctionQuery&) = default;
};

// The auction without its window: what the server has told of it, and what the player does there.
// Both travel as text, in commands and in lines of the chat.
class Auction : public Node {
public:
    void take_line(const std::string& line);  // "AUC:..."
    void ready() override;

    AuctionConfig config;
    Signal<> configured;

    AuctionList list;  // the last page that came
    Signal<> listed;
    Signal<> list_refused;  // nobody waits for it any more
    struct OwnCounts {
        std::int64_t lots = 0, packages = 0, orders = 0;
    };
    std::optional<OwnCounts> own;  // known while all of them have come on one page

    std::vector<AuctionFavourite> favourites;
    Signal<> favourites_changed;
    bool is_favourite(std::int32_t item) const;

    std::set<std::int32_t> sellable, sellable_in_batches;  // objects of the bag
    Signal<> sellable_changed;

    std::optional<AuctionHistory> history;
    Signal<> history_changed;
    Signal<const Phrase&> history_failed;  // why

    // What an item costs at the moment, for whoever wants to sell or order it.
    Signal<const AuctionList&> lots_probed, orders_probed;

    struct Result {
        std::string order;  // its name, also of questions: "buy", "list"
        bool good;
        Phrase text;
        bool changes_own() const;  // what the player has there
    };
    Signal<const Result&> settled;
    Signal<const AuctionLot&> favourite_came;

    // --- questions ---

    AuctionRequests& requests = make<AuctionRequests>();
    void open();
    void ask_list(const AuctionQuery& query);
    void ask_sellable();
    void ask_favourites();
    void ask_history(std::int32_t item, int enchant);
    void probe_lots(std::int32_t item, int least_enchant);
    void probe_orders(std::int32_t item);
    void end_probes();

    // --- orders; false: impossible, or the last one of its kind is still under way ---

    bool buy(const AuctionLot& lot, std::int64_t count);
    bool take_back(const AuctionLot& lot);
    bool sell(std::int32_t obj, std::int32_t currency, std::int64_t price);
    bool sell_in_batches(std::int32_t obj, std::int64_t count, std::int32_t currency,
                         std::int64_t unit_price);
    bool buy(const AuctionPackage& package);
    bool take_back(const AuctionPackage& package);
    using Picks = OrderedMap<std::int32_t, std::int64_t>;  // how many of an object
    bool sell_package(const Picks& picks, std::int64_t price);
    bool make_order(std::int32_t item, int least_enchant, std::int64_t count,
                    std::int64_t unit_price);
    bool fill(const AuctionOrder& order, std::int32_t obj, std::int64_t count);
    bool cancel(const AuctionOrder& order);
    bool add_favourite(const AuctionFavourite& favourite);
    bool remove_favourite(std::int32_t item);

private:
    void begin_list(const std::vector<std::string>& fields);
    void commit(const std::string& name);
    void commit_list();
    void show(AuctionList now);
    void remember_list(const std::string& asker, const std::string& command);
    void commit_favourites();
    void take_result(std::vector<std::string> fields);
    void forget_list();

    // Lines come one by one, and count from the last one on.
    struct Staged {
        AuctionList list{.type = ""};
        std::optional<std::vector<AuctionFavourite>> favourites;
        std::set<std::int32_t> sellable, sellable_in_batches;
        std::optional<AuctionHistory> history;
    } staged_;
    std::string last_line_;  // of the server, since the last question

    // Lists that were asked for lately, the oldest first. The server answers in order, but perhaps
    // late, twice or never.
    struct AskedList {
        std::string asker, command, type;
        std::int32_t item;  // whose price was asked for; 0: it is for the player to see
        std::int64_t sent_ms;
        bool answered = false;
        bool fits(const AuctionList& list) const;  // others may stand beside that item
    };
    std::vector<AskedList> asked_;
    std::string wanted_type_;  // of the list that the player sees
    AuctionHistory no_sales_;  // of the item that was asked for
};

}  // namespace kv
