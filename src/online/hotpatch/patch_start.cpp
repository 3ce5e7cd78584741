// How `PatchManager` starts, and the console that a patch list can open before the game.
#include <filesystem>

#include "base/text/format.h"
#include "core/hotpatch/patch_point.h"
#include "core/settings/game_setting.h"
#include "devtools/console/bm_console_base.h"
#include "devtools/console/extern_oriv_console.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/time/loop.h"
#include "online/hotpatch/patch_manager.h"
#include "resources/scenes/scene_base.h"

namespace rail::online {

using engine::Application;

namespace {

struct StartUpCommand {
    std::string_view name;
    std::string_view word;
    Value (PatchManager::*run)();
};

constexpr StartUpCommand startUpCommands[] = {
    {.name = "关于此控制台", .word = "huc_showHelp", .run = &PatchManager::ShowHUConsoleHelp},
    {.name = "临时禁用BDHU", .word = "huc_banBDHU", .run = &PatchManager::BanBDHU},
    {.name = "删除全部BDHU", .word = "huc_deleteBDHU", .run = &PatchManager::DeleteBDHU},
    {.name = "正常开始游戏", .word = "huc_start", .run = &PatchManager::StartGame},
};

Value Tell(std::string_view text) {
    BMConsoleBase::Log(text, engine::LogLevel::Error);
    return BMConsoleBase::reg();
}

}  // namespace

std::string PatchManager::PersistentFolder() { return Application::Get().persistentDataPath + "/BDHU"; }

std::string PatchManager::PackagedFolder() { return Application::Get().streamingAssetsPath + "/BDHU"; }

// Reads no settings before the lists, so that a list can patch their creation.
void PatchManager::Init() {
    engine::Loop* loop = engine::Loop::Find();
    if (_isInited || loop == nullptr || loop->IsOver() || loop->IsQuitting()) return;
    _isInited = true;
    loop->Join(engine::Phase::Quit, [this] { EndRun(); });
    engine::Log::Info("BDHU::初始化");

    if (std::filesystem::exists(Application::Get().persistentDataPath + "/Patch/Etc/safeMode.txt")) {
        engine::Log::Warning("BDHUManager::检查到safeMode.txt，禁用了GSASMV2");
        GameSetting::Instance().WIP_USE_GS_ASM_V2 = false;
    }
    loadFromStreaming = true;
    LoadFolder(PersistentFolder());
    if (HasBDID("__StartUpConsole")) {
        ShowStartUpConsole();
    } else {
        StartGame();
    }
}

// Patches may hold anything of the run, so they end with the engine.
void PatchManager::EndRun() {
    if (PatchPoint::isAnyPatched) Clear();
    ClearDataBase(-1);
    ClearActions();
    ClearWDic();
    InitGSVM();
    SetSaveRt({});
    dll = nullptr;
    _isInited = _isDeleteConfirmed = false;
}

void PatchManager::ShowStartUpConsole() {
    for (const StartUpCommand& command : startUpCommands) {
        ExternOrivConsole::Add(command.name, command.word,
                               [this, run = command.run](const auto&) { return (this->*run)(); });
    }
    ExternOrivConsole::Show();
}

Value PatchManager::StartGame() {
    if (loadFromStreaming) LoadFolder(PackagedFolder());
    const Ref<SceneBase> held = std::exchange(SceneBase::bdBlockedScene, nullptr);
    if (!held) return {};
    held->Awake_inner();
    BMConsoleBase::ChangeStatus(ConsoleStatus::Close);
    return BMConsoleBase::reg();
}

Value PatchManager::ShowHUConsoleHelp() {
    return Tell(
        Format("如下文件描述了在游戏前打开此控制台：\n{0}/patch.txt\n删除此文件可不自动启动", PersistentFolder()));
}

Value PatchManager::BanBDHU() {
    Clear();
    loadFromStreaming = false;
    return Tell("已清空当前BDHU，并禁用自动从streaming加载BDHU\n不会阻止使用服务器传递的BDHU");
}

Value PatchManager::DeleteBDHU() {
    if (!std::exchange(_isDeleteConfirmed, true)) return Tell("再次点击生效");
    Clear();
    loadFromStreaming = false;
    std::error_code error;
    const std::uintmax_t deleted = std::filesystem::remove_all(PersistentFolder(), error);
    if (error) return Tell("The saved patches couldn't be deleted; a file may be in use: " + error.message());
    if (deleted == 0) return Tell("待删除文件不存在");
    return Tell("The saved patches are deleted.\nThe packaged ones stay,\nand the server may send new ones.");
}

}  // namespace rail::online
