#pragma once

namespace ORVO {

struct CatalogItem;

}

namespace ORVO::Match3 {

class Match3Game;

// Some more moves for coins, when the last one has been made. The more often that happens in one try, the
// more there is in the bundle, and the more it costs.
namespace ExtraMoves {

const CatalogItem* GetBundle(); // none when nothing is sold
int CountIn(const CatalogItem& bundle, const char* itemId);
bool Buy(Match3Game& game); // then the level goes on

}

}
