#include "ui/localisation/translate_manager.h"

#include <gtest/gtest.h>

#include "core/files/file_tool.h"
#include "engine/render/mesh_renderer.h"
#include "tests/ui/media_game.h"
#include "ui/localisation/translated_resources.h"

namespace rail::ui {
namespace {

class TranslateManagerTest : public testing::Test {
protected:
    TranslateManagerTest() {
        engine::Files::Write(game.folder / "packaged/Translate/en/TextResPack", "ui/sign\r\n\nboth\nwall");
        engine::Files::Write(game.folder / "packaged/Translate/jp/SVResPack", "both\n");
        CBus::Instance().RegManager(Make<TranslateManager>());
        CBus::Instance().InitParams();
    }
    static TranslateManager& Translations() { return CBus::Instance().Get<TranslateManager>(); }
    static std::string Mapped(std::string_view path) {
        const TranslateFileInfo* mapped = Translations().MapResPath(path);
        return mapped == nullptr ? "unchanged" : mapped->path.Str();
    }

    MediaGame game{{{"Wall.mat", "{}"}, {"Translate/en/wall.mat", "{}"}}, ""};
};

TEST_F(TranslateManagerTest, ListedPathsMapIntoTheLanguagesFolderVoicesFirst) {
    GameSetting::Instance().currentTextLanguage = "en";
    Translations().SetTextLanguage("en");
    Translations().SetSVLanguage("jp");
    Translations().resMapCacheCap = 3;  // thins the cache along the way
    for (int round = 0; round < 3; ++round) {
        EXPECT_EQ(Mapped("UI\\Sign"), "Translate/en/ui/sign");
        EXPECT_EQ(Mapped("ui/sign"), "Translate/en/ui/sign");
        EXPECT_EQ(Mapped("Both"), "Translate/jp/both");
        EXPECT_EQ(Mapped("UI/Other"), "unchanged");
    }
    EXPECT_FALSE(Translations().MapResPath("ui/sign")->isDefaultLanguage);

    Translations().SetTextLanguage("fr");  // has no list
    EXPECT_EQ(Mapped("ui/sign"), "unchanged");
    EXPECT_EQ(Mapped("both"), "Translate/jp/both");
}

TEST_F(TranslateManagerTest, ABackgroundGetsTheTranslatedMaterial) {
    const std::string key = "#test";
    const auto* translated = game.resources().GetRes<engine::Material>("Translate/en/wall", key);
    ASSERT_NE(translated, nullptr);
    Translations().SetTextLanguage("en");
    engine::GameObject& wall = engine::GameObject::Create("Wall");
    const auto& renderer = wall.AddComponent<engine::MeshRenderer>();
    wall.AddComponent<TranslateBG>().materialPath = "Wall";
    game.app.Frame();
    EXPECT_EQ(renderer.SharedMaterial().Get(), translated);
}

TEST_F(TranslateManagerTest, ADownloadIsPolledUntilItFinishes) {
    struct Update final : ResourceUpdate {
        explicit Update(std::function<void()>& slot) : finish(slot) {}
        void Start(std::function<void()> onFinished) override { finish = std::move(onFinished); }
        Progress Poll() override { return {.status = "loading", .percent = ++polls}; }
        void Cancel() override {}
        std::function<void()>& finish;
        float polls = 0;
    };
    TranslateManager& translations = Translations();
    std::string calls;
    translations.StartDownloadRes(true, true, [&] { calls += "offline "; });
    EXPECT_FALSE(translations.isDownloading);

    std::function<void()> finish;
    translations.createUpdate = [&] { return std::make_unique<Update>(finish); };
    translations.StartDownloadRes(true, false, [&] {
        calls += "first ";
        translations.StartDownloadRes(true, false, [&] { calls += "next "; });
    });
    translations.StartDownloadRes(true, false, [&] { calls += "ignored "; });
    for (int step = 0; step < 31; ++step) game.app.Step();
    EXPECT_EQ(translations.progress, 2);
    std::exchange(finish, nullptr)();
    EXPECT_TRUE(translations.isDownloading);
    game.app.Step();
    finish();
    EXPECT_FALSE(translations.isDownloading);
    EXPECT_EQ(calls, "offline first next ");

    translations.CancelDownload();
    EXPECT_FALSE(FileTool::isDownloadAbort) << "that would end the scripts' downloads";
}

TEST_F(TranslateManagerTest, ADownloadThatCannotStartDoesNotBlockTheNext) {
    struct Broken final : ResourceUpdate {
        void Start(std::function<void()>) override { throw MissingKeyException("no screen"); }
        Progress Poll() override { return {}; }
        void Cancel() override {}
    };
    Translations().createUpdate = [] { return std::make_unique<Broken>(); };
    EXPECT_THROW(Translations().StartDownloadRes(true, true, nullptr), Exception);
    EXPECT_FALSE(Translations().isDownloading);
}

}  // namespace
}  // namespace rail::ui
