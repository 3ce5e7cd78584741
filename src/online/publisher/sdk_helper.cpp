/*
 * Builds the current pair of SDKs and routes calls to them. `GameSdkMgr::Init` loads the settings
 * and has `SDKsManager::Create` make both SDKs, but only the data SDK is initialized there. The
 * channel SDK waits for `SdkHelper::ChannelInit`, which has an effect only after
 * `GameSdkMgr::Init`. `GameSdkMgr` keeps its own pointer to the manager, so a direct call of
 * `Create` changes what `SDKsManager::Inst` returns but not what `SdkHelper` uses.
 */
#include "online/publisher/sdk_helper.h"

#include "base/text/format.h"
#include "core/util/one_instance.h"
#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "online/analytics/solar_engine.h"
#include "online/publisher/zumazuma_sdk.h"

namespace rail::online {

namespace {

// Wraps the pointer so that the single instance can exist while the manager in it is still null.
struct CurrentSdksManager {
    Shared<SDKsManager> manager;
};

// Overrides only the analytics side of `IThirdSDK`. Payments, roles, zones and the result
// callbacks keep the empty base versions.
class SolarSDK final : public IThirdSDK {
public:
    void Init(const SdksConfig& config) override {
        const SdksConfig::ReyunSection& section = config.reyun;
        solar_engine::Init({.userCode = section.userCode,
                            .appKeyAndroid = section.appKeyAndroid,
                            .isGDPRArea = section.isGDPRArea,
                            .isDebugModel = section.isDebugModel,
                            .logEnabled = section.logEnabled});
    }
    void Login(const String& roleName) override { solar_engine::Login(roleName); }
    void Logout() override { solar_engine::Logout(); }
    void TrackRegister(const MSdkDataReporterArgsTrackRegister& event) override { solar_engine::Track(event); }
    void TrackLogin(const MSdkDataReporterArgsTrackLogin& event) override { solar_engine::Track(event); }
    // Shares the engine's login call with `Login`, but passes an account id where that passes a
    // role name.
    void TrackEnterGame(const String& accountId) override { solar_engine::Login(accountId); }
    void TrackOrder(const MSdkDataReporterArgsTrackOrder& event) override { solar_engine::Track(event); }
    void TrackIAP(const MSdkDataReporterArgsTrackIAP& event) override { solar_engine::Track(event); }
    void TrackCustom(const MSdkDataReporterArgsTrackCustom& event) override { solar_engine::Track(event); }
    String GetDistinctId() override {
        const String id = solar_engine::GetDistinctId();
        engine::Log::Info(Format("GetDistinctId = {0}", id));
        return id;
    }
};

// With the initial tag, "ready" becomes "SdkLog: ready". The tag is read on each call, so a new
// one applies from the next line on.
std::string TaggedSdkLine(const String& line) { return Format("{0}: {1}", SdkLog::SdkLogTag, line); }

}  // namespace

Shared<SDKsManager> SDKsManager::Create(EChannelSdkType channelSdkType, EDataSDKType dataSDKType,
                                        Shared<SdksConfig> sdksConfig) {
    engine::Log::Info("Create In Android");
    const auto manager = MakeShared<SDKsManager>();
    // The config must never be null from here on, because both SDKs' `Init` calls dereference it.
    manager->sdkConfig = sdksConfig ? std::move(sdksConfig) : MakeShared<SdksConfig>();
    // Other channel types keep the do-nothing `IThirdSDK` that the field starts with, so
    // `CurChannelSDK` can be dereferenced without a check.
    if (channelSdkType == EChannelSdkType::Zumazuma) manager->CurChannelSDK = MakeShared<ZumazumaSDK>();
    if (dataSDKType == EDataSDKType::Solar) {
        manager->CurDataSDK = MakeShared<SolarSDK>();
        manager->CurDataSDK->Init(*manager->sdkConfig);
    }
    // Published last, when the data SDK is ready. A replaced manager lives on while another owner,
    // such as `GameSdkMgr`, still holds it.
    return OneInstance<CurrentSdksManager>::Get().manager = manager;
}

Shared<SDKsManager> SDKsManager::Inst() { return OneInstance<CurrentSdksManager>::Get().manager; }

GameSdkMgr& GameSdkMgr::Inst() { return OneInstance<GameSdkMgr>::Get(); }

void GameSdkMgr::Init(EChannelSdkType channelSdkType) {
    _manager = SDKsManager::Create(channelSdkType, EDataSDKType::Solar,
                                   Shared<SdksConfig>(engine::Resources::Load<SdksConfig>("SdksConfig")));
}

void GameSdkMgr::InitChannelSdk() const {
    // Does nothing before `Init`. The settings are the same object that the data SDK was
    // initialized from.
    if (_manager) _manager->CurChannelSDK->Init(*_manager->sdkConfig);
}

bool SdkHelper::HasChannelSdk() {
    if (!GetChannelSdk()) SdkLog::i("Don't has channel sdk");
    // Also true for a channel such as `Taptap`, whose SDK is the do-nothing base: it tells that
    // `GameSdkMgr::Init` has run, not that a real channel is present.
    return GetChannelSdk() != nullptr;
}

void SdkHelper::ChannelInit() {
    if (HasChannelSdk()) GameSdkMgr::Inst().InitChannelSdk();
}

// The switch is tested before the line is built, so a disabled log costs no formatting. `w` and
// `e` obey the same switch, so turning it off hides errors too.
void SdkLog::i(const String& s) {
    if (isLog) engine::Log::Info(TaggedSdkLine(s));
}

void SdkLog::w(const String& s) {
    if (isLog) engine::Log::Warning(TaggedSdkLine(s));
}

void SdkLog::e(const String& s) {
    if (isLog) engine::Log::Error(TaggedSdkLine(s));
}

}  // namespace rail::online
