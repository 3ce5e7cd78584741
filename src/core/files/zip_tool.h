#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "engine/time/routine.h"

namespace rail {

// A zip archive that is being written. Its file appears with `Close`. Levels go from 0 to 9.
class ZipWriter final : public Object {
public:
    ZipWriter(const std::string& zipPath, int level, const std::string& password = "");
    ~ZipWriter() override;
    void Close();

private:
    friend class ZipTool;
    struct Packing;
    std::unique_ptr<Packing> _packing;  // null once it is closed
};

// Zip archives and gzip streams. Entries that would land outside the target folder are rejected. A password applies to
// all entries; empty means unencrypted.
class ZipTool {
public:
    // `total` counts all entries, including folders; `count` is the files written so far.
    using Progress = std::function<void(std::int32_t total, std::int32_t count)>;
    using Paths = std::vector<std::string>;

    // Skips archives, and the files and folders whose full paths are in the ignore lists. Errors are logged.
    static void ZipDirectory(const std::string& filePath, const std::string& zipPath, int level,
                             const std::string& password = "", const Paths& fileIgnoreList = {},
                             const Paths& dirIgnoreList = {});
    // Adds one folder's content under the prefix `dirName`. Throws on errors.
    static void ZipSub(const std::string& directoryPath, const std::string& dirName, ZipWriter& s,
                       const Paths& fileIgnoreList = {}, const Paths& dirIgnoreList = {});
    // Throws at the first corrupt or rejected entry.
    static void UnZip(const std::string& zipPath, const std::string& writePath, const std::string& password,
                      const std::function<void()>& callBack = {}, const Progress& getProgressFunc = {});
    // Extracts one entry per frame. Calls `failCallback` for each failed entry, and `callBack` only if all succeeded.
    static engine::Routine UnZipByCoroutine(std::string zipPath, std::string writePath, std::string password,
                                            std::function<void()> callBack, std::function<void()> failCallback,
                                            Progress getProgressFunc);
    static std::int64_t GettZipSize(const std::string& filePath);  // entries, not bytes

    static std::string Compress(std::string_view bytes);
    static std::string Decompress(std::string_view bytes);
};

}  // namespace rail
