#include "core/files/signed_files.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/path.h"
#include "base/text/split.h"
#include "core/files/hotfix_setting.h"
#include "engine/platform/mapped_file.h"
#include "framework/encryption/signature.h"

namespace rail {

namespace {

constexpr std::string_view placeMark = "// ";
constexpr std::size_t digestLength = 64, pathStart = digestLength + 2;

std::string_view PlaceIn(std::string_view text) {
    const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    return line.starts_with(placeMark) ? line.substr(placeMark.size()) : std::string_view();
}

}  // namespace

bool IsSignedFor(std::string_view place, std::string_view text, const std::optional<std::string>& signature) {
    return PlaceIn(text) == place && HotfixSetting::IsSigned(text, signature);
}

std::string SignedFiles::Write(std::string_view place, const std::map<std::string, std::string>& digests) {
    std::string text = Format("{0}{1}\n", placeMark, place);
    for (const auto& [path, digest] : digests) text += Format("{0}  {1}\n", digest, path);
    return text;
}

SignedFiles::SignedFiles(std::string_view signature, std::string_view text)
    : _signatureAndText(std::string(signature).append(text)) {
    if (!HotfixSetting::IsSigned(text, std::string(signature))) {
        throw InvalidOperationException(Format("the list of {0} has no valid signature", PlaceIn(text)));
    }
    const std::string_view own = std::string_view(_signatureAndText).substr(signature.size());
    _place = PlaceIn(own);
    for (const std::string_view line : Lines(own)) {
        if (line.size() <= pathStart || line.starts_with(placeMark)) continue;
        _entries.push_back({.path = line.substr(pathStart), .digest = line.substr(0, digestLength)});
    }
    std::ranges::sort(_entries, {}, &Entry::path);
}

void SignedFiles::NoteInstalled(const SignedFiles& installed) {
    for (Entry& entry : _entries) {
        if (const Entry* known = installed.Find(entry.path)) entry.isInstalled = known->digest == entry.digest;
    }
}

std::string_view SignedFiles::Version() const { return FileNameOf(DirectoryOf(_place)); }

bool SignedFiles::Matches(std::string_view path, std::string_view bytes) const {
    const Entry* entry = Find(path);
    return entry != nullptr && entry->digest == Sha256(bytes);
}

bool SignedFiles::MatchesFile(std::string_view path, const std::string& file) const {
    return Lists(path) && Matches(path, engine::MappedFile(file).Bytes());
}

bool SignedFiles::IsInPlace(std::string_view path, const std::string& file) const {
    const Entry* entry = Find(path);
    return entry != nullptr && (entry->isInstalled || MatchesFile(path, file));
}

const SignedFiles::Entry* SignedFiles::Find(std::string_view path) const {
    const auto found = std::ranges::lower_bound(_entries, path, {}, &Entry::path);
    return found == _entries.end() || found->path != path ? nullptr : &*found;
}

}  // namespace rail
