#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace rail {

// Names the lines of a settings file that `GameSetting::LoadSettingString` would refuse, ignore or misread.
std::vector<std::string> FindSettingFaults(std::string_view text);

}  // namespace rail
