#include "core/files/zip_tool.h"

#include <zip.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <filesystem>
#include <memory>

#include "base/error/exception.h"
#include "engine/log/log.h"
#include "engine/platform/file_replacement.h"
#include "engine/platform/files.h"

namespace rail {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const std::string& what, const std::string& reason) {
    throw FormatException(what + ": " + reason);
}

class Archive {
public:
    Archive(std::string path, int flags, const std::string& password) : _path(std::move(path)) {
        int code = 0;
        _zip.reset(zip_open(_path.c_str(), flags, &code));
        if (_zip == nullptr) {
            zip_error_t error;
            zip_error_init_with_code(&error, code);
            const std::string reason = zip_error_strerror(&error);
            zip_error_fini(&error);
            Fail("the archive " + _path + " can't be opened", reason);
        }
        if (!password.empty()) Check(zip_set_default_password(Get(), password.c_str()));
    }

    zip_t* Get() const { return _zip.get(); }
    std::int64_t Count() const { return zip_get_num_entries(Get(), 0); }

    void Check(std::int64_t result) const {
        if (result < 0) Fail(_path, zip_strerror(Get()));
    }
    // Writes the added entries. If that fails, it can be tried again.
    void Finish() {
        if (Count() == 0) {
            // The library writes no file without entries. An empty archive is just its end record.
            engine::Files::Write(_path, std::string("PK\5\6").append(18, '\0'));
            return _zip.reset();
        }
        Check(zip_close(Get()));
        [[maybe_unused]] const auto* closed = _zip.release();
    }

    // The entry's path relative to the target folder, separated by "/". Folders end in "/".
    std::string EntryPath(std::int64_t index) const {
        const char* raw = zip_get_name(Get(), static_cast<zip_uint64_t>(index), 0);
        if (raw == nullptr) Fail(_path, zip_strerror(Get()));
        std::string name = raw;
        if (name.starts_with('\\')) name.erase(0, 1);  // our own archives start names with a backslash
        std::ranges::replace(name, '\\', '/');
        const fs::path path = name;
        const bool hasDrive =
            name.size() > 1 && name[1] == ':' && std::isalpha(static_cast<unsigned char>(name[0])) != 0;
        if (path.is_absolute() || hasDrive || std::ranges::find(path, "..") != path.end()) {
            Fail(_path, "the entry " + name + " would leave the target folder");
        }
        return name;
    }

    // Returns whether the entry is a file.
    bool Extract(std::int64_t index, const std::string& writePath) const {
        const std::string name = EntryPath(index);
        const std::string target = writePath + "/" + name;
        fs::create_directories(fs::path(target).parent_path());
        if (name.empty() || name.ends_with('/')) return false;

        const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> entry(
            zip_fopen_index(Get(), static_cast<zip_uint64_t>(index), 0), &zip_fclose);
        if (entry == nullptr) Fail(_path + ", " + name, zip_strerror(Get()));
        zip_stat_t announced;
        Check(zip_stat_index(Get(), static_cast<zip_uint64_t>(index), 0, &announced));
        engine::FileReplacement file(target);
        std::array<char, 1 << 15> part;  // NOLINT: filled before it is read
        zip_int64_t size = 0;
        zip_uint64_t written = 0;
        while ((size = zip_fread(entry.get(), part.data(), part.size())) > 0) {
            written += static_cast<zip_uint64_t>(size);
            if (written > announced.size) Fail(_path + ", " + name, "is longer than announced");
            file.Write({part.data(), static_cast<std::size_t>(size)});
        }
        if (size < 0) Fail(_path + ", " + name, zip_file_strerror(entry.get()));
        // The library reads some corrupt entries as empty.
        if (written != announced.size) Fail(_path + ", " + name, "ends too early");
        file.Commit(engine::Files::Flush::Later);
        return true;
    }

private:
    std::string _path;
    std::unique_ptr<zip_t, void (*)(zip_t*)> _zip{nullptr, &zip_discard};
};

}  // namespace

struct ZipWriter::Packing {
    using Paths = ZipTool::Paths;

    Archive archive;
    int level;
    bool isEncrypted;

