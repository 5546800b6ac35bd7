#pragma once

#include "auction/sheet.h"

namespace kv {

// Several things that are sold together.
class PackageSheet : public AuctionSheet {
public:
    PackageSheet(AuctionWindow& window, const AuctionPackage& package);
    void refresh() override;

private:
    void buy();

    const AuctionPackage package_;
};

}  // namespace kv
