#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"

namespace rail::online {

// The texts shown before the language packs are available, by their position in the file "OriginPackTxt".
enum class StartText : std::int32_t {
    DownloadOnLocalNetwork = 0,  // "%d" stands for the size in these two
    DownloadOnMobileData = 1,
    DownloadFailed = 4,
    NetworkFailed = 5,
    Confirm = 6,
    Cancel = 7,
    Downloading = 8,
    Finishing = 9,
    ProcessingFailed = 10,
    CheckingFiles = 13,
    FileDamaged = 14,
    UpdateApp = 15,
    CheckingVersion = 17,
    Comparing = 18,
    Enter = 22,
    NoNetwork = 23,
    Verifying = 24,
    VerificationFailed = 25,
    Starting = 26,
};

// Each line of the form "anything#text" gives the next text.
std::vector<String> ParseStartTexts(std::string_view file);

// The start-up texts and dialog, for code that has no controller. Without a dialog, tips are dropped.
class HotfixTipsHelper {
public:
    using Action = std::function<void()>;
    static inline bool EnableTip = true;

    static String GetTipText(StartText text);
    static void Tips(const String& context, const String& conform, const String& cancel, Action configCB,
                     Action cancelCB, bool isActiveCancelBG);
    static void OnlyConformTips(const String& context, const String& conform, Action configCB);
    static void TipNetworkNotReachable();
};

// The text of the next retry prompt.
struct HotfixModel {
    static HotfixModel& Model();
    static void ClearModel() { Model() = {}; }
    std::string DownloadFailTip() const { return DownloadFailTipDefault + DownloadFailTipSuffix; }

    std::string DownloadFailTipDefault;
    std::string DownloadFailTipSuffix;
};

}  // namespace rail::online
