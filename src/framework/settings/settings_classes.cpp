#include "framework/settings/settings_classes.h"

#include "framework/encryption/sencrypt_info.h"
#include "framework/encryption/utils_token.h"
#include "framework/settings/game_settings.h"

namespace rail {

namespace {

using O = GUIOperateOptions;

FieldMarks VersionPart(std::string_view caption) { return {.editor = Drawn<IntMinMaxAttribute>(caption, 0, 999)}; }

FieldMarks Time(std::string_view caption) {
    return {.editor = Drawn<DateTimeAttribute>(caption, UtilsTime::DateFormat::YyyyMmDdHhMmSs, "", "", O::DateTime),
            .cleared = 0};
}

FieldMarks Address(std::string_view caption) {
    FieldMarks marks = Shown(caption);
    marks.cleared = "";
    return marks;
}

void DescribeEncryption(ClassRegistry& classes) {
    classes.AddEnumeration<EncryptType>(
        "ZR.Core.IO.Protocol.Output.EncryptType",
        {{"None", EncryptType::None}, {"Aes", EncryptType::Aes}, {"Des", EncryptType::Des}});
    classes.AddEnumeration<TokenAlgorithms>(
        "ZR.Core.Encryption.Protocol.TokenAlgorithms",
        {{"Hs256", TokenAlgorithms::Hs256}, {"Hs384", TokenAlgorithms::Hs384}, {"Hs512", TokenAlgorithms::Hs512}});

    using E = SEncryptInfo;
    DescribeRecord<E>(classes, "ZR.Core.Encryption.Data.SEncryptInfo")
        .Field("secretKey", &E::secretKey, {.isOwn = true})
        .Field("created", &E::created, {.cleared = 0})
        .Field("eValue", &E::eValue);

    using P = UtilsToken::TokenPayload;
    DescribeRecord<P>(classes, "ZR.Core.Utils.UtilsToken.TokenPayload")
        .Field("secretKey", &P::secretKey)
        .Field("algorithms", &P::algorithms)
        .Field("createTime", &P::createTime, {.cleared = 0})
        .Field("tag", &P::tag);
}

// Adds methods like "ImportBinary", "ExportBinary" and "ClearBinary" for one format. Export returns the path, or null
// if it failed or is still running. Clear is always forced.
template <std::int32_t import, std::int32_t export_, std::int32_t clear>
void AddForm(ClassBuilder<SAsset>& asset, const std::string& form) {
    asset
        .Method("Import" + form,
                +[](SAsset& to, const std::string& dir, bool isAsync) { to.Import(import, dir, isAsync); }, {"", false})
        .Method("Export" + form,
                +[](SAsset& from, const std::string& dir, bool isAsync) {
                    from.Export(export_, dir, isAsync);
                    return from.DataFilePath;
                },
                {"", false})
        .Method("Clear" + form, +[](SAsset& cleared, const std::string& dir, bool) { cleared.Clear(clear, dir); },
                {"", true});
}

// Scripts may also pass a variant of the format, which doesn't change the path.
template <FileForm form>
String DataFilePath(SAsset& asset, const std::string& dir, std::int32_t) {
    return asset.GetDataFilePath(form, dir);
}

void DescribeHeader(ClassRegistry& classes) {
    using V = SAssetVersion;
    DescribeRecord<V> version(classes, "ZR.Core.Serializable.Data.SAssetVersion");
    version.Field("max", &V::max, VersionPart("Major"))
        .Field("mid", &V::mid, VersionPart("Middle"))
        .Field("min", &V::min, VersionPart("Minor"))
        .Field("tag", &V::tag);
    version.members.Property("Short", &V::Short)
        .Property("Full", &V::Full)
        .Property("VersionValue", &V::VersionValue)
        .Static("Create", &V::Create, {nullptr})
        .Static("Decode", &V::Decode, {nullptr})
        .Method(
            "CloneSelf", +[](V& self) { return self; })
        .Static(
            "Clone", +[](const V& cloned) { return cloned; });

    using H = SAssetHeader;
    DescribeRecord<H>(classes, "ZR.Core.Serializable.Data.SAssetHeader")
        .Field("mode", &H::mode)
        .Field("version", &H::version, {.editor = Drawn<SVersionAttribute>("Version", O::VersionReadonly)})
        .Field("createTime", &H::createTime, Time("Made"))
        .Field("updateTime", &H::updateTime, Time("Changed"));

    using A = SAsset;
    DescribeRecord<A, engine::Asset> rows(classes, "ZR.Core.Serializable.SAsset");
    rows.Field("header", &A::header)
        .Field("checkCode", &A::checkCode, {.editor = Drawn<CheckCodeAttribute>("Key text", O::CheckCode)});
    ClassBuilder<A>& asset = rows.members;
    asset.ReadOnlyField("DataFilePath", &A::DataFilePath)
        .Property("Path", &A::Path)
        .Property("DataDir", &A::DataDir)
        .Property(
            "Static", +[](const A& of) { return of.header.Has(SAssetMode::Static); },
            +[](A& to, bool isStatic) { to.header.Set(SAssetMode::Static, isStatic); })
        .Property(
            "Version", +[](const A& of) { return of.header.version; })
        .Property(
            "ShortVersion", +[](const A& of) { return of.header.version.Short(); })
        .Property(
            "FullVersion", +[](const A& of) { return of.header.version.Full(); })
        .Property(
            "CreateTimeTxt", +[](const A& of) { return of.header.CreateTimeTxt(); })
        .Property(
            "UpdateTimeTxt", +[](const A& of) { return of.header.UpdateTimeTxt(); })
        .Method("GetJsonDataFilePath", DataFilePath<FileForm::Json>, {"", 0})
        .Method("GetAesDataFilePath", DataFilePath<FileForm::JsonAes>, {"", 0})
        .Method("GetDesDataFilePath", DataFilePath<FileForm::JsonDes>, {"", 0})
        .Method("GetTokenDataFilePath", DataFilePath<FileForm::TokenHs256>, {"", 0})
        .Method("GetBinaryDataFilePath", DataFilePath<FileForm::Binary>, {"", 0})
        .Method("Refresh", &A::Refresh)
        .Method("Import", &A::Import, {"", false})
        .Method("Export", &A::Export, {"", false})
        .Method("Clear", &A::Clear, {std::int32_t{A::O::Clear}, ""});
    AddForm<A::O::ImportJson, A::O::ExportJson, A::O::ForceClearJson>(asset, "Json");
    AddForm<A::O::ImportJsonAes, A::O::ExportJsonAes, A::O::ForceClearJsonAes>(asset, "JsonAes");
    AddForm<A::O::ImportJsonDes, A::O::ExportJsonDes, A::O::ForceClearJsonDes>(asset, "JsonDes");
    AddForm<A::O::ImportTokenHs256, A::O::ExportTokenHs256, A::O::ForceClearTokenHs256>(asset, "TokenHs256");
    AddForm<A::O::ImportTokenHs384, A::O::ExportTokenHs384, A::O::ForceClearTokenHs384>(asset, "TokenHs384");
    AddForm<A::O::ImportTokenHs512, A::O::ExportTokenHs512, A::O::ForceClearTokenHs512>(asset, "TokenHs512");
    AddForm<A::O::ImportBinary, A::O::ExportBinary, A::O::ForceClearBinary>(asset, "Binary");
    AddForm<A::O::ImportAll, A::O::ExportAll, A::O::ForceClearAll>(asset, "All");
}

// Exposes the nested settings under flat names. `toData` is the path from the class to its `GameSettingsData`.
template <auto... toData, class T>
void AddFlatNames(ClassBuilder<T>& owner) {
    using G = GameSettingsData;
    using D = DownloadSettings;
    using H = HotfixConfig;
    AddShortcut<toData..., &G::isOnline>(owner, "IsOnline");
    AddShortcut<toData..., &G::fromResType>(owner, "FromResType");
    AddShortcut<toData..., &G::isEnableDetailError>(owner, "IsEnableDetailError");
    AddShortcut<toData..., &G::isUseTrainMap2>(owner, "IsUseTrainMap2");
    AddShortcut<toData..., &G::downloadSettings, &D::mode>(owner, "DownloadMode");
    AddShortcut<toData..., &G::downloadSettings, &D::uploadDownloadErrorReport>(owner, "UploadDownloadErrorReport");
    AddShortcut<toData..., &G::downloadSettings, &D::threadNum>(owner, "DownloadThreadNum");
    AddShortcut<toData..., &G::downloadSettings, &D::retry>(owner, "DownloadRetry");
    AddShortcut<toData..., &G::downloadSettings, &D::retryInterval>(owner, "DownloadRetryInterval");
    AddShortcut<toData..., &G::downloadSettings, &D::timeout>(owner, "DownloadTimeout");
    AddShortcut<toData..., &G::hotfixConfig, &H::videoResPath>(owner, "VideoResPath");
    AddShortcut<toData..., &G::hotfixConfig, &H::clientUrl_Android>(owner, "ClientUrl_Android");
    AddShortcut<toData..., &G::hotfixConfig, &H::clientUrl_IOS>(owner, "ClientUrl_IOS");
    AddShortcut<toData..., &G::hotfixConfig, &H::clientUrl_PC>(owner, "ClientUrl_PC");
}

void DescribeGameSettings(ClassRegistry& classes) {
    classes.AddEnumeration<FromResType>(
        "ZR.Core.Common.FromResType",
        {{"CN", FromResType::CN}, {"CN_HK", FromResType::CN_HK}, {"JP", FromResType::JP}});
    classes.AddEnumeration<DownloadMode>(
        "ZR.Core.Settings.Protocol.DownloadMode",
        {{"FileStream", DownloadMode::FileStream}, {"MemoryStream", DownloadMode::MemoryStream}});

    using W = DownloadSettings;
    DescribeRecord<W>(classes, "ZR.Core.Settings.Data.DownloadSettings")
        .Field("mode", &W::mode, Shown("Buffer"))
        .Field("uploadDownloadErrorReport", &W::uploadDownloadErrorReport, Shown("Report failures"))
        .Field("threadNum", &W::threadNum, Slider("Threads", 1, 10))
        .Field("retry", &W::retry, Slider("Retries", 1, 10))
        .Field("retryInterval", &W::retryInterval, Slider("Seconds between retries", 1, 30))
        .Field("timeout", &W::timeout, Slider("Seconds to wait", 1, 60));

    const auto encrypted = [](std::string_view caption, std::string_view key) -> FieldMarks {
        return {.editor = Drawn<EncryptFiledAttribute>(caption, key, EncryptType::Aes, O::EncryptFiled)};
    };
    using V = GameVerSettings;
    DescribeRecord<V>(classes, "ZR.Core.Settings.Data.GameVerSettings")
        .Field("verUrlInfo", &V::verUrlInfo, encrypted("Version address", "SEncryptInfo"))
        .Field("verBackUrlInfo", &V::verBackUrlInfo, encrypted("Backup address", "SEncryptInfo(BakUp)"))
        .Field("appVer", &V::appVer, {.editor = Drawn<SVersionAttribute>("Program", O::VersionReadonly)});

    using H = HotfixConfig;
    DescribeRecord<H>(classes, "ZR.Core.Settings.Data.HotfixConfig")
        .Field("videoResPath", &H::videoResPath, Address("Videos"))
        .Field("clientUrl_Android", &H::clientUrl_Android, Address("Android store"))
        .Field("clientUrl_IOS", &H::clientUrl_IOS, Address("iOS store"))
        .Field("clientUrl_PC", &H::clientUrl_PC, Address("PC site"));

    const auto readOnly = [](std::string_view caption) { return Shown(caption, O::ReadOnlyGenericField); };
    const auto last = [](FieldMarks marks) {
        marks.isLastInBinary = true;
        return marks;
    };
    FieldMarks online = readOnly("Online");
    online.isOwn = true;
    using G = GameSettingsData;
    DescribeRecord<G> data(classes, "ZR.Core.Settings.Data.GameSettingsData");
    data.Field("isEncryptionResAndLua", &G::isEncryptionResAndLua, readOnly("Encrypted"))
        .Field("isOnline", &G::isOnline, online)
        .Field("fromResType", &G::fromResType, readOnly("Region"))
        .Field("downloadSettings", &G::downloadSettings, Group("Downloads"))
        .Field("verSettings", &G::verSettings, last(Group("Versions")))
        .Field("hotfixConfig", &G::hotfixConfig, last(Group("Hot update")))
        .Field("isEnableDetailError", &G::isEnableDetailError, Shown("Show error details"))
        .Field("isUseTrainMap2", &G::isUseTrainMap2, Shown("Second train map"));
    AddShortcut<&G::isEncryptionResAndLua>(data.members, "IsEncryptionResAndLua");
    AddFlatNames(data.members);

    FieldMarks retry = Slider("Retries", 3, 10);
    retry.isOwn = true;
    using D = DownloadSettingsData;
    DescribeRecord<D>(classes, "ZR.Core.Settings.Data.DownloadSettingsData")
        .Field("url", &D::url, Shown("Address"))
        .Field("bakUrl", &D::bakUrl, Shown("Backup address"))
        .Field("threaderNum", &D::threaderNum, Slider("Threads", 3, 10))
        .Field("retry", &D::retry, retry)
        .Field("brokenDownload", &D::brokenDownload, Shown("Resumable"))
        .Field("background", &D::background, Shown("In the background"))
        .Field("buffer", &D::buffer, Slider("Bytes a step", 1024, 4096))
        .Field("downloaded", &D::downloaded, readOnly("Complete"));

    auto settings = DescribeSettingsAsset<GameSettings>(
        classes, "ZR.Core.Settings.GameSettings", {.editor = Drawn<SBodyAttribute>("Settings", "", "", O::SBody)});
    AddFlatNames<&GameSettings::body>(settings);
    settings.StaticProperty("Instance", &GameSettings::GetInstance)
        .Property(
            "IsEncryptionResAndLua", +[](const GameSettings& from) { return from.body.isEncryptionResAndLua; })
        .Property("VerUrl", &GameSettings::VerUrl)
        .Property("VerBackUrl", &GameSettings::VerBackUrl)
        .Property("AppVer", &GameSettings::AppVer)
        .Method("ResetAppVer", &GameSettings::ResetAppVer, {nullptr});
}

}  // namespace

void DescribeSettingsAssets(ClassRegistry& classes) {
    classes.Include(DescribeEncryption);
    classes.Include(DescribeHeader);
    classes.Include(DescribeGameSettings);
    classes.Add<UtilsSAssets>("ZR.Core.Utils.UtilsSAssets")
        .Static("GetAssetPath", static_cast<std::string (*)(bool)>(UtilsSAssets::GetAssetPath))
        .Static("GetAssetPath", static_cast<std::string (*)(const Class&, bool)>(UtilsSAssets::GetAssetPath))
        .Static("LoadAssetSync", UtilsSAssets::LoadAssetSync)
        .Static("GetAssetFileDir", UtilsSAssets::GetAssetFileDir)
        .Static("LoadTextFile", UtilsSAssets::LoadTextFile);
}

}  // namespace rail
