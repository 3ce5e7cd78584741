/*
 * Creates channels from a table and connects their events to patches and to the game.
 * `CreateChannel` finds the row for an id, and the row's `create` makes an object that keeps a
 * reference to that row for its answers and patch points. `Init` then makes the listener object
 * and offers the SDK's setup. Requests go through `OfferToPatch`, while SDK callbacks raise their
 * own patch points or go on to `PayMgr` or `GameSdkMonoMgr`.
 */
#include "online/sdk/channels.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/split.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/transform.h"
#include "online/payment/pay_mgr.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

// A channel keeps a reference to its row, so a row must outlive every channel made from it; those
// in `channelRows` last for the whole program.
struct ChannelRow {
    std::string_view id;
    std::string_view classId;  // for patches
    Shared<AMSdkChannel> (*create)(const ChannelRow& row);
    // Read as a C string, so a `.data()` used here must come from a view of a whole literal, which
    // ends in a null.
    const char* flag = "";
    std::int32_t loginType = 0;
    bool reportsData = false;
    // An operation missing from this list never reaches patches through `OfferToPatch`. Names must
    // match the ones passed there exactly.
    std::string_view patchedOperations;  // separated by spaces
};

namespace {

// Gives each class a plain function with the same signature, so the table can hold it as a
// pointer.
template <class T>
Shared<AMSdkChannel> NewChannel(const ChannelRow& row) {
    return MakeShared<T>(row);
}

// Fields left out take the defaults above: `Harmony` and `Steam` have an empty flag, login type 0,
// no data reports and no patched operations.
constexpr ChannelRow channelRows[] = {
    {.id = MSdkChannelConst::QuickSdk,
     .classId = "MSdkChannelQuickSdk",
     .create = NewChannel<AMSdkChannel>,
     .flag = nullptr,
     .loginType = -1,
     .reportsData = true},
    {.id = MSdkChannelConst::Xok,
     .classId = "MSdkChannelXok",
     .create = NewChannel<MSdkChannelXok>,
     .flag = MSdkChannelConst::Xok.data(),
     .loginType = -1,
     .patchedOperations = "Login Pay"},
    {.id = MSdkChannelConst::Parq,
     .classId = "MSdkChannelParq",
     .create = NewChannel<MSdkChannelParq>,
     .flag = MSdkChannelConst::Parq.data(),
     .loginType = -1,
     .patchedOperations = "InitSdk Login Logout Pay OpenUserCenter BindAccount"},
    {.id = MSdkChannelConst::ZumaPC,
     .classId = "MSdkChannelZumaPC",
     .create = NewChannel<MSdkChannelZumaPC>,
     .flag = MSdkChannelConst::ZumaPC.data()},
    {.id = MSdkChannelConst::Harmony, .classId = "MSdkChannelHarmony", .create = NewChannel<MSdkChannelHarmony>},
    {.id = MSdkChannelConst::Steam, .classId = "MSDKChannelSteam", .create = NewChannel<MSDKChannelSteam>},
};

}  // namespace

Shared<AMSdkChannel> MSdkChannelCreator::CreateChannel(std::string_view channelFlag) {
    HOT_PATCH_STATIC(MSdkChannelCreator, CreateChannel, channelFlag);
    // Compares the whole id, case included. "parq" finds the third row and yields an
    // `MSdkChannelParq`; "Parq" reaches the end and yields null.
    const auto* row = std::ranges::find(channelRows, channelFlag, &ChannelRow::id);
    return row == std::end(channelRows) ? nullptr : row->create(*row);
}

void AMSdkChannel::Init(engine::GameObject& parent) {
    // Made before the patch point, so that a patch for "InitSdk" can already attach components to
    // it. Of the rows above, only `Parq` lists that operation.
    ThirdSdkListener = engine::GameObject::Create("MSdkChannelThirdListener", parent.GetTransform());
    OfferToPatch("InitSdk");
}

void AMSdkChannel::SetProductList(std::vector<String> products) {
    // An empty list keeps the products set earlier, so this can't be used to clear them.
    if (products.empty()) return MSdkLog::Log("SetProductList Return products == null || products.Count <= 0");
    ProductList = std::move(products);
}

