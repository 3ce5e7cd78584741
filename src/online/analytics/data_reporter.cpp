/*
 * Checks each event against the deny list, then hands it to the matching virtual Track method.
 * Built-in events use the fixed keys written here, such as "enter_game".
 */
#include "online/analytics/data_reporter.h"

namespace rail::online {

void AMSdkDataReporter::TryTrackRegister(const RegisterArgs& args) {
    if (!IsDontTrack("register")) TrackRegister(args);
}

void AMSdkDataReporter::TryTrackLogin(const LoginArgs& args) {
    if (!IsDontTrack("login")) TrackLogin(args);
}

void AMSdkDataReporter::TryTrackLogout() {
    if (!IsDontTrack("logout")) TrackLogout();
}

void AMSdkDataReporter::TryTrackEnterGame(const EnterGameArgs& args) {
    if (!IsDontTrack("enter_game")) TrackEnterGame(args);
}

void AMSdkDataReporter::TryTrackCreateRole(const CreateRoleArgs& args) {
    if (!IsDontTrack("create_role")) TrackCreateRole(args);
}

void AMSdkDataReporter::TryTrackUpdateRole(const UpdateRoleArgs& args) {
    if (!IsDontTrack("update_role")) TrackUpdateRole(args);
}

void AMSdkDataReporter::TryTrackOrder(const OrderArgs& args) {
    if (!IsDontTrack("order")) TrackOrder(args);
}

void AMSdkDataReporter::TryTrackIAP(const PurchaseArgs& args) {
    if (!IsDontTrack("iap")) TrackIAP(args);
}

// Custom events go by their own name and must pass two checks. Denial wins over the allow list,
// and without an allow list an event passes only if DontUseCustomKeyLimit returns true.
void AMSdkDataReporter::TryTrackCustom(const CustomArgs& args) {
    if (IsDontTrack(args.EventName)) return;
    if (DontUseCustomKeyLimit() || ContainCustomEventKey(args.EventName)) TrackCustom(args);
}

}  // namespace rail::online
