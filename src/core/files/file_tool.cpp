#include "core/files/file_tool.h"

#include <fcntl.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <iterator>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/path.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/platform/open_file.h"
#include "engine/time/callback.h"
#include "engine/time/jobs.h"
#include "engine/time/main_queue.h"

namespace rail {

namespace fs = std::filesystem;
using engine::Log;

namespace {

struct SizeUnit {
    std::uint64_t from, size;
    const char* name;
};
// The thresholds are decimal, the units binary.
constexpr SizeUnit sizeUnits[] = {
    {.from = 1'000'000'000, .size = 1 << 30, .name = "GB"},
    {.from = 1'000'000, .size = 1 << 20, .name = "MB"},
    {.from = 0, .size = 1 << 10, .name = "KB"},
};

// Modes that neither truncate nor append overwrite the file from its start.
int OpenFlagsOf(FileMode mode) {
    switch (mode) {
        case FileMode::CreateNew: return O_CREAT | O_EXCL;
        case FileMode::OpenOrCreate: return O_CREAT;
        case FileMode::Truncate: return O_TRUNC;
        case FileMode::Append: return O_CREAT | O_APPEND;
        default: return 0;
    }
}

std::string FolderOf(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    if (slash == std::string::npos) throw ArgumentException("the path \"" + path + "\" names no folder");
    return path.substr(0, slash);
}

// Without the dot. A path that has no dot is returned whole.
std::string_view AfterLastDot(std::string_view path) { return path.substr(path.rfind('.') + 1); }

void MakeFolder(const std::string& folder) {
    if (!folder.empty()) fs::create_directories(folder);
}

struct CopyPlan {
    std::vector<std::string> folders;  // in the target, parents first
    std::vector<FileTool::FileCopyVO> files;
};

// Plan the whole copy before creating anything, since the target may be inside the source.
void AddTo(CopyPlan& plan, const std::string& source, const std::string& target,
           std::initializer_list<std::string_view> leftOut) {
    plan.folders.push_back(target);
    for (const fs::directory_entry& entry : fs::directory_iterator(source)) {
        const std::string path = entry.path().string();
        const std::string name = entry.path().filename().string();
        if (entry.is_directory()) {
            if (name != ".idea") AddTo(plan, path, target + "/" + name, leftOut);
        } else if (std::ranges::find(leftOut, AfterLastDot(path)) == leftOut.end()) {
            plan.files.push_back({path, target});
        }
    }
}

// Creates the target's folders and returns the files to copy.
std::vector<FileTool::FileCopyVO> PrepareCopy(const std::string& iSourcePath, const std::string& iDestPath,
                                              std::initializer_list<std::string_view> leftOut) {
    const std::string source = WithSlashes(iSourcePath);
    CopyPlan plan;
    if (fs::is_directory(source)) {
        AddTo(plan, source, WithSlashes(iDestPath), leftOut);
    } else {
        Log::Error("原文件夹不存在:" + iSourcePath);
    }
    for (const std::string& folder : plan.folders) MakeFolder(folder);
    return std::move(plan.files);
}

void CopyInto(const std::string& file, const std::string& folder) {
    fs::copy_file(file, folder + "/" + fs::path(file).filename().string(), fs::copy_options::overwrite_existing);
}

}  // namespace

std::optional<FileTool::Bytes> FileTool::Read(const std::string& path) {
    return engine::Files::Find(WithSlashes(path));
}

void FileTool::ReadAsync(const std::string& path, std::function<void(std::optional<Bytes>)> callBack) {
    if (!fs::exists(WithSlashes(path))) {
        callBack(std::nullopt);
        return;
    }
    engine::Jobs::Get().Run([path, call = std::move(callBack)] {
        auto bytes = std::make_shared<std::optional<Bytes>>();
        engine::Callback::Run([&] { *bytes = Read(path); });
        engine::MainQueue::Get().Post([call, bytes] { call(std::move(*bytes)); });
    });
}

void FileTool::WriteAsync(const std::string& path, Bytes bytes, std::function<void()> callBack,
                          std::function<void(const std::string& reason)> failCallBack) {
    engine::Jobs::Get().Run(
        [path, content = std::move(bytes), call = std::move(callBack), fail = std::move(failCallBack)] {
            try {
                Write(path, content);
            } catch (const std::exception& error) {
                if (fail) engine::MainQueue::Get().Post([fail, reason = std::string(error.what())] { fail(reason); });
                throw;
            }
            if (call) engine::MainQueue::Get().Post(call);
        });
}

void FileTool::Write(const std::string& path, std::string_view bytes, FileMode mode) {
    const std::string name = WithSlashes(path);
    MakeFolder(FolderOf(name));
    if (mode == FileMode::Create) return engine::Files::Write(name, bytes, engine::Files::Flush::Later);
    engine::OpenFile file(name, O_WRONLY | OpenFlagsOf(mode));
    if (!file.IsOpen() || !file.Write(bytes) || !file.Close()) {
        throw Exception("can't write " + name + ": " + std::strerror(errno));
    }
}

void FileTool::CreateDirectory(const std::string& path) { MakeFolder(WithSlashes(path)); }

void FileTool::CopyFile(const std::string& iSourcePath, const std::string& iDestPath) {
    const std::string source = WithSlashes(iSourcePath);
    if (!fs::is_regular_file(source)) {
        Log::Error("原文件不存在:" + iSourcePath);
        return;
    }
    const std::string folder = WithSlashes(iDestPath);
    MakeFolder(folder);
    CopyInto(source, folder);
}

void FileTool::CopyFolder(const std::string& iSourcePath, const std::string& iDestPath) {
    for (const FileCopyVO& file : PrepareCopy(iSourcePath, iDestPath, {"meta", "manifest"})) {
        CopyInto(file.sourceFilePath, file.destFolderPath);
    }
}

void FileTool::GetCopyFileList(const std::string& iSourcePath, const std::string& iDestPath,
                               std::vector<FileCopyVO>& tList) {
    std::ranges::move(PrepareCopy(iSourcePath, iDestPath, {"meta"}), std::back_inserter(tList));
}

void FileTool::CutFile(const std::string& iSourcePath, const std::string& iDestPath) {
    CopyFile(iSourcePath, iDestPath);
    DeleteFile(iSourcePath);
}

void FileTool::CutFolder(const std::string& iSourcePath, const std::string& iDestPath) {
    const std::vector<FileCopyVO> files = PrepareCopy(iSourcePath, iDestPath, {"meta", "manifest"});
    for (const FileCopyVO& file : files) CopyInto(file.sourceFilePath, file.destFolderPath);
    // Remove only the copied files, then any empty folders, deepest first.
    for (const FileCopyVO& file : files) fs::remove(file.sourceFilePath);
    const std::string source = WithSlashes(iSourcePath);
    if (!fs::is_directory(source)) return;
    std::vector<fs::path> folders{source};
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(source)) {
        if (entry.is_directory()) folders.push_back(entry.path());
    }
    for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder) {
        if (fs::is_empty(*folder)) fs::remove(*folder);
    }
}

void FileTool::DeleteFile(const std::string& iSourcePath, const std::function<void()>& callback) {
    const std::string file = WithSlashes(iSourcePath);
    if (!fs::is_directory(file) && fs::remove(file) && callback) callback();
}

void FileTool::DeleteFolder(const std::string& iSourcePath) {
    const std::string folder = WithSlashes(iSourcePath);
    if (!fs::is_directory(folder)) return Log::Warning("要删除的文件夹不存在:" + iSourcePath);
    fs::remove_all(folder);
}

void FileTool::CleanDirectory(const std::string& dir) {
    const std::string folder = WithSlashes(dir);
    if (!fs::is_directory(folder)) return;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) fs::remove_all(entry.path());
}

std::string FileTool::GetFileSizeStr(std::uint64_t length) {
    const SizeUnit& unit = *std::ranges::find_if(sizeUnits, [&](const SizeUnit& u) { return length >= u.from; });
    const std::uint64_t hundredths = length * 100 / unit.size;
    return Format("{0}.{1:D2}{2}", hundredths / 100, hundredths % 100, unit.name);
}

}  // namespace rail
