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

void DescribeHeader(ClassRegistry& classes) {
    using V = SAssetVersion;
    DescribeRecord<V>(classes, "ZR.Core.Serializable.Data.SAssetVersion")
        .Field("max", &V::max, VersionPart("Major"))
        .Field("mid", &V::mid, VersionPart("Middle"))
        .Field("min", &V::min, VersionPart("Minor"))
        .Field("tag", &V::tag);

    using H = SAssetHeader;
    DescribeRecord<H>(classes, "ZR.Core.Serializable.Data.SAssetHeader")
        .Field("mode", &H::mode)
        .Field("version", &H::version, {.editor = Drawn<SVersionAttribute>("Version", O::VersionReadonly)})
        .Field("createTime", &H::createTime, Time("Made"))
        .Field("updateTime", &H::updateTime, Time("Changed"));

    using A = SAsset;
    DescribeRecord<A, engine::Asset>(classes, "ZR.Core.Serializable.SAsset")
        .Field("header", &A::header)
        .Field("checkCode", &A::checkCode, {.editor = Drawn<CheckCodeAttribute>("Key text", O::CheckCode)})
        .members.ReadOnlyField("DataFilePath", &A::DataFilePath)
        .Method("Import", &A::Import, {"", false})
        .Method("Export", &A::Export, {"", false})
        .Method("Clear", &A::Clear, {std::int32_t{A::O::Clear}, ""});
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
    DescribeRecord<G>(classes, "ZR.Core.Settings.Data.GameSettingsData")
        .Field("isEncryptionResAndLua", &G::isEncryptionResAndLua, readOnly("Encrypted"))
        .Field("isOnline", &G::isOnline, online)
        .Field("fromResType", &G::fromResType, readOnly("Region"))
        .Field("downloadSettings", &G::downloadSettings, Group("Downloads"))
        .Field("verSettings", &G::verSettings, last(Group("Versions")))
        .Field("hotfixConfig", &G::hotfixConfig, last(Group("Hot update")))
        .Field("isEnableDetailError", &G::isEnableDetailError, Shown("Show error details"))
        .Field("isUseTrainMap2", &G::isUseTrainMap2, Shown("Second train map"));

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

    DescribeSettingsAsset<GameSettings>(classes, "ZR.Core.Settings.GameSettings",
                                        {.editor = Drawn<SBodyAttribute>("Settings", "", "", O::SBody)})
        .StaticProperty("Instance", &GameSettings::GetInstance)
        .Property("AppVer", &GameSettings::AppVer);
}

}  // namespace

void DescribeSettingsAssets(ClassRegistry& classes) {
    classes.Include(DescribeEncryption);
    classes.Include(DescribeHeader);
    classes.Include(DescribeGameSettings);
}

}  // namespace rail
