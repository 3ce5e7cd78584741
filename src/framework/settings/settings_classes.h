#pragma once

#include <string_view>

#include "framework/data/describe_record.h"
#include "framework/settings/field_attributes.h"
#include "framework/settings/ssettings.h"

namespace rail {

// Registers the settings records and the framework's settings assets.
void DescribeSettingsAssets(ClassRegistry& classes);

// The default editor attribute for a settings field.
inline FieldMarks Shown(std::string_view caption, std::int32_t options = GUIOperateOptions::GenericField) {
    return {.editor = Drawn<GenericFieldAttribute>(caption, options)};
}
inline FieldMarks Group(std::string_view caption) {
    return {.editor = Drawn<GroupViewAttribute>(caption, GUIOperateOptions::GroupView)};
}
inline FieldMarks Slider(std::string_view caption, std::int32_t least, std::int32_t most) {
    return {.editor = Drawn<IntSlideMinMaxAttribute>(caption, least, most)};
}

// Registers a settings asset so that it can be packaged, and exposes its file operations to scripts.
template <class TAsset>
ClassBuilder<TAsset> DescribeSettingsAsset(ClassRegistry& classes, std::string_view fullName, FieldMarks body) {
    return std::move(DescribeRecord<TAsset, SAsset>(classes, fullName).Field("body", &TAsset::body, body).members);
}

}  // namespace rail
