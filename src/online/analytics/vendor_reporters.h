/*
 * Declares reporters that share the AMSdkDataReporter interface but differ in what they keep.
 * Adjust and ThinkingData hold flags that gate orders and purchases, and ThinkingData also
 * remembers the player. The Firebase and GDT reporters keep no state and rely on a scene object
 * and a shared bridge instead.
 */
#pragma once

#include "online/analytics/data_reporter.h"
#include "online/sdk/sdk_support.h"

// The reporters that drive a vendor's SDK.
namespace rail::online {

// Values set in the override settings win over the runtime settings, for the app token as well as
// for the event tokens. The public event methods also serve callers that have a token of their
// own.
class MSdkDataReporterAdjust final : public AMSdkDataReporter {
public:
    String Flag() const override { return "adjust"; }
    bool DontUseCustomKeyLimit() const override;

    void Init(const InitArgs& args) override;
    void ApplicationPause(bool pauseStatus) override;
    void TrackRegister(const RegisterArgs& args) override;
    void TrackLogin(const LoginArgs& args) override;
    void TrackOrder(const OrderArgs& args) override;
    void TrackIAP(const PurchaseArgs& args) override;

    // Events are named by tokens from the service's dashboard. An empty token sends nothing.
    void TrackSimpleEvent(const String& token);
    void TrackRevenueEvent(const String& token, float amount, const String& currency);
    void TrackCallbackEvent(const String& token, const EventProperties& parameters);
    void TrackPartnerEvent(const String& token, const EventProperties& parameters);

    // The class only reads this flag, so its owner must turn it on before any revenue is sent.
    bool _isTrackOrder = false;  // also covers purchases

private:
    SdkPatchPoints Points(std::string_view operation, Value args) {
        return {"MSdkDataReporterAdjust", operation, this, std::move(args)};
    }
    bool ReportsOrders() const;
    // Drops events without a token; runs After only once the event is sent.
    void SendEvent(const SdkPatchPoints& points, const String& token, const Value& details);
};

// Only Init, TrackOrder and TrackIAP go through patch points; the other events are sent directly.
// TrackEnterGame should come before events that carry the player's id.
class MSdkDataReporterThinkingData final : public AMSdkDataReporter {
public:
    String Flag() const override { return "thinkingdata"; }
    bool DontUseCustomKeyLimit() const override { return true; }

    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs& args) override;
    void TrackLogin(const LoginArgs& args) override;
    void TrackLogout() override;
    void TrackEnterGame(const EnterGameArgs& args) override;
    void TrackCreateRole(const CreateRoleArgs& args) override;
    void TrackOrder(const OrderArgs& args) override;
    void TrackIAP(const PurchaseArgs& args) override;
    void TrackCustom(const CustomArgs& args) override;

    // Orders and purchases are gated separately here, unlike in the Adjust reporter, where one
    // flag covers both.
    bool _isTrackOrder = false, _isTrackIAP = false;

private:
    SdkPatchPoints Points(std::string_view operation, Value args) {
        return {"MSdkDataReporterThinkingData", operation, this, std::move(args)};
    }

    String uid;  // null until the player enters the game
};

// Init only brings up the object that handles push messages; custom events go to the analytics SDK
// without passing through it.
class MSdkDataReporterFirebase final : public AMSdkDataReporter {
public:
    String Flag() const override { return "firebase"; }
    void Init(const InitArgs& args) override;
    void TrackCustom(const CustomArgs& args) override;  // throws for a property that isn't a string
};

// Forwards to the shared bridge, which logs native errors, so a report made before Init does
// nothing.
class MSdkDataReporterGDTAndroid final : public AMSdkDataReporter {
public:
    String Flag() const override { return nullptr; }
    void Init(const InitArgs& args) override;
    void TrackRegister(const RegisterArgs& args) override;
    void TrackLogin(const LoginArgs& args) override;
    void TrackCreateRole(const CreateRoleArgs& args) override;
    void TrackIAP(const PurchaseArgs& args) override;
};

}  // namespace rail::online
