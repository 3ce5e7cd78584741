#include "resources/loading/split_package_controller.h"

#include <array>
#include <optional>

#include "base/bytes/deflate.h"
#include "base/bytes/sized_text.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "base/text/utf16.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"

namespace rail {

using engine::Files;
using engine::Log;

namespace {

struct SplitPackageState {
    SplitPackageController::Phase phase;
    std::optional<bool> isSplit;
    std::optional<SplitPackageData> guideAssets;
};

SplitPackageState& SplitState() { return OneInstance<SplitPackageState>::Get(); }

std::string FlagFilePath() { return GameSetting::Instance().GetPatchPath().Str() + "/Config.bin"; }

std::uint32_t TwoLaneHash(std::string_view text) {
    std::array<std::uint32_t, 2> lanes{5381, 5381};
    const std::u16string units = utf16::FromUtf8(text);
    for (std::size_t i = 0; i < units.size() && units[i] != 0; ++i) lanes[i % 2] = (lanes[i % 2] * 33) ^ units[i];
    return lanes[0] + lanes[1] * 1566083941u;
}

std::vector<std::string> ReadGuideStrings(ByteReader& reader) {
    std::vector<std::string> texts;
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) texts.emplace_back(ReadSizedText(reader));
    return texts;
}

bool IsGuideSectionWhole(ByteReader& reader, const std::vector<std::string>& texts, std::string_view section) {
    if (reader.Read<std::int32_t>() == SplitPackageController::CalculateChecksum(texts)) return true;
    Log::Error(Format("校验拆包'{0}'bin文件损坏", section));
    return false;
}

// Three sections, each a count, that many strings, and their checksum.
bool ReadGuideSections(std::string_view bytes, SplitPackageData& data) {
    ByteReader reader(std::as_bytes(std::span(bytes)));
    std::vector<std::string> texts = ReadGuideStrings(reader);
    if (!IsGuideSectionWhole(reader, texts, "特殊文件(夹)")) return false;
    data.specialPathList = std::exchange(texts, ReadGuideStrings(reader));
    if (!IsGuideSectionWhole(reader, texts, "移除特殊文件(夹)")) return false;
    data.removeSpecialPathList = std::exchange(texts, ReadGuideStrings(reader));

    OrderedSet<std::string> masked;
    std::vector<std::string> distinct;
    for (const std::string& text : texts) {
        if (masked.Add(text)) distinct.push_back(text);
    }
    if (!IsGuideSectionWhole(reader, distinct, "标记文件")) return false;
    data.maskedFileList = std::move(masked);
    return true;
}

std::int32_t ChecksumOfKeys(const OrderedMap<std::string, bool>& flags) {
    std::vector<std::string> keys;
    for (const auto& flag : flags) keys.push_back(flag.Key());
    return SplitPackageController::CalculateChecksum(keys);
}

}  // namespace

SplitPackageController::Phase& SplitPackageController::CurrentPhase() { return SplitState().phase; }

bool SplitPackageController::IsSplitPackage() {
    return SplitState().isSplit.value_or(GameSetting::Instance().IsSplitPackage());
}

void SplitPackageController::SetIsSplitPackage(bool isSplit) { SplitState().isSplit = isSplit; }

bool SplitPackageController::ReadGuideAssetBinary(bool isRefreshData) {
    HOT_PATCH_STATIC(SplitPackageController, ReadGuideAssetBinary, isRefreshData);
    if (!IsSplitPackage()) return true;
    HotfixSetting& files = HotfixSetting::Instance();
    const HotfixSetting::FilePath found = files.FindFile(FileType::Config, GUIDEASSET);
    SplitPackageData& data = SplitState().guideAssets.emplace();
    try {
        const std::optional<std::string> bytes = Files::Find(found.path);
        if (!bytes) {
            Log::Info("拆包文件不存在: " + found.path);
            return false;
        }
        // With a key, the copy couldn't be used: no signed list names it, or only as a newer version's file.
        if (found.isOnlyRead && !HotfixSetting::HasSignKey()) {
            Files::Write(Format("{0}Config/{1}", files.localPatchPath_l, GUIDEASSET), *bytes);
        }
        constexpr std::size_t largestList = 64 << 20;
        return ReadGuideSections(Inflate(*bytes, DeflateForm::Gzip, largestList), data);
    } catch (const Exception& error) {
        data.Clear();
        Log::Error(Format("读取拆包bin文件报错: {0}\n报错码: {1}", found.path, error.Message()));
        return false;
    }
}

