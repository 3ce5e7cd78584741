/*
 * Declares three reporters that override only the events their platform counts, leaving the rest
 * to the base's empty methods. Init must run first, since its reply supplies the identifier or
 * token that later reports carry. The reply handlers are public in two of them, and there a reply
 * also triggers the activation report.
 */
#pragma once

#include "core/settings/sdk_runtime_setting.h"
#include "online/analytics/data_reporter.h"
#include "online/sdk/sdk_support.h"

// These tell an advertising platform, over HTTP, which of its clicks became players. Each first asks the game's
// attribution service for an identifier. Nothing is retried, and an installation's activation is sent only once.
namespace rail::online {

// Runs its operations through SdkPatchPoints, which can take over a call before the built-in code.
class MSdkDataReporterPcAd360 final : public AMSdkDataReporter {
public:
    String Flag() const override { return "oc_pc_360"; }
    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs&) override { TrackConversion("TrackRegister", "REGISTERED"); }
    void TrackCreateRole(const CreateRoleArgs&) override { TrackConversion("TrackCreateRole", "ROLE_CREAT"); }
    void TrackIAP(const PurchaseArgs&) override { TrackConversion("TrackIAP", "ORDER"); }
    void TrackAppActivation();
    void UpdateData(const String& evt);  // refused until the identifiers have arrived
    String MakeJsonStr(const String& e);

    // Both are empty until OnRecvTrack has parsed a reply, and both are needed to send.
    String ClickId = "", Industry = "";

private:
    // Passes `this` along, so the points are tied to this reporter object.
    SdkPatchPoints Points(std::string_view operation) { return {"MSdkDataReporterPcAd360", operation, this}; }
    static void Log(std::string_view content);
    void OnRecvTrack(const String& body);
    void TrackConversion(std::string_view operation, const String& evt);
};

// Stays disabled until it has a TrackId.
class MSdkDataReporterPcAdZumazuma final : public AMSdkDataReporter {
public:
    String Flag() const override { return "oc_pc_zm"; }
    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs& args) override;
    void TrackIAP(const PurchaseArgs& args) override;
    void TrackAppFirstActive();
    // Called by TrackAppFirstActive right after the activation report.
    void TrackFormSubmit() { SendConversion("FORM_SUBMIT", "TrackFormSubmit"); }
    void OnRecvTrackId(std::int64_t code, const String& jsonStr);
    bool IsEnable() const;

    String TrackId = "";
    // Both addresses are read from the runtime settings when the object is constructed, so later
    // changes there don't reach it.
    String UrlGetTrackIdOnline = SdkRuntimeSetting::Get().accounts.zumazumaTrackIdUrl;
    String UrlReport = SdkRuntimeSetting::Get().accounts.zumazumaReportUrl;

private:
    void SendConversion(const char* type, const char* operation) const;
};

// Reports even before its token has arrived.
class MSdkDataReporterPcAdTencent final : public AMSdkDataReporter {
public:
    String Flag() const override { return "oc_pc_tx"; }
    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs& args) override;
    void TrackIAP(const PurchaseArgs& args) override;
    void TrackAppFirstActive();
    void SimpleTrack(const String& trackType) const;
    void OnReceive(std::int64_t code, const String& jsonStr);
    // True without a token, which is why events can go out before the reply to Init.
    bool IsEnable() const;
    String MakeReportURL() const;
    String MakeReportJsonContent(const String& actionType) const;

    // Used in the address only if the settings hold no token.
    String AccessToken = "";
};

}  // namespace rail::online
