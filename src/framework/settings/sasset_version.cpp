#include "framework/settings/sasset_version.h"

#include <tuple>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"

namespace rail {

SAssetVersion SAssetVersion::Create(std::int32_t iMin, std::int32_t iMid, std::int32_t iMax, const String& iTag) {
    SAssetVersion made;
    made.max = iMax;
    made.mid = iMid;
    made.min = iMin;
    made.tag = iTag;
    return made;
}

SAssetVersion SAssetVersion::Decode(std::string_view iVersionDetail, const String& iTag) {
    if (iVersionDetail.empty()) throw InvalidSAssetVersionException("版本字符串为空!");
    const auto parts = Split(iVersionDetail, ".");
    if (parts.size() != 3) throw InvalidSAssetVersionException(Format("无效版本!({0})", iVersionDetail));
    const auto number = [&](std::size_t part) { return Parse<std::int16_t>(parts[part]); };
    return Create(number(2), number(1), number(0), iTag.IsNullOrEmpty() ? String() : iTag);
}

std::string SAssetVersion::Short() const { return Format("{0}.{1}.{2}", max, mid, min); }

std::string SAssetVersion::Full() const { return tag.IsNullOrEmpty() ? Short() : Short() + "." + tag.Str(); }

std::int32_t SAssetVersion::VersionValue() const {
    return Parse<std::int32_t>(Format("{0:D3}{1:D3}{2:D3}", max, mid, min));
}

std::strong_ordering operator<=>(const SAssetVersion& a, const SAssetVersion& b) {
    return std::tuple(a.max, a.mid, a.min, a.tag.View()) <=> std::tuple(b.max, b.mid, b.min, b.tag.View());
}

}  // namespace rail
