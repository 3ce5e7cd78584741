/*
 * Keeps the holder of a tappable event apart from its model, which comes and goes. Init makes the
 * holder, LoadRes puts the model in and routes taps to OnClickDown, and UnLoadRes destroys the
 * model alone. The camera tests use the holder's position, so they work before a model exists.
 */
#include "train/events/streamed_event.h"

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "resources/lod/free_camera.h"
#include "train/journey/failure_text.h"
#include "train/journey/internal_train_manager.h"
#include "train/touch/touch_handler.h"

namespace rail::train {

void StreamedEvent::Init() {
    TrainBaseEvent::Init();
    if (!View) View = engine::GameObject::Create("model");
}

void StreamedEvent::LoadRes() {
    HOT_PATCH(StreamedEvent, LoadRes);
    if (ObjState == train::ObjState::Loaded) return;
    ObjState = train::ObjState::Loaded;  // also after a failure, which is then not tried again in every pass
    LoadAndConnect();
}

void StreamedEvent::LoadAndConnect() {
    try {
        // A repeated call connects the present model again instead of spawning a second one.
        if (!_instance) LoadModel();
        _ui = GetChild().Find("UI");
        // ShowUI reaches the label through _ui, so that must be found first. A model without a
        // label is accepted.
        ShowUI(ca().isShowUI);
        // Inactive children are searched too, so a handler on a hidden part is found.
        auto* touch = _instance->GetComponentInChildren<TouchHandler>(engine::Inactive::Include);
        if (touch == nullptr) throw InvalidOperationException(Format("the model {0} has no touch handler", resPath));
        touch->data = this;
        touch->clickDownAction = [event = Ref(this)](const Value& data) { event->OnClickDown(data); };
        View->SetActive(true);
    } catch (const Exception& error) {
        // The error ends here, so one bad model does not break off the stream controller's pass
        // for the others.
        engine::Log::Error(Format("{0}AfkEventFactory 加载失败{1}bug信息和堆栈信息{2}", ca().id, ca().ModePath,
                                  MessageAndTrace(error)));
    }
}

void StreamedEvent::UnLoadRes() {
    HOT_PATCH(StreamedEvent, UnLoadRes);
    // An object that is only ReadyLoad has no model to destroy and just returns to UnLoad.
    if (ObjState == train::ObjState::Loaded) DestroyModel();
    ObjState = train::ObjState::UnLoad;
}

bool StreamedEvent::IsInCamera() const {
    const InternalTrainManager& journey = Journey();
    // Without a holder, map or camera this is false and IsOutCamera is true, so such an object is
    // not pushed and counts as left.
    return View && journey.IsInTrainMap && journey.FreeCamera && journey.FreeCamera->IsInCamera(GetTran().Position());
}

bool StreamedEvent::IsOutCamera() const {
    const InternalTrainManager& journey = Journey();
    return !View || !journey.IsInTrainMap || !journey.FreeCamera ||
           journey.FreeCamera->IsOutCamera(GetTran().Position());
}

void StreamedEvent::ShowUI(bool isShown) const {
    if (const engine::Transform* label = UI()) InternalTrainManager::SetObjActive(&label->Owner(), isShown);
}

}  // namespace rail::train
