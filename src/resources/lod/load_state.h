#pragma once

#include <cstdint>

namespace rail::LODGroupIJob {

// How far a level of detail or a streamed mesh has come. Suspended is loaded, but hidden.
enum class LoadState : std::int32_t { None, UnLoading, Suspended, UnLoaded, Loading, Loaded, Failed };

}  // namespace rail::LODGroupIJob
