#include "online/server/server_connect_manager.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/split.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/files/zip_tool.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/time_tool.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/net/web_request.h"
#include "engine/time/callback.h"
#include "engine/time/clock.h"
#include "online/server/api_protocols.h"
#include "online/server/protocol_factory.h"
#include "resources/loading/patched.h"
#include "ui/panels/ui_manager.h"

namespace rail::online {

using engine::WebRequest;

namespace {

constexpr int maxAttempts = 3;
constexpr int attemptTimeoutSeconds = 10;
constexpr float secondsBetweenAttempts = 0.5f;

// The texts of the prompt after the last attempt.
constexpr const char* connectionLostText = "80600195";
constexpr const char* retryText = "80600068";
constexpr const char* logOutText = "80600067";

Value ScriptGlobal(std::string_view path) { return CBus::Instance().luaEnv().Global()->GetInPath(path); }

void CallPanels(void (ui::UIManager::*operation)()) {
    // A mask that fails to open or close must not lose the request.
    auto* panels = CBus::Instance().Find<ui::UIManager>();
    if (panels != nullptr) engine::Callback::Run([&] { (panels->*operation)(); });
}

std::string WithoutCredentials(std::string_view formBody) {
    constexpr std::string_view secrets[] = {"password", "password1", "password2", "new_password", "access_token"};
    std::string kept;
    for (const std::string_view field : Split(formBody, "&")) {
        const std::string_view name = field.substr(0, field.find('='));
        if (!kept.empty()) kept += '&';
        kept += std::ranges::count(secrets, name) == 0 ? field : field.substr(0, name.size() + 1);
    }
    return kept;
}

// A patch that fails doesn't take the request or its reply over.
template <class T>
bool IsTakenByPatch(const char* point, ServerConnectManager& manager, const T& argument) {
    bool isTaken = false;
    engine::Callback::Run([&] { isTaken = IsInterceptedByPatch("ServerConnectManager", point, manager, argument); });
    return isTaken;
}

// Returns null for a body that can't be unzipped.
String ReplyText(const WebRequest& web) {
    const bool isZipped =
        GameSetting::Instance().isUseProtocolGZip && EqualsIgnoringCase(web.ResponseHeader("Content-Encoding"), "gzip");
    try {
        return isZipped ? ZipTool::Decompress(web.Body()) : web.Body();
    } catch (const std::exception& error) {
        engine::Log::Warning(Format("The server's reply can't be unzipped: {0}", error.what()));
        return nullptr;
    }
}

}  // namespace

// Shared by the queue, the sending routine and the prompt. The last of them recycles a protocol that the manager made.
struct ServerConnectManager::Request {
    Request(ProtocolBase& sent, bool isOwn) : protocol(sent), isOwned(isOwn) {}
    Request(const Request&) = delete;
    ~Request() {
        // When the game quits, the factory frees it.
        if (isOwned && protocol && CBus::HasInstance()) engine::Callback::Run([this] { protocol->Recycle(); });
    }

    const Ref<ProtocolBase> protocol;
    bool isOwned;

