#pragma once

#include <gtest/gtest.h>

#include "base/value/conversion.h"
#include "core/routines/coroutine_manager.h"
#include "engine/platform/outside_calls.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/sdk_support.h"
#include "tests/engine/net/wait_until.h"
#include "tests/ui/panel_game.h"

namespace rail::online {

// A game with panels and Lua, whose SDK settings are restored afterwards. Scripts note what they see with `Note(…)`.
class SdkGame : public testing::Test {
protected:
    SdkGame() {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<CoroutineManager>(*bus.mainGO->GetComponent<engine::Behaviour>()));
        for (const Class* type : {&ClassIn(slotOf<MSDKExternSetting>), &ClassIn(slotOf<MSdkBackSettingAdjust>)}) {
            for (const Field* field : type->Fields()) _saved.emplace_back(field, field->Get(nullptr));
        }
        Lua(R"(
            sdk, pay, notes = Game.GameSdkLuaface, Game.PayLuaface, ""
            function Note(...)
                for i = 1, select("#", ...) do notes = notes .. tostring((select(i, ...))):gsub("%s", "") .. " " end
            end)");
    }
    ~SdkGame() override {
        for (const auto& [field, value] : _saved) field->Set(nullptr, value);
    }

    static std::vector<Value> Lua(std::string_view code) { return CBus::Instance().luaEnv().DoString(code); }
    static std::string TakeNotes() { return Lua("local taken = notes; notes = ''; return taken")[0].Text().Str(); }
    // Packages a settings asset with these JSON members, and initializes the SDKs.
    static GameSdkMonoMgr& StartSdk(const std::string& members = R"("useCnTracking": false)") {
        engine::Files::Write(engine::Application::Get().dataPath + "/resources/SdkAssets/SdkRuntimeSetting.asset",
                             R"({"class": "SdkRuntimeSetting", )" + members + "}");
        GameSdkMonoMgr::Instance()->InitSdk();
        return *GameSdkMonoMgr::Instance();
    }

    // Installs native classes or vendor SDKs that do nothing.
    static void Install(std::initializer_list<const char*> targets) {
        for (const char* target : targets) {
            engine::OutsideCalls::Get().Provide(target,
                                                [](std::string_view, std::span<const Value>) { return Value(); });
        }
    }
    // One line for each call of this target since the last time, like `login["1001"]`.
    static std::string TakeCalls(std::string_view target) {
        std::string lines;
        for (const engine::OutsideCall& call : engine::OutsideCalls::Get().Calls()) {
            if (call.target == target) lines += call.name + ToJson(ListOf(call.values)) + "\n";
        }
        engine::OutsideCalls::Get().ForgetCalls();
        return lines;
    }
    static const std::vector<Value>& LastArguments() { return engine::OutsideCalls::Get().Calls().back().values; }

    template <class Condition>
    void RunUntil(const Condition& isMet) {
        ASSERT_TRUE(engine::WaitUntil([&] { return game.app.Frame(), isMet(); }));
    }
    bool Said(std::string_view text) const { return game.said.find(text) != std::string::npos; }
    static bool IsShown(const char* panel) { return engine::GameObject::Find(panel) != nullptr; }

    ui::PanelGame game{{{"UI/Common/NetMask.prefab", ui::Panel("NetMask").second},
                        {"UI/Common/Waiting.prefab", ui::Panel("Waiting").second}}};

private:
    std::vector<std::pair<const Field*, Value>> _saved;
};

}  // namespace rail::online
