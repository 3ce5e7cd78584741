#include <fnmatch.h>

#include <algorithm>
#include <filesystem>
#include <regex>

#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "engine/log/log.h"
#include "framework/io/utils_io.h"

namespace rail {

namespace fs = std::filesystem;
using engine::Log;

namespace {

// Tool files. The unescaped dot matches any character before the extension.
const std::vector<std::string> fileExcludes{"^.*.meta$", "^.*.mdown$", "^.*.pdf$", ".ds_store", "makefile", "readme"};
constexpr std::string_view toolFolders[] = {"/.git", "/.idea", "/.svn", "/.vs", "/.vscode"};

bool IsInPackage(std::string_view dir) {
    return dir.starts_with("jar:file://") || dir.find("/base.apk!/") != dir.npos || dir.find("/base.apk/") != dir.npos;
}

std::regex ExpressionOf(const std::vector<std::string>& excludes) {
    std::string all;
    for (const std::string& exclude : excludes) all += (all.empty() ? "" : "|") + exclude;
    return std::regex(all);
}

bool IsVersionControls(std::string_view path) {
    return path.find("/.svn/") != path.npos || path.find("\\.svn\\") != path.npos;
}

}  // namespace

bool UtilsIo::CheckAndCreateDir(const std::string& iDir) {
    std::error_code error;
    fs::create_directories(iDir, error);
    return fs::is_directory(iDir, error);
}

bool UtilsIo::CheckAndCreateDirByFullDir(const std::string& iDir) {
    if (iDir.empty()) {
        Log::Error("UtilsIo::CheckAndCreateDirByFullDir():The dir is null or empty!");
        return false;
    }
    if (!IsInPackage(iDir)) return CheckAndCreateDir(iDir);
    Log::Warning("UtilsIo::CheckAndCreateDirByFullDir():Make sure the dir is exit!(Dir:" + iDir + ")");
    return true;
}

String UtilsIo::GetFileDirByPath(const std::string& iFilePath, bool iExistCheck, char iDirSeparatorChar) {
    if (iFilePath.empty()) return nullptr;
    if (fs::is_directory(iFilePath)) return iFilePath;
    const std::string dir = iFilePath.substr(0, iFilePath.rfind(iDirSeparatorChar));
    if (iExistCheck && !CheckAndCreateDirByFullDir(dir))
        Log::Error("UtilsIo():GetFileDirByPath():Failed!(Dir:" + dir + ")");
    return dir;
}

String UtilsIo::GetDirName(const std::string& iDir, String& oParentDir, bool iExistCheck) {
    oParentDir = nullptr;
    const std::string dir = WithSlashes(iDir);
    if (dir.empty() || (iExistCheck && !fs::is_directory(dir))) return nullptr;
    const std::size_t slash = dir.rfind('/');
    if (slash == dir.npos) return dir;
    oParentDir = dir.substr(0, slash);
    return dir.substr(slash + 1);
}

bool UtilsIo::DefaultDirFilter(const std::string& iDir, std::string& oAssetDir) {
    const std::string lowered = ToLowerAscii(iDir);
    const bool isTools =
        std::ranges::any_of(toolFolders, [&](auto name) { return lowered.find(name) != lowered.npos; });
    String assetDir;
    if (isTools || !IsAssetPath(iDir, assetDir)) return false;
    oAssetDir = assetDir.Str();
    return true;
}

std::vector<std::string> UtilsIo::GetAllDirectories(const std::string& iDir, const DirFilter& iDirFilter,
                                                    bool iIsTopDirOnly) {
    std::vector<std::string> found;
    if (!fs::is_directory(iDir)) return found;
    try {
        for (const fs::directory_entry& entry : fs::directory_iterator(iDir)) {
            std::string dir;
            if (!entry.is_directory() || !iDirFilter(entry.path().string(), dir)) continue;
            found.push_back(dir);
            if (iIsTopDirOnly) continue;
            // Recurse by the real path: the filter's name for it may not exist on disk.
            const auto below = GetAllDirectories(entry.path().string(), iDirFilter, false);
            found.insert(found.end(), below.begin(), below.end());
        }
    } catch (const fs::filesystem_error& error) {
        if (error.code() != std::errc::no_such_file_or_directory) throw;
        Log::Error(Format("GetAllChildDirectoriesForAbBuild() Failed!(dir:{0} detail:{1})", iDir, error.what()));
    }
    return found;
}

std::vector<std::string> UtilsIo::GetAllFiles(const std::string& iDir, SearchOptions iSearchOptions,
                                              const std::string& iSearchPattern,
                                              const std::vector<std::string>& iExcludes) {
    std::vector<std::string> found;
    if (IsVersionControls(iDir) || !fs::is_directory(iDir)) return found;
    const std::regex excludes = ExpressionOf(iExcludes.empty() ? fileExcludes : iExcludes);
    const bool takesAll = iSearchPattern.empty() || iSearchPattern == "*.*";
    try {
        for (auto entry = fs::recursive_directory_iterator(fs::absolute(iDir));
             entry != fs::recursive_directory_iterator(); ++entry) {
            if (iSearchOptions == SearchOptions::TopDirectoryOnly) entry.disable_recursion_pending();
            const std::string path = VerifyPath(entry->path().string());
            const std::string lowered = ToLowerAscii(path);
            const bool fits = takesAll || ::fnmatch(iSearchPattern.c_str(), entry->path().filename().c_str(), 0) == 0;
            if (!entry->is_regular_file() || !fits || IsVersionControls(lowered) ||
                std::regex_search(lowered, excludes))
                continue;
            String assetPath;
            found.push_back(IsAssetPath(path, assetPath) ? assetPath.Str() : path);
        }
    } catch (const fs::filesystem_error& error) {
        if (error.code() != std::errc::no_such_file_or_directory) throw;
        Log::Error(Format("UtilsIo::GetAllFiles():Failed!(Dir:{0} SearchPattern:{1} detail:{2})", iDir, iSearchPattern,
                          error.what()));
    }
    return found;
}

}  // namespace rail
