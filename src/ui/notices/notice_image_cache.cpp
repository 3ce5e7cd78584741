/*
 * Keeps a downloaded picture and its version headers in files whose shared name is a hash of the
 * address. The object holds only that path, so separate instances for one address and folder work
 * on the same files. `IsOutdatedBy` compares a response with what `Store` wrote, and `Load`
 * decodes the picture.
 */
#include "ui/notices/notice_image_cache.h"

#include <algorithm>
#include <filesystem>

#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "core/files/file_tool.h"
#include "engine/net/web_request.h"
#include "engine/platform/files.h"
#include "engine/render/picture_file.h"
#include "engine/render/texture_2d.h"

namespace rail::ui {

namespace {

using engine::Files;

struct VersionHeader {
    const char* name;
    const char* fileSuffix;
};
constexpr VersionHeader versionHeaders[] = {
    {.name = "Last-Modified", .fileSuffix = "_timestamp"},
    {.name = "ETag", .fileSuffix = "_etag"},
};

}  // namespace

// Works on UTF-16 units up to the first zero, in 32-bit arithmetic that wraps around. For "a", the
// even sum is (5381 * 33) ^ 97 = 177604 and the odd one stays 5381, which gives "372029373". The
// signed result can start with a minus.
std::string CachedNoticeImage::KeyOf(std::string_view url) {
    const std::u16string units = utf16::FromUtf8(url);
    std::uint32_t sums[2] = {5381, 5381};  // of the even and the odd units
    for (std::size_t i = 0; i < units.size() && units[i] != 0; ++i) sums[i % 2] = (sums[i % 2] * 33) ^ units[i];
    return std::to_string(static_cast<std::int32_t>(sums[0] + sums[1] * 1566083941));
}

bool CachedNoticeImage::Exists() const {
    // With an error code, a failing lookup counts as a missing file instead of throwing.
    std::error_code ignored;
    return std::filesystem::exists(_path, ignored);
}

bool CachedNoticeImage::IsOutdatedBy(const engine::WebRequest& response) const {
    return std::ranges::any_of(versionHeaders, [&](const VersionHeader& header) {
        const String current = response.ResponseHeader(header.name);
        // A header that the response lacks proves nothing and is skipped; one that differs is
        // enough.
        return !current.IsNull() && Files::Find(_path + header.fileSuffix) != current.Str();
    });
}

void CachedNoticeImage::Store(const engine::Texture2D& picture, const engine::WebRequest& response) const {
    // The picture first: if that fails, the old headers still describe the old picture.
    Files::Write(_path, engine::EncodePng(picture), Files::Flush::Later);
    for (const VersionHeader& header : versionHeaders) {
        const String current = response.ResponseHeader(header.name);
        if (!current.IsNull()) Files::Write(_path + header.fileSuffix, current, Files::Flush::Later);
    }
}

Shared<engine::Texture2D> CachedNoticeImage::Load() const {
    // Outside the `try`, because a failed read doesn't show that the picture is damaged, so
    // nothing is deleted.
    const std::string bytes = Files::Read(_path);
    try {
        return engine::DecodeImage(bytes);
    } catch (Exception& error) {
        FileTool::DeleteFile(_path);
        // The error is caught by reference and thrown on, so the added path reaches the caller.
        error.AddPlace(_path);
        throw;
    }
}

}  // namespace rail::ui
