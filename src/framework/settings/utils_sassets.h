#pragma once

#include <string>

namespace rail {

class Class;
class Object;

// Where settings assets are packaged, and how they come from there.
class UtilsSAssets {
public:
    static std::string GetAssetPath(bool iEditor);  // the folder, without a final "/"
    static std::string GetAssetPath(const Class& iType, bool iEditor);
    // Null, and an error line, when it isn't packaged.
    static Object* LoadAssetSync(const Class& iType);
};

}  // namespace rail
