/*
 * Turns a script path into a file system path once, in the constructor, and then lists, creates,
 * copies and deletes what is there. The constructors also store whether the path is a folder and
 * its extension, and exists() compares the disk with that stored kind, so a File describes the
 * moment it was made. Single copies, background copies and the files within a copied folder all go
 * through CopyFile. The methods that list, create, copy or delete rethrow file system errors as
 * Exception.
 */
#include "script/files/file.h"

#include <algorithm>
#include <vector>

#include "base/error/exception.h"
#include "base/text/path.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/time/jobs.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace fs = std::filesystem;
using engine::Files;

namespace {

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
    // Goes on after the inserted text, so a replacement that contains `from` isn't replaced again.
    for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size())) {
        text.replace(at, from.size(), to);
    }
}

void CopyFile(const std::string& from, const std::string& to, bool overwrite) try {
    // A bare file name such as "a.txt" has an empty parent path, and then there is no folder to
    // create.
    if (const fs::path folder = fs::path(to).parent_path(); !folder.empty()) fs::create_directories(folder);
    fs::copy_file(from, to, overwrite ? fs::copy_options::overwrite_existing : fs::copy_options::none);
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

}  // namespace

File::File(std::string_view path) {
    if (path.empty()) throw ArgumentException("a file can't have an empty path");
    url = getTrueUrl(path);
    LookUp();
}

File::File(const fs::directory_entry& entry) {
    // An entry's path starts with the path of the listed folder, so it needs no prefix or slash
    // handling.
    url = entry.path().string();
    LookUp();
}

const std::string& File::app_pre_path() {
    // Built at the first call and kept, so the returned reference stays valid.
    static const std::string path = Files::ApplicationFolder() + "/";
    return path;
}

const std::string& File::app_storage_pre_path() {
    static const std::string path = Files::UserDataFolder() + "/" + Files::ProcessName() + "/";
    return path;
}

std::string File::getTrueUrl(std::string_view path) {
    std::string resolved(path);
    // Both prefixes start with "a", so other paths skip the search and keep such text in their
    // middle.
    if (resolved.starts_with('a')) {
        ReplaceAll(resolved, "app:/", app_pre_path());
        ReplaceAll(resolved, "app-storage:/", app_storage_pre_path() + "/");
    }
    resolved = WithSlashes(std::move(resolved));
    // "/a/b/" becomes "/a/b", while the root "/" keeps its only slash.
    if (resolved.size() > 1 && resolved.ends_with('/')) resolved.pop_back();
    return resolved;
}

Shared<File> File::applicationDirectory() { return MakeShared<File>(app_pre_path()); }

Shared<File> File::applicationStorageDirectory() { return MakeShared<File>(app_storage_pre_path()); }

Shared<File> File::cacheDirectory() { return MakeShared<File>(engine::Application::Get().temporaryCachePath); }

Shared<File> File::desktopDirectory() { return MakeShared<File>(Files::DesktopFolder()); }

Shared<File> File::resolvePath(std::string_view path) const {
    return MakeShared<File>(url.Str() + "/" + std::string(path));
}

Shared<File> File::parent() const {
    const std::string folder = fs::path(url.View()).parent_path().string();
    // The parent path of "/" is "/" itself, hence the comparison. A bare name such as "a.txt" has
    // no parent either and also gives null.
    return folder.empty() || url == folder ? nullptr : MakeShared<File>(folder);
}

String File::getRelativePath(std::string_view source) const {
    std::string path(source);
    ReplaceAll(path, url.Str() + "\\", "");
    return path;
}

String File::readAllText() const {
    const std::string text = Files::Read(url.Str());
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    return std::string_view(text).substr(text.starts_with(byteOrderMark) ? byteOrderMark.size() : 0);
}

Shared<AS3Array> File::getDirectoryListing(bool returnDirectorys) const try {
    auto listing = MakeShared<AS3Array>();
    std::vector<fs::directory_entry> entries;
    for (const fs::directory_entry& entry : fs::directory_iterator(url.View())) entries.push_back(entry);
    // The iterator's order is unspecified, so sorting makes the listing repeatable.
    std::ranges::sort(entries);
    // The first pass adds the files and the second the folders: "b/", "a.txt" and "c.txt" are
    // listed as "a.txt", "c.txt", "b". A link to a folder counts as a folder.
    for (const bool isFolder : {false, true}) {
        if (isFolder && !returnDirectorys) break;
        for (const fs::directory_entry& entry : entries) {
            if (entry.is_directory() == isFolder) listing->Add(MakeShared<File>(entry));
        }
    }
    return listing;
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::createDirectory() try {
    fs::create_directories(url.View());
    // The constructor saw no folder here, so a new "x.d" was stored as a file with extension "d".
    // Without this update exists() would stay false.
    isDirectory = true;
    extension = "";
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::copyTo(const FileReference& newLocation, bool overwrite) const try {
    const std::string target = newLocation.url.Str();
    if (!isDirectory) {
        CopyFile(url.Str(), target, overwrite);
    } else {
        // fs::absolute gives a bare name such as "out" a parent, the current folder, instead of an
        // empty path.
        CopyFolder(url.Str(), fs::is_directory(target) ? target : fs::absolute(target).parent_path().string());
    }
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::copyToAsync(const FileReference& file, bool overwrite) const {
    if (dynamic_cast<const File*>(&file) == nullptr) throw Error("TODO");
    // The job gets its own copies of both paths, so neither object has to outlive this call.
    engine::Jobs::Get().Run([from = url.Str(), to = file.url.Str(), overwrite] { CopyFile(from, to, overwrite); });
}

void File::CopyFolder(const std::string& sourceDir, const std::string& destDir) try {
    // List the entries before creating anything, since the target may be inside the source.
    constexpr auto options = fs::directory_options::follow_directory_symlink;
    std::vector<fs::directory_entry> entries;
    for (const auto& entry : fs::recursive_directory_iterator(sourceDir, options)) entries.push_back(entry);
    fs::create_directories(destDir);
    for (const fs::directory_entry& entry : entries) {
        // With source "/a" and destination "/d", "/a/b/c.txt" becomes "b/c.txt" and then
        // "/d/b/c.txt".
        const std::string target = (fs::path(destDir) / entry.path().lexically_relative(sourceDir)).string();
        if (entry.is_directory()) {
            // Creates folders on their own account too, so that empty ones are copied.
            fs::create_directories(target);
        } else {
            CopyFile(entry.path().string(), target, true);
        }
    }
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::deleteFile() try {
    // exists() is false if a folder has taken the place of a file since this object was made, or
    // the other way round, and then nothing is deleted.
    if (exists()) fs::remove_all(url.View());
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::deleteDirectory(bool) try {
    // Asks the disk instead of the stored isDirectory. A file or a missing path is left alone
    // without an error.
    if (fs::is_directory(url.View())) fs::remove_all(url.View());
} catch (const fs::filesystem_error& error) {
    throw Exception(error.what());
}

void File::openWithDefaultApplication() const { Files::OpenWithDefaultProgram(url.Str()); }

void File::LookUp() {
    // With an error code, a missing or unreadable path counts as not being a folder instead of
    // throwing.
    std::error_code ignored;
    isDirectory = fs::is_directory(url.View(), ignored);
    const String fileName = name();
    const std::string_view withDot = ExtensionOf(fileName);
    if (!isDirectory && !withDot.empty()) extension = withDot.substr(1);
}

}  // namespace rail::as3r