    // Entry names start with a backslash and use it as the separator.
    void Add(const fs::path& folder, const std::string& prefix, const Paths& fileIgnoreList,
             const Paths& dirIgnoreList) const {
        std::vector<fs::path> files;
        for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
            if (!entry.is_directory()) {
                files.push_back(entry.path());
            } else if (std::ranges::find(dirIgnoreList, entry.path().string()) == dirIgnoreList.end()) {
                Add(entry.path(), prefix + "\\" + entry.path().filename().string(), fileIgnoreList, dirIgnoreList);
            }
        }
        for (const fs::path& file : files) {
            const bool isIgnored = std::ranges::find(fileIgnoreList, file.string()) != fileIgnoreList.end();
            if (isIgnored || file.native().ends_with(".zip")) continue;
            AddFile(file, prefix + "\\" + file.filename().string());
        }
    }

private:
    void AddFile(const fs::path& file, const std::string& name) const {
        zip_source_t* source = zip_source_file(archive.Get(), file.c_str(), 0, -1);
        const zip_int64_t index =
            source == nullptr ? -1 : zip_file_add(archive.Get(), name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0) zip_source_free(source);
        archive.Check(index);
        const auto added = static_cast<zip_uint64_t>(index);
        archive.Check(zip_set_file_compression(archive.Get(), added, level == 0 ? ZIP_CM_STORE : ZIP_CM_DEFLATE,
                                               static_cast<zip_uint32_t>(level)));
        archive.Check(zip_file_set_mtime(archive.Get(), added, std::time(nullptr), 0));
        if (isEncrypted) archive.Check(zip_file_set_encryption(archive.Get(), added, ZIP_EM_TRAD_PKWARE, nullptr));
    }
};

ZipWriter::ZipWriter(const std::string& zipPath, int level, const std::string& password) {
    if (level < 0 || level > 9) throw OutOfRangeException("the level " + std::to_string(level) + " isn't 0 to 9");
    _packing = std::make_unique<Packing>(Packing{.archive = Archive(zipPath, ZIP_CREATE | ZIP_TRUNCATE, password),
                                                 .level = level,
                                                 .isEncrypted = !password.empty()});
}

ZipWriter::~ZipWriter() = default;

void ZipWriter::Close() {
    if (_packing) _packing->archive.Finish();
    _packing = nullptr;
}

void ZipTool::ZipDirectory(const std::string& filePath, const std::string& zipPath, int level,
                           const std::string& password, const Paths& fileIgnoreList, const Paths& dirIgnoreList) {
    try {
        ZipWriter writer(zipPath, level, password);
        ZipSub(filePath, "", writer, fileIgnoreList, dirIgnoreList);
        writer.Close();
    } catch (const std::exception& error) {
        engine::Log::Error(std::string("Exception during processing ") + error.what());
    }
}

void ZipTool::ZipSub(const std::string& directoryPath, const std::string& dirName, ZipWriter& s,
                     const Paths& fileIgnoreList, const Paths& dirIgnoreList) {
    if (!s._packing) throw InvalidOperationException("can't add " + directoryPath + " to a closed archive");
    s._packing->Add(directoryPath, dirName, fileIgnoreList, dirIgnoreList);
}

void ZipTool::UnZip(const std::string& zipPath, const std::string& writePath, const std::string& password,
                    const std::function<void()>& callBack, const Progress& getProgressFunc) {
    const Archive archive(zipPath, ZIP_RDONLY, password);
    fs::create_directories(writePath);
    const auto total = static_cast<std::int32_t>(archive.Count());
    std::int32_t count = 0;
    for (std::int32_t i = 0; i < total; ++i) {
        if (archive.Extract(i, writePath) && (++count, getProgressFunc)) getProgressFunc(total, count);
    }
    if (callBack) callBack();
}

engine::Routine ZipTool::UnZipByCoroutine(std::string zipPath, std::string writePath, std::string password,
                                          std::function<void()> callBack, std::function<void()> failCallback,
                                          Progress getProgressFunc) {
    const Archive archive(zipPath, ZIP_RDONLY, password);
    fs::create_directories(writePath);
    const auto total = static_cast<std::int32_t>(archive.Count());
    std::int32_t count = 0;
    bool hasFailed = false;
    for (std::int32_t i = 0; i < total; ++i) {
        try {
            if (archive.Extract(i, writePath) && (++count, getProgressFunc)) getProgressFunc(total, count);
        } catch (const std::exception& error) {
            engine::Log::Warning(error.what());
            hasFailed = true;
            if (failCallback) failCallback();
        }
        co_await engine::NextFrame();
    }
    if (!hasFailed && callBack) callBack();
    co_await engine::NextFrame();
}

std::int64_t ZipTool::GettZipSize(const std::string& filePath) { return Archive(filePath, ZIP_RDONLY, "").Count(); }

}  // namespace rail
