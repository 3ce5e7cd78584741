#pragma once

#include <filesystem>
#include <string>

#include "base/bytes/base64.h"
#include "core/files/file_tool.h"
#include "engine/platform/application.h"
#include "engine/testing/temp_folder.h"
#include "tests/signing_key.h"

namespace rail::online {

// A signing key whose public half is packaged with the running sample game.
class Publisher : public SigningKey {
public:
    Publisher() {
        std::string& dataPath = engine::Application::Get().dataPath;
        std::filesystem::copy(dataPath + "/resources", data / "resources", std::filesystem::copy_options::recursive);
        for (const std::filesystem::path& part : std::filesystem::directory_iterator(dataPath)) {
            if (part.filename() != "resources") std::filesystem::create_symlink(part, data / part.filename());
        }
        FileTool::Write(data / "resources/AesKey/SignKey.txt", EncodeBase64(Public()));
        dataPath = data.path;
    }

    std::string Signed(const std::string& bytes) const { return bytes + Sign(bytes); }
    void WriteSigned(const std::string& path, std::string_view bytes) const {
        FileTool::Write(path, bytes);
        FileTool::Write(path + ".sig", Sign(bytes));
    }

    engine::TempFolder data;
};

}  // namespace rail::online
