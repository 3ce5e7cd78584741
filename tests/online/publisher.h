#pragma once

#include <string>

#include "core/files/file_tool.h"
#include "tests/packaged_key.h"
#include "tests/signing_key.h"

namespace rail::online {

// A signing key whose public half is packaged with the running sample game.
class Publisher : public SigningKey {
public:
    std::string Signed(const std::string& bytes) const { return bytes + Sign(bytes); }
    void WriteSigned(const std::string& path, std::string_view bytes) const {
        FileTool::Write(path, bytes);
        FileTool::Write(path + ".sig", Sign(bytes));
    }

private:
    PackagedKey _packaged{Public()};
};

}  // namespace rail::online
