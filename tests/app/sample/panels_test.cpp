#include <gtest/gtest.h>

#include <functional>

#include "base/registry/class_registry.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/pointer_util.h"
#include "engine/input/input.h"
#include "engine/lua/environment.h"
#include "engine/media/audio.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/loopback_server.h"
#include "engine/testing/pointer_script.h"
#include "engine/tween/tweens.h"
#include "engine/ui/image.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/held_assets.h"
#include "tests/engine/net/wait_until.h"
#include "tests/online/hotupdate/updating_game.h"
#include "ui/audio/sound_manager.h"
#include "ui/components/ui_base.h"
#include "ui/components/ui_btn.h"
#include "ui/panels/component_prefixes.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/script_generator.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {
namespace {

class SamplePanels : public testing::Test {
protected:
    StartedGame game;
    CBus& bus = game.Start();
    UIManager& ui = bus.Get<UIManager>();
};

TEST_F(SamplePanels, EveryPrefixNamesAComponentThatScriptsCanUse) {
    for (const ComponentPrefix& row : ComponentPrefixes()) {
        const Class* type = ClassRegistry::Get().Find(row.className);
        EXPECT_TRUE(type != nullptr && type->IsA(ClassIn(slotOf<UIBase>))) << row.prefix;
    }
}

TEST_F(SamplePanels, TheBagsScriptsMatchItsTemplates) {
    const engine::TempFolder project;
    engine::Application::Get().dataPath = project.path;
    for (const std::string name : {"Bag", "BagItem", "BagHint"}) {
        const LuaBehaviour* panel = ui.InstantiateNewUI("UI/Bag/" + name);
        ASSERT_NE(panel, nullptr) << game.faults;
        const std::string view = Format("Script/UI{0}/UI{0}View.lua", name);
        const std::string handlers = Format("Script/UI{0}/UI{0}ViewFunction.lua", name);
        FileTool::Write(project / ("GameRes/" + handlers), FileTool::Read(game.packaged / handlers).value());
        GeneratePanelScripts(panel->Owner());
        for (const std::string& module : {view, handlers}) {
            std::string generated = FileTool::Read(project / ("GameRes/" + module)).value();
            std::erase(generated, '\r');
            EXPECT_EQ(FileTool::Read(game.packaged / module).value(), generated);
        }
    }
}

TEST_F(SamplePanels, AThousandOpeningsWithSoundsLeaveNothingBehind) {
    auto& sounds = bus.Get<SoundManager>();
    const auto visitMainScene = [&] {
        bus.ChangeScene("Main");
        EXPECT_TRUE(game.Reach("Main"));
        for (int round = 0; round < 34; ++round) {
            ui.Open("UI/Bag/Bag");
            ui.Open("UI/Bag/BagItem", "7");
            ui.Open("UI/Bag/BagHint", "7");
            sounds.PlayUISound(UISoundType::BtnConfirm);
            game.app.Frames(2);
            ui.CloseTip();
            ui.GoHome();
        }
        EXPECT_GT(sounds.BusySourceCount(), 0U);
        bus.ChangeScene("Login");
        EXPECT_TRUE(game.Reach("Login"));
        game.app.Frames(60);
        bus.luaEnv().FullGc();
        bus.luaEnv().FullGc();
    };
    const auto census = [&] {
        return Format(
            "{0} objects, {1} audio sources\n{2}",
            engine::GameObject::FindAll(ClassIn(slotOf<engine::Transform>), engine::Inactive::Include).size(),
            engine::GameObject::FindAll(ClassIn(slotOf<engine::AudioSource>), engine::Inactive::Include).size(),
            dynamic_cast<ResLoaderBundle&>(*BusResources().resloader()).dump(true));
    };
    const auto luaKilobytes = [&] {
        return Convert<double>::Unbox(bus.luaEnv().DoString("return collectgarbage('count')").front());
    };

    visitMainScene();
    visitMainScene();
    const std::string before = census();
    const double kilobytes = luaKilobytes();
    for (int visit = 0; visit < 8; ++visit) visitMainScene();
    EXPECT_EQ(census(), before);
    EXPECT_LT(luaKilobytes(), kilobytes + 4);
    EXPECT_EQ(sounds.BusySourceCount(), 0U);
    EXPECT_EQ(engine::Tweens::Get().KillAll(), 0);
    EXPECT_EQ(game.faults, "");
}

TEST_F(SamplePanels, ATicketWantsASignatureOrGoesBack) {
    bus.ChangeScene("Main");
    ASSERT_TRUE(game.Reach("Main"));
    game.app.Frames(30);
    ui.Open("UI/Ticket/Ticket");
    game.app.Frames(30);
    const auto placeOf = [](const char* part) {
        const engine::Vector3 place = engine::GameObject::Find(Format("Ticket/{0}", part))->GetTransform().Position();
        return engine::Vector2{place.x, place.y};
    };
    const auto canBoard = [] { return engine::GameObject::Find("Ticket/Btn_Board") != nullptr; };
    engine::PointerScript finger;
    const engine::Vector2 pad = placeOf("Img_Pad");
    finger.Press(pad).Move(pad).Move(pad + engine::Vector2::one).Release();
    game.app.Frames(2);
    EXPECT_FALSE(canBoard()) << "after a tap";
    finger.Press(pad).Move(pad).Move(pad + engine::Vector2::right * 200).Release();
    game.app.Frames(2);
    EXPECT_TRUE(canBoard());
    EXPECT_TRUE(IsOverUILayer({5, 5})) << "a touch beside the ticket moves what is behind it";
    finger.Click(placeOf("Btn_Back"));
    game.app.Frames(60);
    EXPECT_FALSE(ui.IsPanelOpened("UI/Ticket/Ticket"));
    EXPECT_EQ(game.faults, "");
}

TEST_F(SamplePanels, TheBagOffersOnlyInstalledLanguages) {
    ui.Open("UI/Bag/Bag");
    game.app.Frames(30);
    EXPECT_NE(engine::GameObject::Find("Bag/Btn_Back"), nullptr);
    EXPECT_EQ(engine::GameObject::Find("Bag/Btn_Language"), nullptr);
    EXPECT_EQ(game.faults, "");
}

TEST_F(SamplePanels, ATipIsShownForAMoment) {
    bus.Get<LuaManager>().OpenTips("80601224", false);
    EXPECT_NE(engine::GameObject::Find("Tips"), nullptr);
    game.app.Frames(180);
    EXPECT_EQ(engine::GameObject::Find("Tips"), nullptr);
    EXPECT_EQ(game.faults, "");
}

TEST_F(SamplePanels, APlayerWithoutConnectionCanTryAgainOrLogOut) {
    engine::LoopbackServer server;
    // Only the first retry is answered, since the game asks the player after three attempts.
    server.Handle("/api/", [attempts = 0](const auto&) mutable {
        using Page = engine::LoopbackServer::Page;
        return ++attempts == 4 ? Page{.body = R"({"rc": 0, "gems": 7})"} : Page{.status = 500};
    });
    GameSetting& settings = GameSetting::Instance();
    settings.serverAdress = "http://127.0.0.1";
    settings.serverPort = server.Url("").substr(settings.serverAdress.Size() + 1);
    const auto runUntil = [&](const std::function<bool()>& isDone) {
        return engine::WaitUntil([&] { return game.app.Frame(), isDone(); });
    };
    const auto answerPrompt = [&](const char* button) {
        const auto find = [&] { return engine::GameObject::Find(Format("Prompt/{0}", button)); };
        ASSERT_TRUE(runUntil([&] { return find() != nullptr; })) << game.faults;
        game.app.Frames(60);  // it fades in
        const engine::Vector3 position = find()->GetTransform().Position();
        engine::Input::Get().MovePointer({position.x, position.y});
        for (const bool isDown : {true, false}) {
            engine::Input::Get().SetButton(0, isDown);
            game.app.Frames(2);
        }
        EXPECT_TRUE(runUntil([&] { return find() == nullptr; })) << "the prompt closes";
    };
    bus.ChangeScene("Main");
    ASSERT_TRUE(game.Reach("Main"));
    bus.luaEnv().DoString(R"(
        require('Net')
        PlayerData.pid = '1001'
        Net.Call('main.index', {}, function(reply) gems = reply.gems end))");
    answerPrompt("Btn_Yes");
    EXPECT_TRUE(runUntil([&] { return !ui.GetPanel("UI/Common/NetMask")->isActive(); }));
    EXPECT_EQ(Convert<String>::Unbox(bus.luaEnv().DoString("return gems").front()), "7");

    bus.luaEnv().DoString("Net.Call('main.index', {}, print)");
    answerPrompt("Btn_No");
    EXPECT_TRUE(game.Reach("Login"));
    EXPECT_EQ(game.faults, "");
}

using SampleUpdates = online::HotUpdate;

TEST_F(SampleUpdates, TheNextOneSpeaksThePlayersLanguage) {
    const std::string texts = "Translate/en/Config/ConfigLanguage.bin";
    const auto describeCoin = [] {
        return online::LuaText("require('UIBag/UIBagDataModel').ItemIn(1).name") + ": " +
               online::LuaText("require('UIBag/UIBagDataModel').ItemIn(1).des");
    };
    const online::PublishedVersion::File english{.path = texts,
                                                 .bytes = FileTool::Read("content/patch/" + texts).value()};
    site.Publish(online::PatchOf({english}));
    ASSERT_EQ(Launch().Update(), "started");
    ASSERT_TRUE(game->Reach("Login"));
    CBus::Instance().Get<UIManager>().Open("UI/Bag/Bag");
    game->app.Frames(30);
    engine::GameObject::Find("Bag/Btn_Language")->GetComponent<UIBtn>()->BtnClick();
    EXPECT_EQ(describeCoin(), "Coin: Money that is taken everywhere");

    site.Publish(online::PatchOf({english, {"Etc/a", "bytes"}}, "1.0.2"));
    EXPECT_EQ(Launch().Run(), "There is an update of 5B. Download it now?");
    const auto picture = [](const char* part) { return engine::GameObject::Find(part)->GetComponent<engine::Image>(); };
    EXPECT_EQ(picture("Img_PB")->FillAmount(), 0);
    const auto isOn = picture("Button_Music")->GetSprite();
    game->Tap("Button_Music");
    const auto isOff = picture("Button_Music")->GetSprite();
    EXPECT_TRUE(isOff && isOff != isOn);
    ASSERT_EQ(game->Confirm(), "started");
    ASSERT_TRUE(game->Reach("Login"));
    EXPECT_EQ(describeCoin(), "Coin: Money that is taken everywhere");
    EXPECT_EQ(game->faults, "");

    const auto update = [&](const online::PublishedVersion& version) {
        site.Publish(version);
        Launch().Run();
        EXPECT_EQ(game->Confirm(), "started");
        EXPECT_TRUE(game->Reach("Login")) << game->faults;
        return describeCoin();
    };
    EXPECT_TRUE(update(online::PatchOf({{"Etc/a", "newer"}}, "1.0.3")).starts_with("铜币")) << "English was taken away";
    EXPECT_TRUE(update(online::PatchOf({english}, "1.0.4")).starts_with("Coin:"));
}

}  // namespace
}  // namespace rail::ui
