/*
 * Gives the host its own block manager and makes the host reachable through Instance.
 */
#include "match3/scene/pieces/BoardHost.h"

#include "match3/scene/pieces/blocks/BlockManager.h"

namespace ORVO::Match3 {

Ref<BoardHost> BoardHost::Instance;

BoardHost::BoardHost() : BlockManager(std::make_unique<Match3::BlockManager>(*this)) { Instance = this; }
// Defined here because the unique_ptr needs the complete BlockManager type to delete it.
BoardHost::~BoardHost() = default;

}
