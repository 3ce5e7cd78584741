#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "framework/data/list_json_data.h"

namespace rail {

class ClassRegistry;

// Bit flags for the tools' name matching.
struct CompareOptions {
    enum : std::int32_t {
        None = 0,
        Less = 1,
        NotLessThan = 2,
        LessThanOrEqual = 4,
        Greater = 8,
        NotGreaterThan = 16,
        GreaterThanOrEqual = 32,
        Equals = 64,
        NotEquals = 128,
        Between = 256,
        StartWith = 512,
        Contains = 1024,
        EndsWith = 2048,
        IgnoreCase = 4096,
        All = 8191,
        NumberCompare = 511,
        BoolCompare = 192,
        EnumCompare = 192,
        StrCompare = 7872,
        ResolutionCompare = 511,
        FileSizeCompare = 63,
        ColorCompare = 192,
        SceneFileOnly = 6144,
        TextureFormatCompare = 192,
        TextureQuality = 192,
        TextureEtc2Override = 192,
    };
};

// A file type, identified by its extension.
class FileExtension final : public JsonDataOf<FileExtension> {
public:
    static FileExtension Create(std::string_view iExtension, std::string_view iTitleDesc);

    String Key() const;
    bool Valid() const override { return !extension.IsNullOrEmpty(); }
    bool Equals(const FileExtension& iOther) const { return iOther.Valid() && IsSameData(*this, iOther); }

    String titleDesc;
    String extension;  // without the dot
};

class FileExtensions final : public ListJsonData<FileExtensions, FileExtension> {
public:
    // The given extensions, followed by "all files".
    static FileExtensions Create(std::span<const FileExtension> iExtensions);

    std::vector<String> Extensions() const;        // ".png"
    std::vector<String> BrowseExtensions() const;  // for file dialogs: "Image", "png"
};

// True if the target passes every enabled test against every extension, so two different suffixes never both match.
bool PassesFilter(std::string_view target, std::int32_t options, std::span<const String> extensions);

// The base of the tools' file filters. Subclasses build on `Verify`.
template <class T>
class FilterData : public JsonDataOf<T> {
public:
    virtual bool Filter(std::string_view iTarget) const = 0;

    std::int32_t compareOptions = 0;
    FileExtensions extensions;

protected:
    FilterData() { extensions.list = {FileExtension::Create("*.*", "*")}; }

    virtual bool Verify(std::string_view iTarget) const {
        return PassesFilter(iTarget, compareOptions, extensions.Extensions());
    }
};

class WhiteList final : public FilterData<WhiteList> {
public:
    void Clear() override;
    bool Filter(std::string_view) const override { return true; }

    std::int32_t Count() const { return static_cast<std::int32_t>(list.size()); }
    bool Contains(std::string_view iTarget) const;  // case-insensitive
    // Returns whether it is in the list afterwards.
    bool AddTarget(std::string_view iTarget);
    std::int32_t AddTargets(std::span<const String> iTargets);

    std::vector<String> list;
    std::vector<String> extension;  // stored but unused
};

void DescribeFilters(ClassRegistry& classes);

}  // namespace rail
