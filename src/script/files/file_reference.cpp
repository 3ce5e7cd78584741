#include "script/files/file_reference.h"

#include <chrono>
#include <filesystem>

namespace rail::as3r {

namespace fs = std::filesystem;

bool FileReference::exists() const {
    std::error_code isMissing;
    const fs::file_status status = fs::status(url.View(), isMissing);
    return fs::exists(status) && fs::is_directory(status) == isDirectory;
}

String FileReference::name() const { return fs::path(url.View()).filename().string(); }

double FileReference::size() const {
    return exists() && !isDirectory ? static_cast<double>(fs::file_size(url.View())) : 0;
}

Shared<Date> FileReference::modificationDate() const {
    if (!exists()) return {};
    const auto written = std::chrono::file_clock::to_sys(fs::last_write_time(url.View())).time_since_epoch();
    const auto milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(written).count();
    return MakeShared<Date>(DateTime::FromUnix(TimeSpan::Milliseconds(milliseconds)).ToLocal());
}

}  // namespace rail::as3r
