/*
 * Describes the guide classes to the class registry, so that their members can be found by name at
 * run time. Each entry gives a class, its base and pairs of a string and a member pointer. The
 * compiler checks the pointers but not the strings, so renaming a member here leaves its
 * registered name as it was, and changing a string affects whoever looks it up. No guide or
 * manager is created or touched in the process.
 */
#include "base/registry/class_builder.h"
#include "engine/scene/transform.h"
#include "story/describe.h"
#include "story/guides/animator_key_frame_event.h"
#include "story/guides/guide.h"
#include "story/guides/guide_manager.h"

namespace rail::story {

void DescribeGuides(ClassRegistry& classes) {
    // The fields are registered for reading only, since the guide's own steps depend on them;
    // `SendGuideNO` is the registered way to change `recordGuideNo`. `TryStart` isn't registered,
    // but its two halves, `ExcuteTest` and `ExcuteOrder`, are.
    classes.Add<Guide, Product>("Guide")
        .ReadOnlyField("recordGuideNo", &Guide::recordGuideNo)
        .ReadOnlyField("isRunning", &Guide::isRunning)
        .ReadOnlyField("isFinish", &Guide::isFinish)
        .ReadOnlyField("waitLoading", &Guide::waitLoading)
        .ReadOnlyField("triggerPanelNames", &Guide::triggerPanelNames)
        .Method("ExcuteTest", &Guide::ExcuteTest)
        .Method("ExcuteOrder", &Guide::ExcuteOrder)
        .Method("Update", &Guide::Update)
        .Method("IsActiveInMainScene", &Guide::IsActiveInMainScene)
        .Method("OpenPanel", &Guide::OpenPanel)
        .Method("ProtocolCallback", &Guide::ProtocolCallback)
        .Method("TriggerOnMeetEvent", &Guide::TriggerOnMeetEvent)
        .Method("CompleteQuest", &Guide::CompleteQuest)
        .Method("CloseLoading", &Guide::CloseLoading)
        .Method("ReSendGuideNo", &Guide::ReSendGuideNo)
        .Method("SendGuideNO", &Guide::SendGuideNO)
        .Method("GetGuideNo", &Guide::GetGuideNo);

    // The base named here is `ManagerBase`, although the class derives directly from
    // `ui::PanelGuide`. `GetForbidBtnClick` is registered under a name that differs from its C++
    // method, `IsBtnClickForbidden`. `PanelTriggerGuide` and `RemoveTriggerPanelEvent` are public
    // but not registered.
    classes.Add<GuideManager, ManagerBase>("GuideManager")
        .StaticProperty(
            "name", +[] { return String("GuildManager"); })
        .Method("ClearGuide", &GuideManager::ClearGuide)
        .Method("SetGuideNO", &GuideManager::SetGuideNO)
        .Method("ExcuteNextGuide", &GuideManager::ExcuteNextGuide)
        .Method("ExcuteGuideInMainScene", &GuideManager::ExcuteGuideInMainScene)
        .Method("ForceTryExecuteGuide", &GuideManager::ForceTryExecuteGuide)
        .Method("PanelBtnClick", &GuideManager::PanelBtnClick)
        .Method("ProtocolCallback", &GuideManager::ProtocolCallback)
        .Method("CompleteQuestCallBack", &GuideManager::CompleteQuestCallBack)
        .Method("TriggerMeetEvent", &GuideManager::TriggerMeetEvent)
        .Method("GetNextStepGuideNo", &GuideManager::GetNextStepGuideNo)
        .Method("GetCurrentClientGuideNO", &GuideManager::GetCurrentClientGuideNO)
        .Method("GetCurrentGuideIsRunInterrupt", &GuideManager::GetCurrentGuideIsRunInterrupt)
        .Method("SetPanelTriggerGuideInfo", &GuideManager::SetPanelTriggerGuideInfo)
        .Method("ExecuteClientOnlyGuide", &GuideManager::ExecuteClientOnlyGuide)
        .Method("CompletePanelTriggerGuideId", &GuideManager::CompletePanelTriggerGuideId)
        .Method("ClearClientGuide", &GuideManager::ClearClientGuide)
        .Method("SetGuide", &GuideManager::SetGuide)
        .Method("StopPanelGuide", &GuideManager::StopPanelGuide)
        .Method("SetForbidBtnClick", &GuideManager::SetForbidBtnClick)
        .Method("GetForbidBtnClick", &GuideManager::IsBtnClickForbidden)
        .Method("CloseUIDrag", &GuideManager::CloseUIDrag)
        .Method("ClosePanel", &GuideManager::ClosePanel)
        .Method("BlocksRaycasts", &GuideManager::BlocksRaycasts)
        .Method("Delay", &GuideManager::Delay)
        .Method("GetPanelUI", &GuideManager::GetPanelUI)
        .Method("GetPanelUINodeIsActivated", &GuideManager::GetPanelUINodeIsActivated)
        .Method("IsPanelTipOrPop", &GuideManager::IsPanelTipOrPop);

    // The base is the engine's component type, and the single method takes the key as its
    // argument.
    classes.Add<AnimatorKeyFrameEvent, engine::Behaviour>("AnimatorKeyFrameEvent")
        .Method("TriggerGuide", &AnimatorKeyFrameEvent::TriggerGuide);
}

}  // namespace rail::story
