/*
 * Connects each sequence type's `Draw` to a generator: the engine's for scripts, the game's own
 * for the game.
 */
#include "script/containers/seq.h"

#include "engine/math/random.h"
#include "script/containers/random.h"

namespace rail {

std::int32_t as3r::SeqRules::Draw(std::int32_t count) { return engine::Random::Range(0, count); }

std::int32_t vj::SeqRules::Draw(std::int32_t count) { return Random::Range(0, count); }

}  // namespace rail
