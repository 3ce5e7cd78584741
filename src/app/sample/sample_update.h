#pragma once

#include <map>
#include <string>

namespace rail {

// The sample's hot update: a folder with its index and the files of the patch that the index announces.
struct SampleUpdate {
    static constexpr const char* region = "CN";         // the only one that asks for the user agreement
    static constexpr const char* platform = "Android";  // the sample's phone, not the machine that signs the update

    explicit SampleUpdate(const std::string& folder);
    std::string List() const;  // for the publisher to sign

    std::string index;
    std::string place;                         // the patch's folder on the content server
    std::map<std::string, std::string> files;  // by path, with "desc.bin"
};

}  // namespace rail
