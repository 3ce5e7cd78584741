// The facade's reporters, and the events that scripts send them.

#include <algorithm>

#include "base/value/conversion.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_sdk_const.h"
#include "online/analytics/pc_ad_reporters.h"
#include "online/analytics/solar_engine.h"
#include "online/analytics/vendor_reporters.h"
#include "online/publisher/sdk_helper.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_mono_mgr.h"

namespace rail::online {

namespace {

using Reporter = AMSdkDataReporter;

// Converts the Shared<T> to Shared<Reporter> on return, so all instances have one signature and
// reporterRows can hold them as plain function pointers. T must derive from Reporter and need no
// constructor arguments.
template <class T>
Shared<Reporter> NewReporter() {
    return MakeShared<T>();
}

// Both members are functions, so the settings are read when InitDataReporter walks the rows, not
// when the table is built, and a row that is switched off constructs nothing.
struct ReporterRow {
    bool (*isUsed)();
    Shared<Reporter> (*create)();
};

// In the order in which they receive events, after the channel's own.
constexpr ReporterRow reporterRows[] = {
    {MSDKExternSetting::IsUseSolarEngine, NewReporter<SolarEngineReporter>},
    {MSDKExternSetting::IsUseThinkingData, NewReporter<MSdkDataReporterThinkingData>},
    {MSDKExternSetting::IsUsePcAdZumazuma, NewReporter<MSdkDataReporterPcAdZumazuma>},
    {MSDKExternSetting::IsUsePcAdTencent, NewReporter<MSdkDataReporterPcAdTencent>},
    {MSDKExternSetting::IsUseAdjust, NewReporter<MSdkDataReporterAdjust>},
    {MSDKExternSetting::IsUseFirebase, NewReporter<MSdkDataReporterFirebase>},
    {MSDKExternSetting::IsUsePcAd360, NewReporter<MSdkDataReporterPcAd360>},
    {MSDKExternSetting::IsUseGdtAndroidSdk, NewReporter<MSdkDataReporterGDTAndroid>},
};

// Reads an event from a script's table. Numbers are required; reporters get "nil" for a missing string.
struct EventTable {
    // Replaces only a null string by missingText. With the default, a table without order_id
    // yields "nil"; with EventTable{*table, nullptr} the same table yields a null string.
    String Text(const char* key) const {
        const String text = TextOf(table.Get(key));
        return text.IsNull() ? missingText : text;
    }
    // The key paystatus has no underscore, unlike pay_amount and pay_type. A table with pay_amount
    // 4.99 and no pay_type gives PayAmount 4.99 and, by default, PayType "nil".
    MSdkDataReporterArgsTrackIAP Purchase() const {
        return {.OrderId = Text("order_id"),
                .PayAmount = table.Get<double>("pay_amount"),
                .CurrencyType = Text("currency_type"),
                .PayType = Text("pay_type"),
                .ProductId = Text("product_id"),
                .ProductName = Text("product_name"),
                .ProductNum = table.Get<std::int32_t>("product_num"),
                .PayStatus = table.Get<std::int32_t>("paystatus")};
    }
    // Unlike a purchase, an order carries its status as text, and it has no product fields.
    MSdkDataReporterArgsTrackOrder Order() const {
        return {.OrderId = Text("order_id"),
                .PayAmount = table.Get<double>("pay_amount"),
                .CurrencyType = Text("currency_type"),
                .PayType = Text("pay_type"),
                .Status = Text("status")};
    }
    // account_id goes around Text, so a missing one stays as TextOf returns it and is not replaced
    // by "nil". TrackEnterGame also hands this value to the data tracker.
    MSdkDataReporterArgsTrackEnterGame EnterGame() const {
        return {.AccountId = TextOf(table.Get("account_id")),
                .RoleID = Text("roleId"),
                .RoleName = Text("roleName"),
                .RoleGender = Text("roleGender"),
                .RoleLevel = Text("roleLevel"),
                .RoleBalance = Text("roleBalance")};
    }
    MSdkDataReporterArgsTrackCreateRole CreateRole() const {
        return {.GameRoleID = Text("roleId"), .GameRoleName = Text("roleName"), .GameRoleGender = Text("roleGender")};
    }
    MSdkDataReporterArgsTrackUpdateRole UpdateRole() const {
        return {.RoleID = Text("roleId"),
                .RoleName = Text("roleName"),
                .RoleGender = Text("roleGender"),
                .RoleLevel = Text("roleLevel"),
                .RoleBalance = Text("roleBalance")};
    }