std::int32_t AMSdkChannel::GetLoginType() { return _row.loginType; }
// Not a substitute for the id: `Harmony` and `Steam` give an empty flag, and the row of `QuickSdk`
// holds a null one.
String AMSdkChannel::GetChannelFlag() const { return _row.flag; }
bool AMSdkChannel::UseChannelDataReport() const { return _row.reportsData; }
std::string_view AMSdkChannel::ClassId() const { return _row.classId; }

void AMSdkChannel::OfferToPatch(std::string_view operation) {
    // Splitting makes this a match of whole names. "Login Pay" becomes "Login" and "Pay", so `Xok`
    // offers those two and a call of its `Logout` does nothing.
    if (std::ranges::count(Split(_row.patchedOperations, " "), operation) > 0)
        SdkPatchPoints(ClassId(), operation, this).Around();
}

// Raised directly, so it needs no entry in `patchedOperations`, which covers only the operations
// sent through `OfferToPatch`.
void MSDKChannelSteam::OnLogin(bool success, const String& loginTicket, const String& steamId) {
    SdkPatchPoints(ClassId(), "OnLogin", this, ListOf({success, loginTicket, steamId})).Around();
}

void MSdkChannelXok::OnLoginSuccess(const String& viewId, const String& accessToken) {
    SdkPatchPoints(ClassId(), "OnLoginSuccess", this, ListOf({viewId, accessToken})).Around();
}

void MSdkChannelXok::OnLoginFail() { SdkPatchPoints(ClassId(), "OnLoginFail", this).Around(); }

// Goes straight to `PayMgr` without a patch point, unlike the login results. The purchase data and
// its signature are passed on unchanged and kept out of the log.
void MSdkChannelXok::OnPaySuccess(const String& inAppPurchaseData, const String& inAppDataSignature) {
    MSdkLog::Log("[Xok]OnPaySuccess");
    PayMgr::Instance().OnXokPayFinish(true, inAppPurchaseData, inAppDataSignature);
}

// Ends in the same handler as success, with false and empty strings, so `PayMgr` learns of both
// outcomes in one place.
void MSdkChannelXok::OnPayFail() {
    MSdkLog::Log("[Xok]OnPayFail");
    PayMgr::Instance().OnXokPayFinish(false, "", "");
}

void MSdkChannelHarmony::OnLogin(const String& status, const String& data) {
    // A true answer means that a patch has taken the event over, so the rest is skipped.
    if (MSdkBreakHelper::Break(ClassId(), "beforeOnLogin", this, ListOf({status, data}))) return;
    MSdkLog::Log(Format("[HSM]MSdkChannelHarmony OnLogin status = {0}", status));  // the data holds the token
}

std::int32_t MSdkChannelParq::UseChannelLogin() {
    return MSdkBreakHelper::Break(ClassId(), "beforeUseChannelLogin", this) ? 2 : 1;
}

// The patch point only announces the query: the row's value, -1, is read before it and returned
// whatever the patch answers.
std::int32_t MSdkChannelParq::GetLoginType() {
    const std::int32_t loginType = AMSdkChannel::GetLoginType();
    MSdkBreakHelper::Break(ClassId(), "beforeGetLoginType", this);
    return loginType;
}

// The patch point comes first, so a patch that takes over also suppresses the log line and the
// notice to `GameSdkMonoMgr`.
void MSdkChannelParq::OnLogoutCallback(bool isSuccess, const String& msg) {
    if (MSdkBreakHelper::Break(ClassId(), "beforeOnLogoutCallback", this, ListOf({isSuccess, msg}))) return;
    MSdkLog::Log(Format("[Parq]OnLogoutCallback isSuccess={0} msg={1}", isSuccess, msg));
    GameSdkMonoMgr::Instance()->OnLogoutCallback(isSuccess, msg);
}

void MSdkChannelParq::OnBindSuccess() {
    if (!MSdkBreakHelper::Break(ClassId(), "beforeOnBindSuccess", this)) GameSdkMonoMgr::Instance()->OnBindSuccess();
}

// The flag is passed on as it is, so `GameSdkMonoMgr` hears of the view both opening and closing
// unless a patch takes over.
void MSdkChannelParq::OnViewShownChanged(bool isShown) {
    if (MSdkBreakHelper::Break(ClassId(), "beforeOnViewShownChanged", this, isShown)) return;
    GameSdkMonoMgr::Instance()->OnSdkViewShownChanged(isShown);
}

}  // namespace rail::online