    // What is sent again before it was answered gets one answer for all.
    struct Sending {
        int timesInFlight = 0;
        bool isAnswered = false;
    };
    std::shared_ptr<Sending> sending = std::make_shared<Sending>();
};

void ServerConnectManager::Init() {
    HOT_PATCH(ServerConnectManager, Init);
    ManagerBase::Init();
    ServerConnectManager::InitParams();
}

void ServerConnectManager::InitParams() {
    HOT_PATCH(ServerConnectManager, InitParams);
    OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
    _isPromptDue = true;  // the scene change has closed the prompt
}

void ServerConnectManager::Clear() {
    HOT_PATCH(ServerConnectManager, Clear);
    ManagerBase::Clear();
    _protocolWaitQueue.clear();
    _repeatProtocol = nullptr;
}

void ServerConnectManager::Add(const Shared<engine::LuaTable>& protocol, bool isFail) {
    HOT_PATCH(ServerConnectManager, Add, protocol, isFail);
    const double previousRty = _rty;
    const auto callback = protocol->GetOr<ProtocolBase::ReplyCallback>("cb", {});
    RequestPtr request =
        CreateCall(protocol->GetOr<String>("methodName", {}), protocol->GetOr<RequestParams>("params", {}),
                   TextOf(protocol->Get("pid")), protocol->GetOr<String>("platform", {}));
    request->protocol->m_luaCallBackAction = callback;
    if (!isFail) return _protocolWaitQueue.push_back(std::move(request));
    static_cast<protocol::Api&>(*request->protocol).rty = previousRty;
    _repeatProtocol = std::move(request);
}

void ServerConnectManager::Add(ProtocolBase& protocol, bool error) {
    HOT_PATCH(ServerConnectManager, Add, protocol, error);
    _protocolWaitQueue.push_back(std::make_shared<Request>(protocol, false));
    if (error) SendNext();
}

void ServerConnectManager::Add(const String& methodName, RequestParams data, const Value& callBack, const Value& fail) {
    HOT_PATCH(ServerConnectManager, Add, methodName, data, callBack, fail);
    using NetCallback = std::function<void(String text, Value callBack, Value fail, String methodName)>;
    const auto dispatch = Convert<NetCallback>::Unbox(ScriptGlobal("Net.Callback"));
    if (!dispatch)
        throw NullReferenceException(Format("the reply to {0} needs the script function Net.Callback", methodName));
    RequestPtr request = CreateCall(methodName, std::move(data), TextOf(ScriptGlobal("PlayerData.pid")),
                                    TextOf(ScriptGlobal("PlayerData.platform")));
    request->protocol->SetCallback([=](const String& text) { dispatch(text, callBack, fail, methodName); });
    _protocolWaitQueue.push_back(std::move(request));
}

ServerConnectManager::RequestPtr ServerConnectManager::CreateCall(const String& methodName, RequestParams params,
                                                                  const String& pid, const String& platform) {
    const Ref factory = dynamic_cast<ProtocolFactory*>(_cbus->GetFactory("ProtocolFactory"));
    auto request = std::make_shared<Request>(factory->CreateProtocol(ProtocolType::Api), true);
    protocol::Api& call = *Ref(dynamic_cast<protocol::Api*>(request->protocol.Get()));
    call.method = methodName;
    call.paramDic = std::move(params);
    call.pid = pid;
    call.platform = platform;
    // The server recognizes a repeated request by its creation time, which is sent with two decimals.
    const double now = TimeTool::UnixMillisecondsTimeStamp() - ServerUtil::ServerTimeOffset() * 1000.0;
    std::int64_t hundredths = std::llround(now * 100);
    while (!_creationTimes.insert(hundredths).second) ++hundredths;
    call.rty = _rty = static_cast<double>(hundredths) / 100;
    return request;
}

void ServerConnectManager::Reconnect() {
    HOT_PATCH(ServerConnectManager, Reconnect);
    if (_unanswered.empty() && _currProtocol) return Send(_currProtocol);
    for (const RequestPtr& request : std::exchange(_unanswered, {})) Send(_currProtocol = request);
}

void ServerConnectManager::RepeatSpecialProtocol() {
    HOT_PATCH(ServerConnectManager, RepeatSpecialProtocol);
    if (_repeatProtocol) Send(_repeatProtocol);
}

void ServerConnectManager::ClearAllProtocol() {
    HOT_PATCH(ServerConnectManager, ClearAllProtocol);
    _protocolWaitQueue.clear();
    if (!IsBusy()) return;
    _unanswered.clear();
    _currProtocol = nullptr;
    _session = std::make_shared<Session>();
    CloseWaiting(_session);
    CloseMaskIfIdle();
}

void ServerConnectManager::Update() {
    if (!_unanswered.empty() && _isPromptDue && !_cbus->IsClearing) {
        CallPanels(&ui::UIManager::OpenNetMask);
        engine::Callback::Run([this] { AskPlayer(_unanswered.front()->protocol->url); });
    }
    if (!IsBusy() && !_protocolWaitQueue.empty()) SendNext();
    if (!_openWaitingAt || engine::Clock::Get().Time() < *_openWaitingAt) return;
    _openWaitingAt.reset();
    CallPanels(&ui::UIManager::OpenNetWaiting);
}

void ServerConnectManager::SendNext() {
    _currProtocol = std::move(_protocolWaitQueue.front());
    _protocolWaitQueue.pop_front();
    Send(_currProtocol);
}

void ServerConnectManager::Send(RequestPtr request) {
    if (const auto* lua = _cbus->Find<LuaManager>()) {
        engine::Callback::Run(
            [&] { lua->toLuaProtocolErrorLog.CallIfBound(_cbus->currentFrame(), request->protocol->ToString()); });
    }
    StartRoutine(Post(this, std::move(request)));
}

engine::Routine ServerConnectManager::Post(Ref<ServerConnectManager> self, RequestPtr request) {
    if (IsTakenByPatch("beforePost", *self, request->protocol.Get())) {
        request->isOwned = false;  // the patch may answer it later
        co_return;
    }
    if (request->sending->isAnswered) request->sending = std::make_shared<Request::Sending>();
    const std::shared_ptr<Request::Sending> sending = request->sending;
    ++sending->timesInFlight;
    const SessionPtr session = self->_session;
    ++session->requestsInFlight;
    self->_openWaitingAt = engine::Clock::Get().Time() + self->timeDelta;
    CallPanels(&ui::UIManager::OpenNetMask);
    try {
        for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
            std::optional<WebRequest> web;
            self->BeginAttempt(web, *request->protocol);
            co_await *web;
            const String reply = self->ReadReply(*web, request->protocol->url);
            if (!reply.IsNull()) {
                --sending->timesInFlight;
                if (std::exchange(sending->isAnswered, true)) co_return self->EndRequest(session);
                co_return self->Deliver(request, *web, reply, session);
            }
            co_await engine::Seconds{secondsBetweenAttempts};
        }
    } catch (...) {
        --sending->timesInFlight;
        if (self) self->EndRequest(session);
        throw;
    }
    const bool isOver = --sending->timesInFlight > 0 || sending->isAnswered || session != self->_session;
    const bool isFirst = !isOver && self->_unanswered.empty();
    if (!isOver) self->_unanswered.push_back(request);
    self->EndRequest(session);
    if (isFirst) self->AskPlayer(request->protocol->url);
}

