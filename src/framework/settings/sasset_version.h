#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/error/exception.h"
#include "framework/data/json_data.h"

namespace rail {

class InvalidSAssetVersionException : public Exception {
public:
    using Exception::Exception;
    std::string_view TypeName() const override { return "InvalidSAssetVersionException"; }
};

// A version "max.mid.min" with an optional tag.
class SAssetVersion : public JsonDataOf<SAssetVersion> {
public:
    static SAssetVersion Create(std::int32_t iMin, std::int32_t iMid, std::int32_t iMax, const String& iTag = {});
    // The tag is passed separately from the version string.
    static SAssetVersion Decode(std::string_view iVersionDetail, const String& iTag = {});

    std::string Short() const;
    std::string Full() const;           // including the tag
    std::int32_t VersionValue() const;  // "1.2.3" is 1002003; throws OverflowException if too large
    bool Valid() const override { return max >= 0 && mid >= 0 && min >= 0; }

    friend std::strong_ordering operator<=>(const SAssetVersion& a, const SAssetVersion& b);
    friend bool operator==(const SAssetVersion& a, const SAssetVersion& b) { return (a <=> b) == 0; }

    std::int32_t max = 0;
    std::int32_t mid = 0;
    std::int32_t min = 1;
    String tag;
};

}  // namespace rail
