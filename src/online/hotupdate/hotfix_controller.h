#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/time/routine.h"
#include "online/hotupdate/hotfix_thread.h"
#include "online/hotupdate/process.h"
#include "online/hotupdate/start_texts.h"

namespace rail {
class ResManager;
}
namespace rail::engine {
class Behaviour;
class GameObject;
}  // namespace rail::engine
namespace rail::ui {
class TipsView;
}

namespace rail::online {

class HotfixView;

// Brings the installed content up to date, on the download screen:
//
//     check the version, compare the files, download, verify, record the version, delete what is left over
//
// Every failure ends in a prompt that offers to try again. It must be owned by a `Shared`.
class HotfixController final : public Object {
public:
    struct Progress {
        String info;
        float percent = 0;
    };

    // The latest one. It outlives its update, for the sake of its texts and the download while playing.
    static HotfixController* Instance();

    // `host` runs the routines, and has the children "loadingCanvas" and "loadingCamera". The update starts with the
    // screen; `callback` runs after the screen has gone.
    void InitParams(engine::Behaviour& host, std::function<void()> callback);
    void InitParams();  // without an update
    void Execute();     // from the first step
    void Update();
    std::optional<Progress> UpdateProcess();  // nullopt if no step is running
    // Ends the update at any step, without its callback. The next update fetches what is still missing.
    void Cancel();
    void Destroy();
    bool IsRunning() const { return static_cast<bool>(_hotfixGroup); }

    // For the steps
    String GetText(StartText text) const;
    void SetModel(StartText text, std::string suffix = {}) const;
    void ProcessFail();                            // shows the model's text; the player retries or quits
    bool GoOnIfOptional();                         // ends an optional update after a failure, without a prompt
    void NameMissingFile(const std::string& url);  // in the log, once
    void AskOrQuit(const String& text, std::function<void()> onConfirm);  // an optional update ends instead
    void Tell(const String& text, std::function<void()> onConfirm) const;
    engine::RoutineHandle CoroutineReg(engine::Routine routine);
    void StopCoroutine(engine::RoutineHandle routine) const;
    void RefreshVersionInfo() const;

    Ref<ResManager> resManager;
    Ref<HotfixView> hotfixView;
    Ref<ui::TipsView> tipsView;
    HotfixThread hotfixThread;
    std::optional<std::vector<String>> textList;
    std::vector<String> shortVideoList, videoList;

    // From the index. An empty digest isn't compared.
    bool isResetApp = false;
    std::string packageMD5, patchMD5;
    std::vector<std::string> toDeleteList;  // files that the new version no longer has
    bool isOptional = false;                // it only repairs, and the game can do without

private:
    void LoadTexts();
    void LoadHotfixVideoData();
    void CreateChain();
    void LoadGameObject();
    engine::GameObject& Show(std::string_view templatePath, engine::GameObject& canvas) const;
    void HandOff();

    Ref<engine::Behaviour> _mono;
    Ref<engine::GameObject> _loadingCameraGO;
    Shared<ProcessGroup> _hotfixGroup;
    std::vector<engine::RoutineHandle> _routines;  // for `Cancel`
    std::function<void()> _callback;
    std::set<std::string> _missingFiles;
    bool _isBeforeGame = false;  // the update runs before the game, and has registered the resource manager
};

void DeleteStaleFiles(const HotfixController& controller);

}  // namespace rail::online
