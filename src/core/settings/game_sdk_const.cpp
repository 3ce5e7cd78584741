/*
 * Works out a package's channel, region and advertising marks from the SDK settings and from small
 * files in the streaming assets folder. Nothing is cached here, so a call that needs a file reads
 * it again.
 */
#include "core/settings/game_sdk_const.h"

#include "base/text/first_non_empty.h"
#include "base/text/split.h"
#include "core/files/file_tool.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/platform/application.h"

namespace rail {

namespace {

constexpr std::string_view channelFileName = "/ChannelIDFlag.data";

String ReadPackagedText(std::string_view name) {
    const engine::Application* application = engine::Application::Find();
    // Without an application the result is null, as for a missing file, so callers with a default
    // can still fall back to it.
    if (application == nullptr) return nullptr;
    const std::optional<std::string> bytes = FileTool::Read(application->streamingAssetsPath + std::string(name));
    return bytes ? String(*bytes) : nullptr;
}

}  // namespace

String GameSdkConst::CurChannelIDLower() {
    const String& configured = SdkRuntimeSetting::Get().channelFlag;
    return configured.IsNullOrEmpty() ? FirstNonEmpty({ReadPackagedText(channelFileName), "official"}) : configured;
}

std::string GameSdkConst::ChannelIDFilePath() {
    return engine::Application::Get().streamingAssetsPath + std::string(channelFileName);
}

String GameSdkConst::GetRegion() { return SdkRuntimeSetting::Get().region; }

String GameSdkConst::GetAdMarkContent() { return ReadPackagedText("/Config/AdMk.data"); }

String GameSdkConst::GetAdMarkContentWithIndex(std::int32_t index) {
    const String content = GetAdMarkContent();
    const std::vector<std::string_view> fields = Split(content, ";");
    // A negative index becomes a huge unsigned number, so the single comparison below rejects it
    // too. For "a;b", index 0 gives "a", 1 gives "b", and both 2 and -1 give null.
    const auto at = static_cast<std::size_t>(index);
    return content.IsNullOrEmpty() || at >= fields.size() ? nullptr : String(fields[at]);
}

String GameSdkConst::GetAdMarkType() { return FirstNonEmpty({GetAdMarkContentWithIndex(0), "main"}); }
String GameSdkConst::GetAdMark() { return FirstNonEmpty({GetAdMarkContentWithIndex(1), "main"}); }

}  // namespace rail
