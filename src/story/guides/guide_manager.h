#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/ref.h"
#include "ui/components/panel_guide.h"

namespace rail {
class GuideConfigCA;
class GuideConfigFVO;
}  // namespace rail

namespace rail::engine {
class Transform;
}

namespace rail::ui {
class LuaBehaviour;
}

namespace rail::story {

class Guide;

// Runs the tutorial outside of battles. The configuration lists guides by ascending number, and those with the same
// number form a batch. The client runs through a batch on its own; the next one opens when the server confirms the
// number. Beside that sequence, opening a panel can start one client-only guide.
class GuideManager : public ui::PanelGuide {
public:
    using Callback = std::function<void()>;

    void InitParams() override;
    void Clear() override;
    void ClearGuide();  // forgets all progress, as at logout

    // The sequence (guide_manager.cpp). The first server number only selects a guide, which then waits for the main
    // scene or its trigger.
    void SetGuideNO(std::int32_t serverGuideNO);
    void ExcuteNextGuide();
    bool ExcuteGuideInMainScene() override;
    bool ForceTryExecuteGuide();  // starts the current guide without waiting for its trigger
    void PanelBtnClick() override;
    void ProtocolCallback(const String& protocol);
    void CompleteQuestCallBack(const std::vector<std::int32_t>& questIds);
    void TriggerMeetEvent(std::int32_t eventId);

    // The number of the `step`th entry after the open batches, or of the last one if there are fewer; 0 if none.
    std::int32_t GetNextStepGuideNo(std::int32_t step) const;
    std::int32_t GetCurrentClientGuideNO() const;
    bool GetCurrentGuideIsRunInterrupt() const;

    // Client-only guides (client_guides.cpp). The lists are parallel: a client id, the panel that triggers it and its
    // guide record. They are ignored while earlier ones are still armed.
    void SetPanelTriggerGuideInfo(const std::vector<std::int32_t>& ids, const std::vector<String>& uiNames,
                                  const std::vector<std::int32_t>& guideIds);
    void PanelTriggerGuide(String url);
    bool ExecuteClientOnlyGuide(std::int32_t guideId);  // returns whether it started
    void CompletePanelTriggerGuideId(std::int32_t id);  // its panel never triggers it again
    void RemoveTriggerPanelEvent();
    void ClearClientGuide();

    // What orders do to panels (guided_panels.cpp). A panel that isn't open is ignored. What an order forbids or blocks
    // is freed by another order, or when its guide fails at something or is dropped unfinished.
    // `SetGuide` disables all but the button whose handler is `btnName`. Its click calls `callback`, and so does the
    // panel's end without one. Returns true if there is nothing to wait for.
    bool SetGuide(const String& panelName, const String& btnName, const Callback& callback);
    void StopPanelGuide() override;
    void SetForbidBtnClick(bool isForbidden) override;
    void CloseUIDrag(const String& panelName, std::string_view nodeName, bool isClose);
    void ClosePanel(const String& panelName, bool isInit);
    void BlocksRaycasts(const String& panelName, bool isActive);
    void FreeBlocked(const Guide& guide);           // what its orders have forbidden or blocked
    void Delay(float sec, const Callback& action);  // outlives the scene, but not a guide that is dropped unfinished
    engine::Transform* GetPanelUI(const String& panelName, std::string_view nodePath) const;  // "Top.Btn_Bag"
    bool GetPanelUINodeIsActivated(const String& panelName, std::string_view nodePath) const;
    bool IsPanelTipOrPop(const String& url) const;

private:
    // Null once the guide has been recycled.
    static Guide* Live(const Ref<Guide>& guide);
    void Drop(Ref<Guide>& guide);  // also what waits for the player or for time on its behalf

    void Update();
    void UpdateCurrentGuide();
    void UpdateClientGuide();
    void FreePanel(const String& url) const;
    void NoteBlocked(const Object& what, bool isBlocked, const Callback& free);
    void GoOnWithoutClosedPanels();
    void RunDelays();
    Guide* RunningGuide() const;  // null for a script of its own
    void OpenNextBatch();
    void SkipToAssigned(std::int32_t guideId);
    Guide& MakeCurrent(const GuideConfigFVO& entry);
    bool IsCurrentGuideRunning() const;
    const GuideConfigCA* Config() const;                       // null until the tables are loaded
    std::span<const GuideConfigFVO> RemainingEntries() const;  // from the current one on
    ui::LuaBehaviour* FindPanel(const String& url) const;      // null unless it is loaded
    ui::LuaBehaviour* FindOpenPanel(const String& url) const;

    std::int32_t _clientGuideNO = -1;  // the highest number that may run
    std::size_t _currentGuideIndex = 0;
    Ref<Guide> _currentGuide;
    bool _isLastGuideInterrupt = false;
    bool _isInit = false;  // a server number has been applied

    struct ArmedGuide {
        std::int32_t clientId, guideId;
    };
    OrderedMap<String, std::vector<ArmedGuide>> _armedGuides;  // by panel, in ascending client id
    Ref<Guide> _clientOnlyGuide;

    struct GuidedPanel {
        String url;
        Callback callback;
        Ref<Guide> guide;
    };
    std::vector<GuidedPanel> _guidePanelList;  // the panels in guide mode, each once

    struct Blocked {
        Ref<const Object> what;
        Callback free;
        Ref<Guide> guide;
    };
    std::vector<Blocked> _blocked;

    struct DelayedAction {
        double time;  // on the engine's clock
        Callback action;
        Ref<Guide> guide;
    };
    std::vector<DelayedAction> _delays;
};

}  // namespace rail::story
