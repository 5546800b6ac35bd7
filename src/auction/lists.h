#pragma once

#include "auction/view.h"

namespace kv {

// A list of the auction, a row each.
class AuctionRows : public AuctionView {
public:
    explicit AuctionRows(AuctionWindow& window);

protected:
    virtual void add_lot(const AuctionLot&) {}
    virtual void add_package(const AuctionPackage&) {}
    virtual void add_order(const AuctionOrder&) {}
    // With the server's last list, if that `fits`; whether there is anything.
    bool fill_from_list(bool fits);

    Row& add_row(std::function<void()> when_pressed);
    void add_icon(Row& row, const AuctionItem& item, float size = 58);
    void add_icons(Row& row, const AuctionPackage& package);
    Column& add_text(Row& row, Phrase title, Phrase note);
    // Grey while an order of this name is under way.
    void add_button(Row& row, Phrase text, const char* order, std::function<void()> when_pressed);
    std::string time_left_of(std::int64_t expires) const;

    List& list_;
};

class PackageList : public AuctionRows {
public:
    using AuctionRows::AuctionRows;
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    void add_package(const AuctionPackage& package) override;
};

// What others look for.
class OrderList : public AuctionRows {
public:
    using AuctionRows::AuctionRows;
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    void add_order(const AuctionOrder& order) override;
};

class OwnList : public AuctionRows {
public:
    using AuctionRows::AuctionRows;
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    void add_lot(const AuctionLot& lot) override;
    void add_package(const AuctionPackage& package) override;
    void add_order(const AuctionOrder& order) override;
};

class FavouriteList : public AuctionRows {
public:
    using AuctionRows::AuctionRows;
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;
};

// How orders work, for whoever would like to make one.
class OrderIntroduction : public AuctionView {
public:
    explicit OrderIntroduction(AuctionWindow& window);
    bool is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const override;
    void refresh() override;

private:
    Paragraph& text_;
};

// How much the player has that fits the order.
std::int64_t count_fitting(const Node& from, const AuctionOrder& order);

}  // namespace kv
