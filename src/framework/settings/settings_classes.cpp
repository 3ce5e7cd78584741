#include "framework/settings/settings_classes.h"

#include "framework/data/describe_record.h"
#include "framework/encryption/sencrypt_info.h"
#include "framework/settings/sasset_version.h"
#include "framework/utils/gui_attribute.h"

namespace rail {

namespace {

FieldMarks VersionPart(std::string_view caption) { return {.editor = Drawn<IntMinMaxAttribute>(caption, 0, 999)}; }

}  // namespace

void DescribeSettingsRecords(ClassRegistry& classes) {
    classes.AddEnumeration<EncryptType>(
        "ZR.Core.IO.Protocol.Output.EncryptType",
        {{"None", EncryptType::None}, {"Aes", EncryptType::Aes}, {"Des", EncryptType::Des}});

    DescribeRecord<SAssetVersion>(classes, "ZR.Core.Serializable.Data.SAssetVersion")
        .Field("max", &SAssetVersion::max, VersionPart("Major"))
        .Field("mid", &SAssetVersion::mid, VersionPart("Middle"))
        .Field("min", &SAssetVersion::min, VersionPart("Minor"))
        .Field("tag", &SAssetVersion::tag);

    DescribeRecord<SEncryptInfo>(classes, "ZR.Core.Encryption.Data.SEncryptInfo")
        .Field("secretKey", &SEncryptInfo::secretKey, {.isOwn = true})
        .Field("created", &SEncryptInfo::created, {.cleared = 0})
        .Field("eValue", &SEncryptInfo::eValue);
}

}  // namespace rail
