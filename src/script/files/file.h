#pragma once

#include <filesystem>
#include <string_view>

#include "script/files/file_reference.h"

namespace rail::as3r {

class AS3Array;

// A path may start with "app:/" (the application folder) or "app-storage:/" (its user data folder), and may use either
// slash. I/O errors throw.
class File : public FileReference {
public:
    File() = default;
    explicit File(std::string_view path);  // throws ArgumentException if empty
    explicit File(const std::filesystem::directory_entry& entry);

    static const std::string& app_pre_path();  // these two end with "/"
    static const std::string& app_storage_pre_path();
    static std::string getTrueUrl(std::string_view path);
    static Shared<File> applicationDirectory();
    static Shared<File> applicationStorageDirectory();
    static Shared<File> cacheDirectory();
    static Shared<File> documentsDirectory() { return cacheDirectory(); }
    static Shared<File> desktopDirectory();

    Shared<File> resolvePath(std::string_view path) const;  // relative to this one
    Shared<File> parent() const;                            // null at the root
    String getRelativePath(std::string_view source) const;  // removes this path and a backslash from `source`
    String readAllText() const;
    Shared<AS3Array> getDirectoryListing(bool returnDirectorys) const;  // files, then folders, each sorted by name

    void createDirectory();  // also creates the parents
    // Throws if the target exists, unless `overwrite` is set. A folder's contents go into the target if that is an
    // existing folder, else into its parent.
    void copyTo(const FileReference& newLocation, bool overwrite) const;
    void copyToAsync(const FileReference& file, bool overwrite) const;  // there is no completion event
    static void CopyFolder(const std::string& sourceDir, const std::string& destDir);
    void deleteFile();                                   // also deletes a folder
    void deleteDirectory(bool deleteDirectoryContents);  // always recursive
    void openWithDefaultApplication() const;
    void browseForDirectory(const Value&) {}  // these two do nothing
    void browseForOpen(const Value&, const Value&) {}

    // Scripts may read these, but nothing sets them.
    bool downloaded = false, isHidden = false, isPackage = false, isSymbolicLink = false;
    String lineEnding;

private:
    void LookUp();
};

}  // namespace rail::as3r
