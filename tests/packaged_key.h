#pragma once

#include <filesystem>
#include <string>

#include "base/bytes/base64.h"
#include "core/files/file_tool.h"
#include "engine/platform/application.h"
#include "engine/testing/temp_folder.h"

namespace rail {

// Packages a publisher's public key with the running game, or none if it is empty.
class PackagedKey {
public:
    explicit PackagedKey(const std::string& publicKey = {}) {
        std::string& dataPath = engine::Application::Get().dataPath;
        std::filesystem::copy(dataPath + "/resources", _data / "resources", std::filesystem::copy_options::recursive);
        for (const std::filesystem::path& part : std::filesystem::directory_iterator(dataPath)) {
            if (part.filename() != "resources") std::filesystem::create_symlink(part, _data / part.filename());
        }
        const std::string key = _data / "resources/AesKey/SignKey.txt";
        FileTool::DeleteFile(key);
        if (!publicKey.empty()) FileTool::Write(key, EncodeBase64(publicKey));
        dataPath = _data.path;
    }

private:
    engine::TempFolder _data;
};

}  // namespace rail
