#include "ui/notices/notice_manager.h"

#include <gtest/gtest.h>

#include "core/routines/coroutine_manager.h"
#include "engine/net/web_request.h"
#include "engine/render/picture_file.h"
#include "engine/testing/loopback_server.h"
#include "tests/damage.h"
#include "tests/engine/net/wait_until.h"
#include "tests/ui/media_game.h"
#include "ui/notices/notice_image_cache.h"

namespace rail::ui {
namespace {

class NoticeManagerTest : public testing::Test {
protected:
    static constexpr int noPicture = 0;

    NoticeManagerTest() {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<CoroutineManager>(*bus.mainGO->GetComponent<engine::Behaviour>()));
    }
    // Pictures are told apart by their width.
    static std::string Png(int width) { return engine::EncodePng(engine::Texture2D(width, 2)); }
    template <class Condition>
    void RunUntil(const Condition& isMet) {
        EXPECT_TRUE(engine::WaitUntil([&] { return game.app.Frame(), isMet(); }));
    }
    int FetchWidth(const std::string& address, bool isNeedDown = false) {
        std::optional<int> width;
        notices->SetAsyncTexture(
            address, [&](Shared<engine::Texture2D> texture) { width = texture ? texture->Width() : noPicture; },
            isNeedDown);
        RunUntil([&] { return width.has_value(); });
        return width.value_or(-1);
    }

    MediaGame game{{}, ""};
    engine::LoopbackServer server;
    const std::string url = server.Url("/poster");
    std::unique_ptr<NoticeManager> notices = Make<NoticeManager>();
};

TEST(CachedNoticeImage, KeysStayTheSameAcrossVersions) {
    EXPECT_EQ(CachedNoticeImage::KeyOf("abc"), "1099313834");
    EXPECT_EQ(CachedNoticeImage::KeyOf(""), "371857150");
}

TEST_F(NoticeManagerTest, TextReachesTheCallbackAndFailuresAreLogged) {
    server.Serve("/news", {.body = "新线开通"});
    std::string texts;
    for (const std::string& address : {server.Url("/gone"), std::string("no address"), server.Url("/news")}) {
        notices->GetNoticeToLuaHtml(address, [&](const String& text) { texts += text.View(); });
    }
    RunUntil([&] { return !texts.empty() && game.Said("/gone") && game.Said("no address"); });
    EXPECT_EQ(texts, "新线开通");
}

TEST_F(NoticeManagerTest, APictureIsDownloadedAgainOnlyWhenAHeaderChanges) {
    struct Case {
        const char* name;
        engine::LoopbackServer::Page page;
        bool isNeedDown;
        int width;
    };
    const Case cases[] = {
        {"first request", {.body = Png(1), .headers = {{"ETag", "a"}}}, false, 1},
        {"same tag", {.body = Png(2), .headers = {{"ETag", "a"}}}, false, 1},
        {"forced", {.body = Png(2), .headers = {{"ETag", "a"}}}, true, 2},
        {"no headers", {.body = Png(3)}, false, 2},
        {"new date", {.body = Png(3), .headers = {{"ETag", "a"}, {"Last-Modified", "Monday"}}}, false, 3},
        {"server down", {.status = 500}, false, 3},
        {"failed download", {.body = Png(4), .headers = {{"ETag", "b"}}, .cutAfter = 10}, false, noPicture},
        {"retry with the same tag", {.body = Png(4), .headers = {{"ETag", "b"}}}, false, 4},
    };
    for (const Case& c : cases) {
        server.Serve("/poster", c.page);
        EXPECT_EQ(FetchWidth(c.width % 2 == 0 ? url : '"' + url + '"', c.isNeedDown), c.width) << c.name;
    }
}

TEST_F(NoticeManagerTest, ASilentServerGivesNull) {
    const int usual = std::exchange(engine::WebRequest::longestSilence, 1);
    server.Serve("/poster", {.body = Png(1), .delay = std::chrono::minutes(1)});
    EXPECT_EQ(FetchWidth(url), noPicture);
    engine::WebRequest::longestSilence = usual;
}

TEST_F(NoticeManagerTest, BadAddressesAndADamagedCacheGiveNull) {
    for (const char* address : {"", "\" \"", "no address"}) EXPECT_EQ(FetchWidth(address), noPicture) << address;

    server.Serve("/poster", {.body = Png(5)});
    const std::string file = notices->path + CachedNoticeImage::KeyOf(url);
    engine::Files::Write(file, "not a picture");
    EXPECT_EQ(FetchWidth(url), noPicture);
    EXPECT_TRUE(game.Said(file));
    EXPECT_EQ(FetchWidth(url), 5);
}

using NoticeManagerFuzz = NoticeManagerTest;

TEST_F(NoticeManagerFuzz, ADamagedPictureAlwaysCallsBackAndIsNamed) {
    Damage damage(Png(8));
    for (int i = 0; i < 60; ++i) {
        game.said.clear();
        server.Serve("/poster", {.body = damage.Next()});
        ASSERT_TRUE(FetchWidth(url, true) > 0 || game.Said(url)) << i;
    }
}

}  // namespace
}  // namespace rail::ui
