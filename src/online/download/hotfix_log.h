#pragma once

#include <cstdint>
#include <string>

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "script/library/object_utils.h"

namespace rail::online {

// Main thread only.
inline bool IsHotfixLogOn() { return GameSetting::Instance().logSwitch_hotfix; }

template <class... A>
void LogHotfix(std::string_view pattern, const A&... arguments) {
    if (IsHotfixLogOn()) engine::Log::Info(Format(pattern, arguments...));
}

// "2.9KB"
inline std::string SizeText(std::int64_t size, std::int32_t decimals = 1) {
    return as3r::ObjectUtils::getSizeString(static_cast<double>(size), decimals).Str() + "B";
}

}  // namespace rail::online
