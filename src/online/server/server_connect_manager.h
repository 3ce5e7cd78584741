#pragma once

#include <deque>
#include <memory>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"
#include "engine/lua/value.h"
#include "engine/time/routine.h"
#include "online/server/protocol_base.h"

namespace rail::engine {
class WebRequest;
}

namespace rail::online {

// Sends requests to the game server, one at a time, behind the network mask. After three failed attempts it asks the
// player whether to try again or to log out.
class ServerConnectManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "ServerConnectManager";

    void Init() override;
    void InitParams() override;
    void Clear() override;

    // The table has "methodName", "params", "pid", "platform" and the callback "cb". With `isFail` the request isn't
    // queued but kept for `RepeatSpecialProtocol`, with the creation time of the request before it.
    void Add(const Shared<engine::LuaTable>& protocol, bool isFail);
    // With `error`, the head of the queue is sent at once, even while another request is in flight.
    void Add(ProtocolBase& protocol, bool error);
    // The reply goes to Lua's `Net.Callback`, along with the two callbacks.
    void Add(const String& methodName, RequestParams data, const Value& callBack, const Value& fail);

    void Reconnect();  // resends what waits for the player, otherwise the current request; an answer counts only once
    void RepeatSpecialProtocol();
    // For a logout: drops the queue and what waits for the player. A request in flight may still be answered, but holds
    // up nothing, and the player isn't asked about it.
    void ClearAllProtocol();
    static engine::Routine SendServerBugData(String bug, String feature, String url);  // unless no player is known

    bool IsBusy() const { return _session->requestsInFlight > 0 || !_unanswered.empty(); }

    float timeDelta = 0.5f;  // seconds without a reply until the waiting indicator opens

private:
    struct Request;
    using RequestPtr = std::shared_ptr<Request>;
    struct Session {  // from one logout to the next
        int requestsInFlight = 0;
    };
    using SessionPtr = std::shared_ptr<Session>;

    RequestPtr CreateCall(const String& methodName, RequestParams params, const String& pid, const String& platform);
    void Update();
    void SendNext();
    void Send(RequestPtr request);
    static engine::Routine Post(Ref<ServerConnectManager> self, RequestPtr request);
    void BeginAttempt(std::optional<engine::WebRequest>& web, ProtocolBase& protocol);
    String ReadReply(const engine::WebRequest& web, const String& url) const;  // null if the attempt failed
    void Deliver(const RequestPtr& request, engine::WebRequest& web, const String& text, const SessionPtr& session);
    void AskPlayer(const String& url);
    void EndRequest(const SessionPtr& session);
    void CloseWaiting(const SessionPtr& session);  // unless another request needs it
    void CloseMaskIfIdle() const;
    void StartRoutine(engine::Routine routine) const;

    std::deque<RequestPtr> _protocolWaitQueue;
    RequestPtr _currProtocol;
    RequestPtr _repeatProtocol;
    std::vector<RequestPtr> _unanswered;  // failed, and the player hasn't said yet whether to resend them
    SessionPtr _session = std::make_shared<Session>();
    double _rty = 0;                        // of the latest call
    std::set<std::int64_t> _creationTimes;  // of all calls, since the device's clock may be set back
    bool _isPromptDue = false;
    std::optional<double> _openWaitingAt;
};

}  // namespace rail::online
