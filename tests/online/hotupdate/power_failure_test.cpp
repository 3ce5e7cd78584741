/*
 * Checks that an update's files are flushed to the disk before Version.cfg names the new versions.
 * The program's own syncfs and fsync note what happens and pass the call on to the kernel. The
 * test runs once for each way of downloading.
 */
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "tests/online/hotupdate/updating_game.h"

namespace {

std::function<void()> onSyncOfAll;
std::atomic<ino_t> lastSynced;

}  // namespace

// These replace the C library's, for the whole test program.
extern "C" int syncfs(int file) noexcept {
    // Runs before the real flush, so the hook sees exactly the state about to be secured.
    if (onSyncOfAll) onSyncOfAll();
    return static_cast<int>(::syscall(SYS_syncfs, file));
}
extern "C" int fsync(int file) {
    struct stat state {};
    ::fstat(file, &state);
    lastSynced = state.st_ino;
    return static_cast<int>(::syscall(SYS_fsync, file));
}

namespace rail::online {
namespace {

class SafeUpdate : public HotUpdate, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(InEachWay, SafeUpdate, testing::Bool());

TEST_P(SafeUpdate, IsOnTheDiskBeforeItsVersionIs) {
    Launch();
    if (GetParam()) UseBackgroundDownloads();
    site.Publish({.version = "1.0.1",
                  .baseVersion = "1.0.1",
                  .files = {{"all.jab", ContentSite::Archive({{"Asset/packed.asset", "1"}})}}});
    site.Publish({.version = "1.0.2", .baseVersion = "1.0.1", .files = {{"Etc/loose", "2"}}});
    std::string seen;
    onSyncOfAll = [&] {
        seen += game->Installed("Asset/packed.asset").value_or("-") + game->Installed("Etc/loose").value_or("-");
        seen += game->Versions();
    };
    EXPECT_EQ(game->Update(), "started");
    // The hook refers to locals of this test and must not outlive them.
    onSyncOfAll = nullptr;
    // One flush only, with both files present ("1" and "2") and the old versions still recorded.
    EXPECT_EQ(seen, "121.0.0\n1.0.0\n1.0.0\n");

    struct stat version {};
    ASSERT_EQ(::stat((device / "Version.cfg").c_str(), &version), 0);
    // Compares inodes, which a file keeps when it is renamed into place.
    EXPECT_EQ(lastSynced, version.st_ino);
}

}  // namespace
}  // namespace rail::online
