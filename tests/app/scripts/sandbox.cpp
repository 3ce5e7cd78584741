/*
 * Runs work in a forked child that gives up its right to write elsewhere or open sockets, and
 * reports how it ended. The child sends its steps and error output to two files, which the parent
 * reads after waiting for it. Those files lie outside the folder that the work may change and are
 * opened before the restrictions apply. Each step restarts an alarm, so a hang ends the child by a
 * signal.
 */
#include "tests/app/scripts/sandbox.h"

#include <fcntl.h>
#include <linux/filter.h>
#include <linux/landlock.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/testing/temp_folder.h"
#include "tests/memory_limit.h"

namespace rail {

namespace {

constexpr std::size_t reportedBytes = 1500;  // of the steps
constexpr std::size_t reportedErrorBytes = 12000;
constexpr std::size_t childMemory = std::size_t{3} << 30;
constexpr rlim_t largestFile = rlim_t{16}
                               << 20;  // or a script that copies the build folder takes longer than a step may

// Meant for the child: _exit ends it at once, without running destructors or exit handlers copied
// from the test process.
void Require(bool isDone, const char* what) {
    if (isDone) return;
    std::perror(what);
    _exit(EXIT_FAILURE);
}

// Returns the supported version, or -1 if the kernel has no Landlock.
long LandlockVersion() { return syscall(SYS_landlock_create_ruleset, nullptr, 0, LANDLOCK_CREATE_RULESET_VERSION); }

void AllowWritingOnlyBelow(const std::string& folder) {
    constexpr std::uint64_t reading =
        LANDLOCK_ACCESS_FS_EXECUTE | LANDLOCK_ACCESS_FS_READ_FILE | LANDLOCK_ACCESS_FS_READ_DIR;
    // Version 2 knows 14 rights, which gives bits 0 to 13, and version 3 adds bit 14. The kernel
    // rejects a rule set that names a right it doesn't know.
    const std::uint64_t all = (std::uint64_t{1} << (LandlockVersion() >= 3 ? 15 : 14)) - 1;  // 3 adds truncation
    landlock_ruleset_attr rules{};
    // Rights left out of this mask are not restricted, so reading and executing remain possible
    // outside the folder.
    rules.handled_access_fs = all & ~reading;
    const long set = syscall(SYS_landlock_create_ruleset, &rules, sizeof(rules), 0);
    const landlock_path_beneath_attr below{.allowed_access = rules.handled_access_fs,
                                           .parent_fd = open(folder.c_str(), O_PATH)};
    Require(set >= 0 && syscall(SYS_landlock_add_rule, set, LANDLOCK_RULE_PATH_BENEATH, &below, 0) == 0 &&
                syscall(SYS_landlock_restrict_self, set, 0) == 0,
            "Landlock");
}

void ForbidSockets() {
    // Loads the number of the system call. If it is `socket`, the next step returns EACCES to the
    // caller, otherwise the jump skips one step and the call goes ahead.
    sock_filter steps[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_socket, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EACCES),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog filter{.len = std::size(steps), .filter = steps};
    Require(prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0, "seccomp");
}

void Confine(const std::string& folder) {
    namespace fs = std::filesystem;
    fs::create_directories(folder);
    // `content` is relative to the old working directory, so it must be copied before the
    // directory changes.
    fs::copy("content", folder + "/content", fs::copy_options::recursive);
    fs::current_path(folder);
    setenv("TMPDIR", folder.c_str(), 1);
    const rlimit noCoreFile{};
    setrlimit(RLIMIT_CORE, &noCoreFile);
    const rlimit smallFiles{largestFile, largestFile};
    setrlimit(RLIMIT_FSIZE, &smallFiles);
    signal(SIGXFSZ, SIG_IGN);  // writing beyond the limit fails, as on a full disk
    // An unprivileged process must set this before the kernel accepts its Landlock rules or its
    // seccomp filter.
    Require(prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0, "prctl");
    AllowWritingOnlyBelow(folder);
    ForbidSockets();
}

// The last whole lines of a file.
std::string TailOf(const std::string& path, std::size_t size) {
    std::ifstream file(path);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    // Skips ahead to the first line break in the last `size` bytes and starts after it. For 2000
    // bytes and a size of 1500, the search begins at 500.
    return text.size() <= size ? text : text.substr(text.find('\n', text.size() - size) + 1);
}

}  // namespace

// The smallest mask used for the rules has 14 rights, which version 1 would refuse.
bool Sandbox::IsAvailable() { return LandlockVersion() >= 2; }

std::string Sandbox::Run(std::chrono::seconds stepLimit, const std::function<void(const Announce&)>& work) {
    const engine::TempFolder folder;
    // Empties the output buffers first, or the child would inherit pending text and could print it
    // again.
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child < 0) return "can't start a process";
    if (child == 0) {
        const auto create = [&](const char* name) { return open((folder / name).c_str(), O_WRONLY | O_CREAT, 0600); };
        const int steps = create("steps"), errors = create("errors");
        dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
        dup2(errors, STDERR_FILENO);
        [&]() noexcept {  // an exception must not return to the test
            Confine(folder / "root");
            const MemoryLimit limit(childMemory);
            work([&](std::string_view step) {
                // No handler is installed here, so the signal kills a child that announces no
                // further step in time. A limit of 0 would switch the alarm off.
                alarm(static_cast<unsigned>(stepLimit.count()));
                dprintf(steps, "%.*s\n", static_cast<int>(step.size()), step.data());
                // Keeps the error output of the current step only. Standard error shares this file
                // position, so without the rewind its next write would leave a gap at the start.
                Require(ftruncate(errors, 0) == 0 && lseek(errors, 0, SEEK_SET) == 0, "clearing the error output");
            });
        }();
        // Leaves without destroying `folder`, which the parent still has to read.
        _exit(EXIT_SUCCESS);
    }
    int status = 0;
    waitpid(child, &status, 0);
    if (status == 0) return "";
    const std::string end = !WIFSIGNALED(status)          ? "Failed"
                            : WTERMSIG(status) == SIGALRM ? "Hung"
                                                          : strsignal(WTERMSIG(status));
    return end + " in the last of these steps:\n" + TailOf(folder / "steps", reportedBytes) + "Error output:\n" +
           TailOf(folder / "errors", reportedErrorBytes);
}

}  // namespace rail