SplitPackageData* SplitPackageController::GuideAssetData() {
    std::optional<SplitPackageData>& data = SplitState().guideAssets;
    if (!data) ReadGuideAssetBinary();
    return data ? &*data : nullptr;
}

std::string SplitPackageController::guideAssetPath() {
    return HotfixSetting::Instance().GetFilePath(FileType::Config, GUIDEASSET);
}

bool SplitPackageController::HasGuideFiles() {
    return IsSplitPackage() && (CurrentPhase().IsGuideAsset || !GuideAssetData()->maskedFileList.IsEmpty());
}

bool SplitPackageController::IsGuideFile(std::string_view path) {
    if (!IsSplitPackage()) return false;
    if (CurrentPhase().IsGuideAsset) return true;
    constexpr std::string_view projectFolder = "Assets/GameRes/Res/";
    std::string key = RemoveExtension(WithSlashes(std::string(path)));
    for (std::size_t at = 0; (at = key.find(projectFolder, at)) != key.npos;) key.erase(at, projectFolder.size());
    return GuideAssetData()->maskedFileList.Contains(ToLowerAscii(key));
}

std::string SplitPackageController::RemoveExtension(std::string_view path) {
    return std::string(WithoutExtension(path));
}

OrderedMap<std::string, bool> SplitPackageController::ReadHotfixConfigBinary() {
    HOT_PATCH_STATIC(SplitPackageController, ReadHotfixConfigBinary);
    if (!IsSplitPackage()) return {};
    const std::string path = FlagFilePath();
    try {
        const std::optional<std::string> bytes = Files::Find(path);
        if (!bytes) {
            if (GameSetting::Instance().logSwitch_hotfix) Log::Info("热更配置文件不存在: " + path);
            return {};
        }
        ByteReader reader(std::as_bytes(std::span(*bytes)));
        OrderedMap<std::string, bool> flags;
        for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
            const std::string name(ReadSizedText(reader));
            flags.Add(name, reader.Read<std::uint8_t>() != 0);
        }
        if (reader.Read<std::int32_t>() == ChecksumOfKeys(flags)) return flags;
        Log::Error("校验热更配置文件bin文件损坏");
    } catch (const Exception& error) {
        Log::Error(Format("读取热更配置文件报错: {0}\n报错码: {1}", path, error.Message()));
    }
    return {};
}

bool SplitPackageController::WriteHotfixConfigBinary(std::string_view key, bool value) {
    HOT_PATCH_STATIC(SplitPackageController, WriteHotfixConfigBinary, key, value);
    OrderedMap<std::string, bool> flags = ReadHotfixConfigBinary();
    if (const bool* stored = flags.Find(key); stored != nullptr && *stored == value) return true;
    flags[key] = value;
    ByteWriter writer;
    writer.Write(static_cast<std::int32_t>(flags.Size()));
    for (const auto& flag : flags) {
        WriteSizedText(writer, flag.Key());
        writer.Write(flag.value);
    }
    writer.Write(ChecksumOfKeys(flags));
    try {
        Files::Write(FlagFilePath(), {reinterpret_cast<const char*>(writer.Bytes().data()), writer.Size()});
        return true;
    } catch (const Exception& error) {
        Log::Error(Format("热更配置文件bin文件报错: {0}\n报错码: {1}", FlagFilePath(), error.Message()));
        return false;
    }
}

std::int32_t SplitPackageController::CalculateChecksum(const std::vector<std::string>& texts) {
    std::uint32_t sum = 0;
    for (const std::string& text : texts) sum += TwoLaneHash(text);
    return static_cast<std::int32_t>(sum);
}

}  // namespace rail
