#include "framework/settings/sasset.h"

#include <algorithm>

#include "base/object/ref.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/player_prefs.h"
#include "framework/io/utils_io.h"
#include "framework/io/utils_md5.h"

namespace rail {

using engine::Log;

namespace {

// The shifts from a format's clear bit to its import and export bits.
constexpr std::int32_t toImport = 9;
constexpr std::int32_t toExport = 18;

constexpr std::int32_t ClearBitOf(FileForm form) {
    return SAssetOperateOptions::ForceClearJson << static_cast<std::int32_t>(form);
}

bool HasKey(FileForm form) { return form != FileForm::Json && form != FileForm::Binary; }

}  // namespace

// An import reads at most one format per group; export and clear may handle several.
struct SAsset::Group {
    std::int32_t clearBits;
    std::initializer_list<FileForm> forms;
};
const SAsset::Group SAsset::groups[3] = {
    {O::ForceClearJsonAll, {FileForm::Json, FileForm::JsonAes, FileForm::JsonDes}},
    {O::ForceClearTokenAll, {FileForm::TokenHs256, FileForm::TokenHs384, FileForm::TokenHs512}},
    {O::ForceClearBinaryAll, {FileForm::Binary}},
};

void SAsset::Import(std::int32_t iOptions, const std::string& iDataDir, bool iAsync) {
    Operate(iOptions, toImport, "Import", iDataDir, iAsync);
}

void SAsset::Export(std::int32_t iOptions, const std::string& iDataDir, bool iAsync) {
    Operate(iOptions, toExport, "Export", iDataDir, iAsync);
}

void SAsset::Clear(std::int32_t iOptions, const std::string& iDataDir) {
    if ((iOptions & O::Clear) != 0) {
        Values().Clear();
    } else {
        Operate(iOptions, 0, "Clear", iDataDir, false);
    }
}

void SAsset::Operate(std::int32_t options, std::int32_t shift, std::string_view operation, const std::string& dir,
                     bool isAsync) {
    bool isKnown = false;
    for (const Group& group : groups) {
        if ((options & group.clearBits << shift) == 0) continue;
        isKnown = true;
        OperateGroup(group, options, dir, isAsync);
    }
    if (!isKnown) Log::Error(Format("{0}():Unknown Operation Options:{1}", operation, options));
}

void SAsset::OperateGroup(const Group& group, std::int32_t options, const std::string& dir, bool isAsync) {
    DataFilePath = nullptr;
    const auto isNamed = [&](FileForm form, std::int32_t shift) { return (options & ClearBitOf(form) << shift) != 0; };
    const auto each = [&](std::int32_t shift, const auto& operate) {
        for (const FileForm form : group.forms) {
            if (!isNamed(form, shift)) continue;
            if (const String path = GetDataFilePath(form, dir); !path.IsNull()) operate(form, path.Str());
        }
    };
    const auto read = std::ranges::find_if(group.forms, [&](FileForm form) { return isNamed(form, toImport); });
    if (read != group.forms.end()) {
        if (const String path = GetDataFilePath(*read, dir); !path.IsNull()) ImportFrom(*read, path.Str(), isAsync);
        return;
    }
    each(toExport, [&](FileForm form, const std::string& path) { ExportTo(form, path, isAsync); });
    each(0, [&](FileForm form, const std::string& path) { ClearFile(form, path); });
}

String SAsset::GetDataFilePath(FileForm iForm, const std::string& iDataDir) const {
    std::string folder = iDataDir.empty() ? DataDir().Str() : iDataDir;
    if (folder.empty() || !UtilsIo::CheckAndCreateDirByFullDir(folder)) {
        Log::Error(Format("GetDataFilePath():UtilsIo.CheckAndCreateDirByFullDir() Failed!(Dir:{0})", folder));
        return nullptr;
    }
    if (!folder.ends_with('/')) folder += '/';
    return Format("{0}{1}{2}", folder, GetClass().ShortName(), iForm == FileForm::Json ? ".json" : ".data");
}

FileIO SAsset::FileOf(FileForm form, const std::string& path, bool isAsync) {
    if (_writing) _writing->Get();
    _writing.reset();
    return {form, Values(), path, HasKey(form) ? CheckCode().View() : std::string_view(), isAsync};
}

void SAsset::ImportFrom(FileForm form, const std::string& path, bool isAsync) {
    FileIO file = FileOf(form, path, isAsync);
    file.Import([&](bool) {
        if (file.Read() == nullptr) return;
        DataFilePath = path;
        if (Values().ApplyData(*file.Read())) Refresh();
        if (form != FileForm::Binary || GameSetting::Instance().logSwitch_hotfix) Log::Info("导入成功:" + path);
    });
}

void SAsset::ExportTo(FileForm form, const std::string& path, bool isAsync) {
    _writing = FileOf(form, path, isAsync).Export([link = Ref<SAsset>(this), path](bool succeeded) {
        if (!succeeded) return;
        if (link) link->DataFilePath = path;
        Log::Info("导出成功:" + path);
    });
}

void SAsset::ClearFile(FileForm form, const std::string& path) {
    if (!FileOf(form, path, false).Clear(true)) return;
    Refresh();
    DataFilePath = path;
    if (LogsClearing()) Log::Info("强制清空成功:" + path);
}

std::string SAsset::Path() const { return header.Dir() + "/" + std::string(GetClass().ShortName()) + ".asset"; }

String SAsset::DataDir() const {
    const std::string dir = header.Dir();
    if (UtilsIo::CheckAndCreateDirByFullDir(dir)) return dir;
    Log::Error(Format("DataDir:UtilsIo.CheckAndCreateDirByFullDir() Failed!(Dir:{0})", dir));
    return nullptr;
}

const String& SAsset::CheckCode() {
    if (!checkCode.IsNullOrEmpty()) return checkCode;
    engine::PlayerPrefs& prefs = engine::PlayerPrefs::Get();
    const std::string key = "SAsset.checkCode." + std::string(GetClass().ShortName());
    checkCode = prefs.GetString(key);
    if (checkCode.IsNullOrEmpty()) {
        checkCode = GenCheckCode();
        prefs.SetString(key, checkCode);
        prefs.Save();
    }
    return checkCode;
}

String SAsset::GenCheckCode() {
    Refresh();
    return UtilsMd5::Encode(header, false);
}

}  // namespace rail
