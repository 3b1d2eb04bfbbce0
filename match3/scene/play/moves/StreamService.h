#pragma once

namespace ORVO::Match3 {

// The water of a level carries everything on it one tile on, at the end of each turn.
namespace StreamService {

void MoveStreams();

}

}
