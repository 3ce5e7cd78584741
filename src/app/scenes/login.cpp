/*
 * Names the login scene, tells the resource manager that it was reached, then chooses its first
 * panel and starts the train manager's preparations.
 */
#include "app/scenes/login.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "resources/loading/res_manager.h"
#include "train/world/train_manager.h"

namespace rail {

void Login::SceneAwake() {
    HOT_PATCH(Login, SceneAwake);
    SceneBase::SceneAwake();
    sceneName = "Login";
    CBus::Instance().Get<ResManager>().OnLogin();
}

void Login::Init() {
    _defaultPanel = "UI/Login/Login";
    _cbus->Get<train::TrainManager>().StartInit();
}

}  // namespace rail
