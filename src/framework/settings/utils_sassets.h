#pragma once

#include <string>
#include <string_view>

#include "base/text/string.h"

namespace rail {

class Class;
class JsonData;
class Object;

// Locates and loads packaged settings assets, and reads and writes single records as JSON.
class UtilsSAssets {
public:
    static constexpr std::string_view AssetDataDir = "Assets/Resources/SAssets";

    static std::string GetAssetPath(bool iEditor);  // the folder, without a trailing "/"
    static std::string GetAssetPath(const Class& iType, bool iEditor);
    // Logs an error and returns null if it isn't packaged.
    static Object* LoadAssetSync(const Class& iType);

    // Returns `iDir`, or the packaged assets' folder if it is empty. With `iExistVerify`, creates it if needed and
    // returns null on failure.
    static String GetAssetFileDir(const std::string& iDir, bool iExistVerify, bool iFullPath);
    static String LoadTextFile(const std::string& iFilePath);  // null if it doesn't exist

    // Given a project asset's path, the first reads the packaged text asset. Both return false if there is nothing to
    // read, and throw for invalid JSON.
    static bool ImportFromJsonByPathSync(const std::string& iPath, JsonData& oJson);
    static bool ImportFromJsonSync(const String& iContext, JsonData& oJson);
    // Returns the path, or null if its folder can't be created. An invalid record writes nothing.
    static String ExportToJsonSync(const JsonData& iJson, const std::string& iPath);
};

}  // namespace rail
