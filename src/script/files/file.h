#pragma once

#include <filesystem>
#include <string_view>

#include "script/files/file_reference.h"

namespace rail::as3r {

class AS3Array;

// A path may begin with "app:/", the program's own folder, or "app-storage:/", its folder among the
// user's data, and may have slashes of either kind. What the machine refuses throws with its reason.
class File : public FileReference {
public:
    File() = default;
    explicit File(std::string_view path);  // throws Argument for an empty one
    explicit File(const std::filesystem::directory_entry& entry);

    static const std::string& app_pre_path();  // these two end with "/"
    static const std::string& app_storage_pre_path();
    static std::string getTrueUrl(std::string_view path);
    static Shared<File> applicationDirectory();
    static Shared<File> applicationStorageDirectory();
    static Shared<File> cacheDirectory();
    static Shared<File> documentsDirectory() { return cacheDirectory(); }
    static Shared<File> desktopDirectory();

    Shared<File> resolvePath(std::string_view path) const;  // below this one
    Shared<File> parent() const;                            // null for none
    String getRelativePath(std::string_view source) const;  // takes this path and a backslash out of the other
    String readAllText() const;
    Shared<AS3Array> getDirectoryListing(bool returnDirectorys) const;  // of files, then of folders, by name

    void createDirectory();  // with those above it
    // Replaces a file only if told to, else throws. A folder's content goes into a folder that is there,
    // else into the one that the new location lies in.
    void copyTo(const FileReference& newLocation, bool overwrite) const;
    void copyToAsync(const FileReference& file, bool overwrite) const;  // nobody hears when it is done
    static void CopyFolder(const std::string& sourceDir, const std::string& destDir);
    void deleteFile();                                   // a folder too
    void deleteDirectory(bool deleteDirectoryContents);  // always with its content
    void openWithDefaultApplication() const;
    void browseForDirectory(const Value&) {}  // these two do nothing
    void browseForOpen(const Value&, const Value&) {}

    // Scripts may ask for these. Nothing sets them.
    bool downloaded = false, isHidden = false, isPackage = false, isSymbolicLink = false;
    String lineEnding;

private:
    void LookUp();
};

}  // namespace rail::as3r
