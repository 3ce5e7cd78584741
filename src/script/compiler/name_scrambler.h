#pragma once

#include <vector>

#include "script/compiler/script.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/dynamic_object.h"

namespace rail::gs {

// Replaces the labels and the member and class names in a compiled script by those of a dictionary, for hosts whose
// own names were replaced in the same way.
class GSEncrypter : public as3r::AirObject {
public:
    static GSEncrypter& getInstance();

    void setDic(const Shared<as3r::AS3DynamicObject>& dic) { encDic = dic; }
    void setStrategy(std::vector<String> packages, std::vector<String> classes, std::vector<String> strings);

    // Maps in place and returns the script. A name that the dictionary lacks throws as3r::Error and leaves the script
    // unchanged. Lines with the meta comment "[noEncrypt]" are skipped.
    Shared<Script> encryptScript(const Shared<Script>& script,
                                 const Shared<as3r::AS3DynamicObject>& newEncDic = nullptr, bool encryptLabels = false);
    String encryptString(const String& name, bool allowMissing = false) const;
    String encryptClass(const String& path) const;  // parts that the dictionary lacks stay

    Shared<as3r::AS3DynamicObject> encDic;
    std::vector<String> globalNoEncryptPackages = {"com", "flash", "ex", "starling"};
    std::vector<String> globalNoEncryptClasses;
    std::vector<String> globalNoEncryptStrings = {"String"};
};

}  // namespace rail::gs
