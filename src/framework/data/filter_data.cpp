#include "framework/data/filter_data.h"

#include <algorithm>

#include "base/text/lower_case.h"
#include "framework/data/describe_record.h"
#include "framework/utils/utils_bytes.h"

namespace rail {

FileExtension FileExtension::Create(std::string_view iExtension, std::string_view iTitleDesc) {
    FileExtension made;
    made.extension = iExtension;
    made.titleDesc = iTitleDesc;
    return made;
}

String FileExtension::Key() const { return titleDesc.Str() + "_" + extension.Str(); }

FileExtensions FileExtensions::Create(std::span<const FileExtension> iExtensions) {
    FileExtensions made;
    for (const FileExtension& extension : iExtensions) made.AddElement(extension);
    made.AddElement(FileExtension::Create("*", "*"));
    return made;
}

std::vector<String> FileExtensions::Extensions() const {
    std::vector<String> texts;
    for (const FileExtension& element : list) texts.emplace_back(".", element.extension);
    return texts;
}

std::vector<String> FileExtensions::BrowseExtensions() const {
    std::vector<String> texts;
    for (const FileExtension& element : list) {
        if (element.Valid()) texts.insert(texts.end(), {element.titleDesc, element.extension});
    }
    return texts;
}

bool PassesFilter(std::string_view target, std::int32_t options, std::span<const String> extensions) {
    const auto has = [options](std::int32_t option) { return UtilsBytes::CheckBytes(options, option); };
    const auto written = [&](std::string_view text) {
        return has(CompareOptions::IgnoreCase) ? ToLowerAscii(text) : std::string(text);
    };
    const std::string wanted = written(target);
    return !target.empty() && std::ranges::all_of(extensions, [&](const String& extension) {
        const std::string end = written(extension);
        return (!has(CompareOptions::StartWith) || wanted.starts_with(end)) &&
               (!has(CompareOptions::Contains) || wanted.find(end) != wanted.npos) &&
               (!has(CompareOptions::EndsWith) || wanted.ends_with(end));
    });
}

void WhiteList::Clear() {
    const std::vector<String> carried = extension;
    JsonDataOf::Clear();
    extension = carried;
}

bool WhiteList::Contains(std::string_view iTarget) const {
    return !iTarget.empty() &&
           std::ranges::any_of(list, [&](const String& entry) { return EqualsIgnoringCase(entry, iTarget); });
}

bool WhiteList::AddTarget(std::string_view iTarget) {
    if (iTarget.empty() || !Filter(iTarget)) return false;
    if (std::ranges::find(list, String(iTarget)) == list.end()) list.emplace_back(iTarget);
    return true;
}

std::int32_t WhiteList::AddTargets(std::span<const String> iTargets) {
    return static_cast<std::int32_t>(
        std::ranges::count_if(iTargets, [this](const String& target) { return AddTarget(target); }));
}

void DescribeFilters(ClassRegistry& classes) {
    DescribeRecord<FileExtension>(classes, "ZR.Core.Common.Data.FileExtension")
        .Field("titleDesc", &FileExtension::titleDesc)
        .Field("extension", &FileExtension::extension);
    DescribeRecord<FileExtensions>(classes, "ZR.Core.Common.Data.FileExtensions").Field("list", &FileExtensions::list);
    DescribeRecord<WhiteList>(classes, "ZR.Core.Common.Data.WhiteList")
        .Field("compareOptions", &WhiteList::compareOptions)
        .Field("extensions", &WhiteList::extensions)
        .Field("list", &WhiteList::list)
        .Field("extension", &WhiteList::extension, {.isOwn = true});
}

}  // namespace rail
