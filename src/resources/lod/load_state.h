#pragma once

#include <cstdint>

namespace rail::LODGroupIJob {

// The state of a LOD level or streamed mesh. Suspended means loaded but hidden.
enum class LoadState : std::int32_t { None, UnLoading, Suspended, UnLoaded, Loading, Loaded, Failed };

}  // namespace rail::LODGroupIJob
