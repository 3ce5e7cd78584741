/*
 * Finds a component's rectangle and handles directories and text files; CheckDirectory reports
 * failure through its result, while RectOf throws.
 */
#include "ui/support/extension.h"

#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/platform/files.h"
#include "framework/io/text_encoding.h"

namespace rail::ui {

engine::RectTransform& RectOf(const engine::Component& component) {
    auto* rect = engine::ComponentCast<engine::RectTransform>(&component.GetTransform());
    if (rect == nullptr) throw NullReferenceException(Format("{0} has no RectTransform", component.Owner().name));
    return *rect;
}

bool FileUtility::CheckDirectory(const std::string& url) {
    std::error_code error;
    // The call returns false for a directory that already exists, so the error code decides, not
    // the result.
    std::filesystem::create_directories(url, error);
    return !error;
}

std::string FileUtility::ReadAllText(const std::string& path) {
    return TextEncoding::ReadWhole(engine::Files::Read(path)).Str();
}

}  // namespace rail::ui
