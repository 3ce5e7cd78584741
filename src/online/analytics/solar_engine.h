/*
 * Declares the typed calls to the SolarEngine SDK and a reporter that feeds them from the common
 * reporting interface. The kind of event is chosen by the argument's type through the Track
 * overloads, so most of the reporter's methods need only name their patch point and pass their
 * arguments on.
 */
#pragma once

#include "core/settings/sdk_runtime_setting.h"
#include "online/analytics/data_reporter.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

// The calls of the SolarEngine SDK. Both its reporter and the publisher's bridge use them.
namespace solar_engine {

void PreInit(const String& appKey);
void Init(const MSRuntimeSettingSolarEngine& settings);
void SetChannel(const String& channel);
void Login(const String& accountId);
void Logout();
String GetDistinctId();
void Track(const MSdkDataReporterArgsTrackRegister& event);
void Track(const MSdkDataReporterArgsTrackLogin& event);
void Track(const MSdkDataReporterArgsTrackOrder& event);
void Track(const MSdkDataReporterArgsTrackIAP& event);
void Track(const MSdkDataReporterArgsTrackCustom& event);

}  // namespace solar_engine

class SolarEngineReporter final : public AMSdkDataReporter {
public:
    String Flag() const override { return "SolarEngine"; }
    bool DontUseCustomKeyLimit() const override { return true; }
    // Read from the settings on each call and not cached, so a change there shows in the next
    // PreInit.
    String GetAppKey() const { return SdkRuntimeSetting::Get().solarEngineSetting.appKeyAndroid.View(); }
    void PreInit() { solar_engine::PreInit(GetAppKey()); }

    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs& args) override { Report("TrackRegister", args); }
    void TrackLogin(const LoginArgs& args) override { Report("TrackLogin", args); }
    void TrackEnterGame(const EnterGameArgs& args) override;
    void TrackOrder(const OrderArgs& args) override { Report("TrackOrder", args); }
    void TrackIAP(const PurchaseArgs& args) override { Report("TrackIAP", args); }
    void TrackCustom(const CustomArgs& args) override;

private:
    // Patches get the operation's name and the reporter, but not the arguments.
    SdkPatchPoints Points(std::string_view operation) { return {"SolarEngineReporter", operation, this}; }
    // Overload resolution on Args picks the vendor event; the operation only names the patch
    // point. A new argument type needs its own Track overload, or this won't compile.
    template <class Args>
    void Report(std::string_view operation, const Args& args) {
        Points(operation).Around([&] { solar_engine::Track(args); });
    }
};

}  // namespace rail::online
