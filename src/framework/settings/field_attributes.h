#pragma once

#include <cstdint>
#include <string_view>

#include "framework/encryption/utils_encrypts.h"
#include "framework/utils/gui_attribute.h"
#include "framework/utils/utils_time.h"

namespace rail {

// Attributes that control how the settings editor draws fields. The game itself doesn't read them.

struct GenericFieldAttribute : GUIAttribute {
    GenericFieldAttribute() = default;
    GenericFieldAttribute(std::string_view iCaption, std::int32_t iOptions)
        : GenericFieldAttribute(iCaption, {}, {}, iOptions) {}
    GenericFieldAttribute(std::string_view iCaption, std::string_view iIcon, std::string_view iTips,
                          std::int32_t iOptions)
        : GUIAttribute(iCaption, iIcon, iTips, iOptions) {}
    bool Editable() const override { return true; }
};

struct GroupViewAttribute final : GenericFieldAttribute {  // a record with its fields
    using GenericFieldAttribute::GenericFieldAttribute;
};

struct DateTimeAttribute final : GenericFieldAttribute {  // a `UtilsTime` timestamp
    DateTimeAttribute() = default;
    DateTimeAttribute(std::string_view iCaption, UtilsTime::DateFormat iFormat, std::string_view iIcon,
                      std::string_view iTips, std::int32_t iOptions)
        : GenericFieldAttribute(iCaption, iIcon, iTips, iOptions), Format(iFormat) {}
    bool Editable() const override { return false; }

    UtilsTime::DateFormat Format = UtilsTime::DateFormat::YyyyMmDdHhMmSs;
};

struct EncryptFiledAttribute final : GenericFieldAttribute {
    EncryptFiledAttribute() = default;
    EncryptFiledAttribute(std::string_view iCaption, std::string_view iEncryptKey, EncryptType iEncryptType,
                          std::int32_t iOptions)
        : GenericFieldAttribute(iCaption, iOptions), EncryptKey(iEncryptKey), EncryptType(iEncryptType) {}

    std::string_view EncryptKey;
    rail::EncryptType EncryptType = rail::EncryptType::Aes;
};

enum class PathBrowseMode : std::int32_t { File, Directory };

struct PathBrowseAttribute final : GenericFieldAttribute {
    PathBrowseAttribute() = default;
    PathBrowseAttribute(std::string_view iCaption, PathBrowseMode iMode, std::string_view iIcon, std::string_view iTips,
                        std::int32_t iOptions)
        : GenericFieldAttribute(iCaption, iIcon, iTips, iOptions), Mode(iMode) {}

    PathBrowseMode Mode = PathBrowseMode::File;
};

enum class CheckMode : std::int32_t { Md5 };

struct CheckCodeAttribute final : GUIAttribute {
    CheckCodeAttribute() = default;
    CheckCodeAttribute(std::string_view iCaption, std::int32_t iOptions) : GUIAttribute(iCaption, {}, {}, iOptions) {}

    CheckMode Mode = CheckMode::Md5;
};

struct SBodyAttribute : GUIAttribute {  // an asset's values
    using GUIAttribute::GUIAttribute;
};

struct ListViewAttribute final : SBodyAttribute {  // an asset's list of records
    ListViewAttribute() = default;
    ListViewAttribute(std::string_view iCaption, std::string_view iElementKey, std::int32_t iOptions,
                      std::int32_t iPageSize, bool iPageable, bool iDrawByEngine)
        : SBodyAttribute(iCaption, {}, {}, iOptions),
          ElementKey(iElementKey),
          PageSize(iPageSize),
          _isPageable(iPageable) {
        DrawByEngine = iDrawByEngine;
    }
    bool Sortable() const { return Has(O::Sortable); }
    bool Pageable() const { return _isPageable || Has(O::Pageable); }

    std::string_view ElementKey;
    std::int32_t PageSize = 0;

private:
    bool _isPageable = false;
};

struct SVersionAttribute final : GUIAttribute {
    SVersionAttribute() = default;
    SVersionAttribute(std::string_view iCaption, std::int32_t iOptions) : GUIAttribute(iCaption, {}, {}, iOptions) {}
    bool Expandable() const override { return !ReadOnly() && GUIAttribute::Expandable(); }
};

// Applies to the element class of a list.
struct ListElementAttribute final : GUIUsageAttribute {};

}  // namespace rail