    // Only a reference, so an EventTable must not outlive the table it reads. The callers here
    // create one, take a single record from it and drop it within one statement.
    const engine::LuaTable& table;
    // Must stay the second member, because callers set it by position in EventTable{*table,
    // nullptr}.
    String missingText = "nil";
};

}  // namespace

// These iterate over a copy, because a patch may initialize the SDKs again.
template <class Args>
void GameSdkMonoMgr::ReportToAll(void (Reporter::*report)(const Args&), const Args& args) const {
    // When a caller passes a braced list, Args is deduced from the method pointer alone. The
    // copied vector shares ownership of the reporters, so they live until the loop ends even if
    // InitDataReporter clears the list meanwhile.
    for (const Shared<Reporter>& reporter : std::vector(DataReporterSdk)) (*reporter.*report)(args);
}

template <class Args>
void GameSdkMonoMgr::ReportTo(const String& flag, void (Reporter::*report)(const Args&), const Args& args) const {
    // Serves the first match only, and an unknown flag reports nothing. The local pointer keeps
    // the reporter alive during the call, even if the list is rebuilt in the middle of it.
    if (const Shared<Reporter> reporter = GetOneDataReporter(flag)) (*reporter.*report)(args);
}

// Unlike ReportTo, this does not stop at the first match: if two reporters answer to the flag,
// both get the call.
template <class Args>
void GameSdkMonoMgr::ReportToEach(const String& flag, void (Reporter::*report)(const Args&), const Args& args) const {
    for (const Shared<Reporter>& reporter : std::vector(DataReporterSdk)) {
        if (reporter->IsFlagEqual(flag)) (*reporter.*report)(args);
    }
}

// Rebuilds the list from nothing, so a second call replaces the reporters instead of doubling
// them. The channel's own reporter goes in first, and MSdkChannel must already be set for it to be
// included.
void GameSdkMonoMgr::InitDataReporter(const String& channel) {
    DataReporterSdk.clear();
    if (MSdkChannel && MSdkChannel->UseChannelDataReport()) {
        // A channel may ask for its own reporting and still return null. Nothing is added then,
        // since the loops call through the list's pointers without a check.
        if (Shared<Reporter> own = MSdkChannel->CreateChannelDataReporter()) DataReporterSdk.push_back(std::move(own));
    }
    for (const ReporterRow& row : reporterRows) {
        if (row.isUsed()) DataReporterSdk.push_back(row.create());
    }
    // Init runs only once the list is complete, so the reporters are set up in the same order in
    // which they later receive events.
    ReportToAll(&Reporter::Init, {.Channel = channel, .SubPackageAdMark = GameSdkConst::GetAdMark()});
}

void GameSdkMonoMgr::OnApplicationPause(bool pauseStatus) {
    for (const Shared<Reporter>& reporter : std::vector(DataReporterSdk)) reporter->ApplicationPause(pauseStatus);
}

// Returns shared ownership of the first reporter that accepts the flag, or null if none does, so
// callers must check. List order decides between duplicates, which favours the channel's own.
Shared<Reporter> GameSdkMonoMgr::GetOneDataReporter(const String& flag) const {
    const auto found =
        std::ranges::find_if(DataReporterSdk, [&](const auto& reporter) { return reporter->IsFlagEqual(flag); });
    return found == DataReporterSdk.end() ? nullptr : *found;
}

// All matching reporters are handed the same collection, because only the pointer is passed on
// here, not a copy of the contents.
void GameSdkMonoMgr::SetDontTrackEventDict(const String& flag, const Shared<Collection>& dict) {
    HOT_PATCH(GameSdkMonoMgr, SetDontTrackEventDict, flag, dict);
    ReportToEach(flag, &Reporter::SetDontTrackEventDict, dict);
}

void GameSdkMonoMgr::SetCustomEventDict(const String& flag, const Shared<Collection>& attributes) {
    HOT_PATCH(GameSdkMonoMgr, SetCustomEventDict, flag, attributes);
    ReportToEach(flag, &Reporter::SetCustomEventDict, attributes);
}

// The record takes type, status and attributes by position, in another order than the parameters.
// Type and status are both strings, so swapping them would still compile.
void GameSdkMonoMgr::TrackRegister(const EventProperties& customAttributes, const String& register_type,
                                   const String& register_status) {
    HOT_PATCH(GameSdkMonoMgr, TrackRegister, customAttributes, register_type, register_status);
    ReportToAll(&Reporter::TryTrackRegister, {register_type, register_status, customAttributes});
}

void GameSdkMonoMgr::TrackLogin(const EventProperties& customAttributes, const String& login_type,
                                const String& login_status) {
    HOT_PATCH(GameSdkMonoMgr, TrackLogin, customAttributes, login_type, login_status);
    ReportToAll(&Reporter::TryTrackLogin, {login_type, login_status, customAttributes});
}

// Reads the table twice because the receivers get a missing string in different forms: the
// reporters "nil", and SdkHelper, which is called only with CN tracking on, null.
void GameSdkMonoMgr::TrackBuy(Table table) {
    HOT_PATCH(GameSdkMonoMgr, TrackBuy, table);
    ReportToAll(&Reporter::TryTrackIAP, EventTable{*table}.Purchase());
    if (MSDKExternSetting::IsUseCnTracking()) SdkHelper::TrackIAP(EventTable{*table, nullptr}.Purchase());
}

void GameSdkMonoMgr::TrackOrder(Table table) {
    HOT_PATCH(GameSdkMonoMgr, TrackOrder, table);
    ReportToAll(&Reporter::TryTrackOrder, EventTable{*table}.Order());
    if (MSDKExternSetting::IsUseCnTracking()) SdkHelper::TrackOrder(EventTable{*table, nullptr}.Order());
}

// The record is read before anyone is notified. Then the channel comes first, the tracker second
// and the reporters last; the reporters are told even if there is no channel or tracker.
void GameSdkMonoMgr::TrackEnterGame(Table table) {
    HOT_PATCH(GameSdkMonoMgr, TrackEnterGame, table);
    const MSdkDataReporterArgsTrackEnterGame args = EventTable{*table}.EnterGame();
    if (const auto channel = MSdkChannel) channel->OnEnterGame();
    const Shared<IThirdSDK> tracker = CurDataTracker();
    if (tracker && MSDKExternSetting::IsUseCnTracking()) tracker->TrackEnterGame(args.AccountId);
    ReportToAll(&Reporter::TryTrackEnterGame, args);
}

void GameSdkMonoMgr::TrackCreateRole(Table table) {
    HOT_PATCH(GameSdkMonoMgr, TrackCreateRole, table);
    ReportToAll(&Reporter::TryTrackCreateRole, EventTable{*table}.CreateRole());
}

void GameSdkMonoMgr::TrackUpdateRole(Table table) {
    HOT_PATCH(GameSdkMonoMgr, TrackUpdateRole, table);
    ReportToAll(&Reporter::TryTrackUpdateRole, EventTable{*table}.UpdateRole());
}

void GameSdkMonoMgr::TrackCustom(const String& customEventName, const EventProperties& attributes) {
    HOT_PATCH(GameSdkMonoMgr, TrackCustom, customEventName, attributes);
    ReportToAll(&Reporter::TryTrackCustom, {customEventName, attributes});
}

// Calls the reporter's TrackRegister, where the broadcast above goes through TryTrackRegister. The
// other SelectTrack methods differ from their broadcasts in the same way.
void GameSdkMonoMgr::SelectTrackRegisterAnyway(const String& flag, const EventProperties& customAttributes,
                                               const String& register_type, const String& register_status) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackRegisterAnyway, flag, customAttributes, register_type, register_status);
    ReportTo(flag, &Reporter::TrackRegister, {register_type, register_status, customAttributes});
}

