/*
 * Answers questions about a path by asking the file system at each call, so the answers follow
 * changes on disk. The exception is isDirectory, a stored flag that exists() checks against the
 * disk; size and modificationDate both rely on exists() first.
 */
#include "script/files/file_reference.h"

#include <chrono>
#include <filesystem>

#include "base/error/exception.h"

namespace rail::as3r {

namespace fs = std::filesystem;

bool FileReference::exists() const {
    std::error_code ignored;
    const fs::file_status status = fs::status(url.View(), ignored);
    // If `url` was stored as a file and is now a folder, this is false.
    return fs::exists(status) && fs::is_directory(status) == isDirectory;
}

String FileReference::name() const { return fs::path(url.View()).filename().string(); }

double FileReference::size() const try {
    return exists() && !isDirectory ? static_cast<double>(fs::file_size(url.View())) : 0;
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

Shared<Date> FileReference::modificationDate() const try {
    if (!exists()) return {};
    // The file clock may count from another epoch than Unix time, so it is converted before the
    // milliseconds are taken.
    const auto written = std::chrono::file_clock::to_sys(fs::last_write_time(url.View())).time_since_epoch();
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(written).count();
    return MakeShared<Date>(DateTime::FromUnix(TimeSpan::Milliseconds(milliseconds)).ToLocal());
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

}  // namespace rail::as3r
