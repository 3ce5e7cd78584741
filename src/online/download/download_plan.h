#pragma once

#include "online/download/download_info.h"

namespace rail::online {

class VO_hotfixDesc;

// Drops the files that are already in place, and links the rest into chains: the versions of one archive oldest first,
// then the loose files that replace its contents. Returns the chains' heads, longest chain first, then smallest.
// Throws for a malformed version or a repeated URL.
DownloadTargets PlanDownloads(const DownloadTargets& targets, const VO_hotfixDesc* patchDesc);

}  // namespace rail::online