void GameSdkMonoMgr::SelectTrackLoginAnyway(const String& flag, const EventProperties& customAttributes,
                                            const String& login_type, const String& login_status) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackLoginAnyway, flag, customAttributes, login_type, login_status);
    ReportTo(flag, &Reporter::TrackLogin, {login_type, login_status, customAttributes});
}

void GameSdkMonoMgr::SelectTrackBuyAnyway(const String& flag, Table table) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackBuyAnyway, flag, table);
    ReportTo(flag, &Reporter::TrackIAP, EventTable{*table}.Purchase());
}

void GameSdkMonoMgr::SelectTrackOrderAnyway(const String& flag, Table table) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackOrderAnyway, flag, table);
    ReportTo(flag, &Reporter::TrackOrder, EventTable{*table}.Order());
}

// Reaches the one reporter alone: the channel's OnEnterGame and the data tracker are left out,
// unlike in TrackEnterGame.
void GameSdkMonoMgr::SelectTrackEnterGameAnyway(const String& flag, Table table) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackEnterGameAnyway, flag, table);
    ReportTo(flag, &Reporter::TrackEnterGame, EventTable{*table}.EnterGame());
}

void GameSdkMonoMgr::SelectTrackCreateRoleAnyway(const String& flag, Table table) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackCreateRoleAnyway, flag, table);
    ReportTo(flag, &Reporter::TrackCreateRole, EventTable{*table}.CreateRole());
}

void GameSdkMonoMgr::SelectTrackUpdateRoleAnyway(const String& flag, Table table) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackUpdateRoleAnyway, flag, table);
    ReportTo(flag, &Reporter::TrackUpdateRole, EventTable{*table}.UpdateRole());
}

// Goes to all reporters with the flag, while the other SelectTrack methods stop at the first.
void GameSdkMonoMgr::SelectTrackCustomAnyway(const String& sdkFlag, const String& customEventName,
                                             const EventProperties& attributes) {
    HOT_PATCH(GameSdkMonoMgr, SelectTrackCustomAnyway, sdkFlag, customEventName, attributes);
    ReportToEach(sdkFlag, &Reporter::TrackCustom, {customEventName, attributes});
}

}  // namespace rail::online
