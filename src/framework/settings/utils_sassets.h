#pragma once

#include <string>

namespace rail {

class Class;
class Object;

// Locates and loads packaged settings assets.
class UtilsSAssets {
public:
    static std::string GetAssetPath(bool iEditor);  // the folder, without a trailing "/"
    static std::string GetAssetPath(const Class& iType, bool iEditor);
    // Logs an error and returns null if it isn't packaged.
    static Object* LoadAssetSync(const Class& iType);
};

}  // namespace rail
