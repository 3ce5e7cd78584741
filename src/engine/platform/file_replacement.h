#pragma once

#include <string>
#include <string_view>

#include "engine/platform/files.h"
#include "engine/platform/open_file.h"

namespace rail::engine {

// Writes a temporary file beside `path`, which replaces `path` on `Commit` and is deleted otherwise. Creates missing
// folders. Failures throw an Exception that names the file.
class FileReplacement {
public:
    explicit FileReplacement(std::string path);
    ~FileReplacement();

    void Write(std::string_view bytes);
    void Commit(Files::Flush flush);

private:
    [[noreturn]] void ThrowFailure() const;

    const std::string _path;
    const std::string _temporaryPath;
    OpenFile _file;
    bool _isCommitted = false;
};

}  // namespace rail::engine