void ServerConnectManager::BeginAttempt(std::optional<WebRequest>& web, ProtocolBase& protocol) {
    const RequestForm form = protocol.GetData();
    try {
        web.emplace(protocol.url, engine::WebMethod::Post);
    } catch (const FormatException&) {
        throw Exception(Format("通信失败，请检查地址：{0}", protocol.url));
    }
    web->SetForm(form);
    web->SetTimeout(attemptTimeoutSeconds);
    web->Send();
}

String ServerConnectManager::ReadReply(const WebRequest& web, const String& url) const {
    if (web.IsHttpError() || web.IsNetworkError()) return nullptr;
    if (!web.Body().empty()) return ReplyText(web);
    StartRoutine(SendServerBugData(Format("{0} return data: ", url),
                                   Format("{0} request data: {1}", url, WithoutCredentials(web.SentBody())),
                                   GameSetting::Instance().ErrorReportUrl()));
    return nullptr;
}

void ServerConnectManager::Deliver(const RequestPtr& request, WebRequest& web, const String& text,
                                   const SessionPtr& session) {
    // A patch that takes the reply over also takes over the mask and the queue.
    if (IsTakenByPatch("beforePostCallback", *this, Convert<std::vector<Value>>::Box({&web, text}))) return;
    const Ref self = this;
    CloseWaiting(session);  // first, since the callback may open it again for a purchase
    engine::Callback::Run([&] { request->protocol->CallBack(text); });
    if (!self) return;
    if (_currProtocol == request) _currProtocol = nullptr;
    --session->requestsInFlight;
    if (session == _session) CloseMaskIfIdle();
}

// Between two scenes no panel opens, so the prompt has to wait for the next one.
void ServerConnectManager::AskPlayer(const String& url) {
    _isPromptDue = _cbus->IsClearing;
    if (_isPromptDue) return;
    const auto retry = [self = Ref(this)] {
        if (!self->_unanswered.empty()) self->Reconnect();
    };
    const auto logOut = [] { CBus::Instance().NewLogout(); };
    try {
        const auto* lua = _cbus->Find<LuaManager>();
        if (lua == nullptr || !lua->OnPromptMax) throw Exception(Format("通信失败，请检查地址：{0}", url));
        constexpr bool isText = false, isBGClick = false, isLoadingCanvas = false;
        lua->OnPromptMax(connectionLostText, retryText, logOutText, retry, logOut, isText, isBGClick, isLoadingCanvas);
    } catch (...) {
        _unanswered.clear();
        CloseMaskIfIdle();
        throw;
    }
}

void ServerConnectManager::EndRequest(const SessionPtr& session) {
    CloseWaiting(session);
    --session->requestsInFlight;
    if (session == _session) CloseMaskIfIdle();
}

void ServerConnectManager::CloseWaiting(const SessionPtr& session) {
    if (session != _session || session->requestsInFlight > 1) return;
    _openWaitingAt.reset();
    CallPanels(&ui::UIManager::CloseNetWaiting);
}

void ServerConnectManager::CloseMaskIfIdle() const {
    if (!IsBusy()) CallPanels(&ui::UIManager::CloseNetMask);
}

engine::Routine ServerConnectManager::SendServerBugData(String bug, String feature, String url) {
    const String uid = TextOf(ScriptGlobal("PlayerData.ServerData.user_info.uid"));
    if (uid.IsNullOrEmpty()) co_return;
    WebRequest report(url, engine::WebMethod::Post);
    report.SetForm({{"feature", feature.Str()}, {"uid", uid.Str()}, {"bug", bug.Str()}});
    report.SetTimeout(attemptTimeoutSeconds);
    report.Send();
    co_await report;
}

void ServerConnectManager::StartRoutine(engine::Routine routine) const {
    _cbus->Get<CoroutineManager>().Reg(*this, std::move(routine));
}

}  // namespace rail::online
