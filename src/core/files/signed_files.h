#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rail {

// Whether the publisher signed this text for this place on the content server. Its first line must name the place, as
// "// index_Release.txt" does: otherwise one signed text could be served instead of another.
bool IsSignedFor(std::string_view place, std::string_view text, const std::optional<std::string>& signature);

// The publisher's signed list of one version's files, also of those inside its archives, with their SHA-256 digests. On
// the content server it is beside the version's "desc.bin", with its signature in "files.txt.sig":
//
//     // JP/Android/1.0.1/files.txt
//     60303ae22b998861bce3b28f33eec1be758a213c86c93c076dbe9f558c11c752  Script/News.lua
class SignedFiles {
public:
    static constexpr std::string_view fileName = "files.txt";
    static std::string Write(std::string_view place, const std::map<std::string, std::string>& digests);  // by path

    SignedFiles(std::string_view signature, std::string_view text);  // throws unless the publisher signed the text
    SignedFiles(const SignedFiles&) = delete;

    // Marks the files that `installed` lists with the same digest. `IsInPlace` then needn't read them.
    void NoteInstalled(const SignedFiles& installed);

    std::string_view Place() const { return _place; }
    std::string_view Version() const;
    const std::string& SignatureAndText() const { return _signatureAndText; }

    // Thread-safe. Nothing matches a path that isn't listed.
    bool Lists(std::string_view path) const { return Find(path) != nullptr; }
    bool Matches(std::string_view path, std::string_view bytes) const;
    bool MatchesFile(std::string_view path, const std::string& file) const;
    bool IsInPlace(std::string_view path, const std::string& file) const;

private:
    struct Entry {
        std::string_view path, digest;
        bool isInstalled = false;
    };

    const Entry* Find(std::string_view path) const;

    const std::string _signatureAndText;  // backs the string views below
    std::string_view _place;
    std::vector<Entry> _entries;  // sorted by path
};

}  // namespace rail
