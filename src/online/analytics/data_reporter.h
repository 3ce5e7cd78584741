/*
 * Defines the argument records for the game's analytics events and the base class that receives
 * them. A caller uses a TryTrack method, which consults the reporter's deny list and, for custom
 * events, its allow list, and then calls the virtual Track method of the same name. Those do
 * nothing by default, so a reporter ignores whatever it doesn't override. The lists belong to one
 * reporter object, so each reporter can be limited separately.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "base/value/collection.h"

namespace rail::online {

using EventProperties = Shared<Collection>;  // a script's table, passed on unchanged; may be null

struct MSdkDataReporterArgsInit {
    String Channel, SubPackageAdMark;
};
struct MSdkDataReporterArgsTrackRegister {
    String RegisterType, RegisterStatus;
    EventProperties CustomProperties;
};
struct MSdkDataReporterArgsTrackLogin {
    String LoginType, LoginStatus;
    EventProperties CustomProperties;
};
// Every field is text, the level and balance included.
struct MSdkDataReporterArgsTrackEnterGame {
    String AccountId, RoleID, RoleName, RoleGender, RoleLevel, RoleBalance;
};
struct MSdkDataReporterArgsTrackCreateRole {
    String GameRoleID, GameRoleName, GameRoleGender;
};
struct MSdkDataReporterArgsTrackUpdateRole {
    String RoleID, RoleName, RoleGender, RoleLevel, RoleBalance;
};
// PayAmount starts at 0, so an amount that was never set looks the same as a real zero.
struct MSdkDataReporterArgsTrackOrder {
    String OrderId, ProductId;
    double PayAmount = 0;
    String CurrencyType, PayType, Status;
    EventProperties CustomProperties;
};
// PayStatus starts at 0, which means success, so a failed purchase must set it explicitly.
struct MSdkDataReporterArgsTrackIAP {
    String OrderId;
    double PayAmount = 0;
    String CurrencyType, PayType, ProductId, ProductName;
    std::int32_t ProductNum = 0;
    std::int32_t PayStatus = 0;  // 0 is success
    String FailReason;
    EventProperties CustomProperties;
};
struct MSdkDataReporterArgsTrackCustom {
    String EventName;
    EventProperties CustomProperties;
};

// Passes the game's events on to one analytics or advertising service. Override the events that the service takes.
class AMSdkDataReporter : public Object {
public:
    using InitArgs = MSdkDataReporterArgsInit;
    using RegisterArgs = MSdkDataReporterArgsTrackRegister;
    using LoginArgs = MSdkDataReporterArgsTrackLogin;
    using EnterGameArgs = MSdkDataReporterArgsTrackEnterGame;
    using CreateRoleArgs = MSdkDataReporterArgsTrackCreateRole;
    using UpdateRoleArgs = MSdkDataReporterArgsTrackUpdateRole;
    using OrderArgs = MSdkDataReporterArgsTrackOrder;
    using PurchaseArgs = MSdkDataReporterArgsTrackIAP;
    using CustomArgs = MSdkDataReporterArgsTrackCustom;

    virtual String Flag() const = 0;                              // the name that scripts select it by
    virtual bool DontUseCustomKeyLimit() const { return false; }  // whether custom events bypass the allow list
    bool IsFlagEqual(const String& flag) const { return Flag() == flag; }

    // Init and ApplicationPause have no TryTrack form: the lists apply to events alone.
    virtual void Init(const InitArgs&) {}
    virtual void ApplicationPause(bool /*pauseState*/) {}
    virtual void TrackRegister(const RegisterArgs&) {}
    virtual void TrackLogin(const LoginArgs&) {}
    virtual void TrackLogout() {}
    virtual void TrackEnterGame(const EnterGameArgs&) {}
    virtual void TrackCreateRole(const CreateRoleArgs&) {}
    virtual void TrackUpdateRole(const UpdateRoleArgs&) {}
    virtual void TrackOrder(const OrderArgs&) {}
    virtual void TrackIAP(const PurchaseArgs&) {}
    virtual void TrackCustom(const CustomArgs&) {}

    // The same, unless the lists forbid the event.
    void TryTrackRegister(const RegisterArgs& args);
    void TryTrackLogin(const LoginArgs& args);
    void TryTrackLogout();
    void TryTrackEnterGame(const EnterGameArgs& args);
    void TryTrackCreateRole(const CreateRoleArgs& args);
    void TryTrackUpdateRole(const UpdateRoleArgs& args);
    void TryTrackOrder(const OrderArgs& args);
    void TryTrackIAP(const PurchaseArgs& args);
    // The only one that also consults the allow list.
    void TryTrackCustom(const CustomArgs& args);

    // Only the maps' keys matter. They are shared with the caller, not copied.
    void SetCustomEventDict(const Shared<Collection>& allowed) { CustomEventDict = allowed; }
    // Replaces the previous list as a whole; passing null lifts all denials.
    void SetDontTrackEventDict(const Shared<Collection>& denied) { DontTrackEventDict = denied; }
    // Without a list this is false, so custom events are held back unless DontUseCustomKeyLimit
    // lets them through.
    bool ContainCustomEventKey(const String& key) const { return CustomEventDict && CustomEventDict->HasKey(key); }
    // Without a list this is false, so nothing is denied: the opposite effect of a missing allow
    // list.
    bool IsDontTrack(const String& key) const { return DontTrackEventDict && DontTrackEventDict->HasKey(key); }

private:
    // Because the maps are shared, a key that the caller adds later counts from the next check on.
    Shared<Collection> CustomEventDict, DontTrackEventDict;
};

}  // namespace rail::online
