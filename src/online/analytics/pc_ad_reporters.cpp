/*
 * Sends conversions to three advertising platforms through one small HTTP layer. Each reporter's
 * Init requests an identifier or token, the reply handler stores it, and later events are turned
 * into a GET or POST that SendAdRequest starts as a coroutine. Requests therefore finish after the
 * calling method has returned, and handlers hold a Ref to the reporter instead of a bare pointer.
 * Settings switch reporters and single events off, and a stored preference limits the activation
 * to one report.
 */
#include "online/analytics/pc_ad_reporters.h"

#include "base/text/first_non_empty.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/util/time_tool.h"
#include "engine/net/web_request.h"
#include "engine/platform/player_prefs.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_helper.h"
#include "online/server/server_util.h"

namespace rail::online {

namespace {

using AdSettings = MSDKExternSetting;
using engine::WebRequest;
using ReplyHandler = std::function<void(const WebRequest& reply)>;

// Switches are compared with this value alone, so any other setting, 0 included, leaves the report
// on.
constexpr std::int32_t reportOff = 2;

// Either handler may be left empty, and that outcome then passes without notice.
struct AdRequest {
    String url;
    String json;  // posted; null for a GET
    std::vector<std::pair<String, String>> headers;
    ReplyHandler onSuccess, onFailure;
};

// Takes the request by value so that the coroutine's frame owns the strings and handlers; a
// reference could dangle once the caller returns while this is suspended.
engine::Routine RunAdRequest(AdRequest request) {
    // Null, not empty, is what selects GET: an empty but non-null body would still be posted.
    WebRequest web(request.url, request.json.IsNull() ? engine::WebMethod::Get : engine::WebMethod::Post);
    if (!request.json.IsNull()) web.SetBody(request.json.Str(), "application/json;charset=utf-8");
    for (const auto& header : request.headers) web.SetHeader(header.first, header.second);
    web.Send();
    co_await web;
    // HTTP errors and network errors share the failure handler. The reference is good here because
    // `request` lives in the coroutine's frame.
    const ReplyHandler& handler = web.IsHttpError() || web.IsNetworkError() ? request.onFailure : request.onSuccess;
    if (handler) handler(web);
}

// A deployment that gives no address doesn't use the service.
void SendAdRequest(AdRequest request) {
    // The second test catches addresses built by Format: with an empty base, "{0}?conv_type={1}"
    // yields "?conv_type=USER_COST", which isn't empty but has no host.
    if (request.url.IsNullOrEmpty() || request.url.View().starts_with('?')) return;
    GameSdkHelper::CallCoroutine(RunAdRequest(std::move(request)));
}

// Returns true only once for each installation.
bool ClaimFirstActivation(std::string_view preference) {
    engine::PlayerPrefs& preferences = engine::PlayerPrefs::Get();
    // Each reporter passes its own preference name, so claiming one platform's activation leaves
    // the others open.
    if (preferences.GetInt(preference) == 1) return false;
    preferences.SetInt(preference, 1);
    preferences.Save();  // before the report, which a crash must not repeat
    return true;
}

std::int64_t UnixMilliseconds() { return static_cast<std::int64_t>(TimeTool::UnixMillisecondsTimeStamp()); }

}  // namespace

// The reply can arrive after the reporter is gone, so the handler tests its Ref before using it.
void MSdkDataReporterPcAd360::Init(const InitArgs&) {
    const auto onSuccess = [self = Ref(this)](const WebRequest& reply) {
        if (self) self->OnRecvTrack(reply.Body());
    };
    const auto onFailure = [](const WebRequest&) { Log("InitAsync Fail!!"); };
    Points("Init").Around([&] {
        SendAdRequest({.url = AdSettings::PcAdReport360GetArgsUrl, .onSuccess = onSuccess, .onFailure = onFailure});
    });
}

// Expects a `track` of the form industry:click. "12:abc" sets Industry to "12" and ClickId to
// "abc", and further parts are ignored. With a missing track or no colon it logs and leaves both
// fields as they were, so UpdateData goes on refusing if they are still empty.
void MSdkDataReporterPcAd360::OnRecvTrack(const String& body) {
    const String track = JsonObject(body).TextOr("track", "");
    if (track.IsNullOrEmpty()) return Log("InitAsync Fail! track is nil");
    // The parts are views into `track`, which must stay alive and unchanged while they are read.
    const std::vector<std::string_view> parts = Split(track, ":");
    if (parts.size() < 2) return Log("InitAsync Fail! track length is less then two");
    Industry = parts[0];
    ClickId = parts[1];
    Log(Format("InitAsync Success!content = {0},ClickId = {1},Industry = {2}", body, ClickId, Industry));
}

void MSdkDataReporterPcAd360::TrackAppActivation() {
    const SdkPatchPoints points = Points("TrackAppActivation");
    // The order matters: if Before takes over the call, the short circuit leaves the one-time
    // claim unspent.
    if (points.Before() || !ClaimFirstActivation("PcAd360_AppFirstActive")) return;
    UpdateData("APP_ACTIVATION");
    points.After();
}

// Shared path of the register, create-role and purchase events. `operation` names the patch point
// and the log line, while `evt` is what the platform receives: TrackIAP passes "ORDER".
void MSdkDataReporterPcAd360::TrackConversion(std::string_view operation, const String& evt) {
    Points(operation).Around([&] {
        Log(String("Start ", operation));
        UpdateData(evt);
    });
}

// Signs and posts one event. An early return, whether from Before or for want of identifiers, also
// skips After.
void MSdkDataReporterPcAd360::UpdateData(const String& evt) {
    if (Points("UpdateData").Before()) return;
    if (ClickId.IsNullOrEmpty() || Industry.IsNullOrEmpty())
        return Log("UpdateData Failed! ClickId or Industry is NULL");
    // Built once and used for both signature and post. A second MakeJsonStr call could carry a
    // later trans_id, and the signature would no longer match the body.
    const String body = MakeJsonStr(evt);
    // The digest covers the secret followed directly by the body, so any change to the body after
    // this point invalidates it.
    const String signature = LowerCaseMd5(String(AdSettings::PcAdReport360Secret, body));
    Log(Format("Start AsyncUploadData url = {0},sign={1},jsonStr={2}", AdSettings::PcAdReport360UploadUrl, signature,
               body));
    // Makes a handler for each outcome. It keeps only the pointer to the word, which is fine for
    // string literals because they last as long as the program.
    const auto logOutcome = [](const char* outcome) {
        return [outcome](const WebRequest& reply) {
            Log(Format("Upload {0}! code = {1},msg={2}", outcome, reply.ResponseCode(), reply.Body()));
        };
    };
    SendAdRequest({.url = AdSettings::PcAdReport360UploadUrl,
                   .json = body,
                   .headers = {{"App-Sign", signature}, {"App-Key", AdSettings::PcAdReport360AppKey}},
                   .onSuccess = logOutcome("Success"),
                   .onFailure = logOutcome("Failed")});
    // Runs once the request has been handed over, not when the reply arrives.
    Points("UpdateData").After();
}

// Wraps the event as data, holding data_industry and data_detail; the click identifier, event name
// and trans_id sit in the detail. The result stays "" if the patch point doesn't run the body.
String MSdkDataReporterPcAd360::MakeJsonStr(const String& e) {
    String json = "";
    Points("MakeJsonStr").Around([&] {
        const Value detail = MapOf({{"qhclickid", ClickId},
                                    {"jzqs", AdSettings::PcAdReport360jzqs},
                                    {"event", e},
                                    {"trans_id", std::to_string(UnixMilliseconds())}});
        json = ToJson(MapOf({{"data", MapOf({{"data_industry", Industry}, {"data_detail", detail}})}}));
    });
    return json;
}

void MSdkDataReporterPcAd360::Log(std::string_view content) {
    if (AdSettings::PcAdReport360Loggable != reportOff) MSdkLog::Log(String("[PcAd360]", content));
}

// No failure handler is given: if the request fails, TrackId stays empty and IsEnable keeps the
// reporter quiet.
void MSdkDataReporterPcAdZumazuma::Init(const InitArgs&) {
    const auto onSuccess = [self = Ref(this)](const WebRequest& reply) {
        if (self) self->OnRecvTrackId(reply.ResponseCode(), reply.Body());
    };
    SendAdRequest({.url = UrlGetTrackIdOnline, .onSuccess = onSuccess});
}

// The status code is ignored. An empty body changes nothing, but a reply without `track` resets
// TrackId to "", which makes the TrackAppFirstActive call below return at once.
void MSdkDataReporterPcAdZumazuma::OnRecvTrackId(std::int64_t, const String& jsonStr) {
    if (jsonStr.IsNullOrEmpty()) return;
    TrackId = JsonObject(jsonStr).TextOr("track", "");
    TrackAppFirstActive();
}

bool MSdkDataReporterPcAdZumazuma::IsEnable() const {
    return !TrackId.IsNullOrEmpty() && AdSettings::PcAdZumazumaReportEnable != reportOff;
}

// The switches are tested before the claim, so a reporter that is off or has no identifier doesn't
// use up the installation's single activation.
void MSdkDataReporterPcAdZumazuma::TrackAppFirstActive() {
    if (!IsEnable() || AdSettings::PcAdZumazumaReportFirstActive == reportOff) return;
    if (!ClaimFirstActivation("PcAdZumazuma_AppFirstActive")) return;
    SendConversion("APP_FIRST_ACTIVE", "TrackAppFirstActive");
    // Reached only after a successful claim, so from here the form event goes out once as well.
    TrackFormSubmit();
}

void MSdkDataReporterPcAdZumazuma::TrackRegister(const RegisterArgs&) {
    if (IsEnable() && AdSettings::PcAdZumazumaReportRegister != reportOff)
        SendConversion("USER_REGISTER", "TrackRegister");
}

// Only the fact of a purchase is reported; its amount and status are not read.
void MSdkDataReporterPcAdZumazuma::TrackIAP(const PurchaseArgs&) {
    if (IsEnable() && AdSettings::PcAdZumazumaReportIAP != reportOff) SendConversion("USER_COST", "TrackIAP");
}

// Puts everything in the query and leaves `json` null, which makes it a GET. A purchase becomes
// conv_type=USER_COST with conv_count=1, the current milliseconds and the TrackId. `operation`
// only labels the log line and is kept as a pointer, so pass a literal.
void MSdkDataReporterPcAdZumazuma::SendConversion(const char* type, const char* operation) const {
    const auto onSuccess = [operation](const WebRequest& reply) {
        MSdkLog::Log(Format("[PcAdZumazuma]{0} Code = {1} str = {2}", operation, reply.ResponseCode(), reply.Body()));
    };
    SendAdRequest({.url = Format("{0}?conv_type={1}&conv_count=1&conv_time={2}&track_id={3}", UrlReport, type,
                                 UnixMilliseconds(), TrackId),
                   .onSuccess = onSuccess});
}

void MSdkDataReporterPcAdTencent::Init(const InitArgs&) {
    const auto onSuccess = [self = Ref(this)](const WebRequest& reply) {
        if (self) self->OnReceive(reply.ResponseCode(), reply.Body());
    };
    // When the reporter is off, not even the token is requested.
    if (IsEnable()) SendAdRequest({.url = AdSettings::PcAdTencentGetTokenUrl, .onSuccess = onSuccess});
}

// Storing the token comes first because the activation report that follows may put it in its
// address.
void MSdkDataReporterPcAdTencent::OnReceive(std::int64_t, const String& jsonStr) {
    if (jsonStr.IsNullOrEmpty()) return;
    AccessToken = JsonObject(jsonStr).TextOr("token", "");
    TrackAppFirstActive();
}

// Doesn't ask for a token, unlike the Zumazuma check, which needs its TrackId.
bool MSdkDataReporterPcAdTencent::IsEnable() const { return AdSettings::PcAdTencentReportEnable != reportOff; }

void MSdkDataReporterPcAdTencent::TrackAppFirstActive() {
    if (!IsEnable() || AdSettings::PcAdTencentReportFirstActive == reportOff) return;
    if (ClaimFirstActivation("PcAdTencent_AppFirstActive")) SimpleTrack("ACTIVATE_APP");
}

// Tests only the event's own switch; SimpleTrack checks the reporter's.
void MSdkDataReporterPcAdTencent::TrackRegister(const RegisterArgs&) {
    if (AdSettings::PcAdTencentReportRegister != reportOff) SimpleTrack("REGISTER");
}

void MSdkDataReporterPcAdTencent::TrackIAP(const PurchaseArgs&) {
    if (AdSettings::PcAdTencentReportIAP != reportOff) SimpleTrack("PURCHASE");
}

// Has no handlers, so neither a reply nor a failure is logged.
void MSdkDataReporterPcAdTencent::SimpleTrack(const String& trackType) const {
    if (IsEnable()) SendAdRequest({.url = MakeReportURL(), .json = MakeReportJsonContent(trackType)});
}

String MSdkDataReporterPcAdTencent::MakeReportURL() const {
    // A token from the settings takes precedence over the fetched one. The nonce is the current
    // time in milliseconds, so it changes from one millisecond to the next.
    return Format("{0}?access_token={1}&timestamp={2}&nonce={3}", AdSettings::PcAdTencentReportURL,
                  FirstNonEmpty({AdSettings::PcAdTencentAccessToken, AccessToken}), TimeTool::UnixTimeStamp(),
                  UnixMilliseconds());
}

// The platform takes a list of actions; this sends a list of one, stamped with the time of the
// call.
String MSdkDataReporterPcAdTencent::MakeReportJsonContent(const String& actionType) const {
    const Value action = MapOf({{"action_time", TimeTool::UnixTimeStamp()}, {"action_type", actionType}});
    return ToJson(MapOf({{"account_id", AdSettings::PcAdTencentAccountId},
                         {"user_action_set_id", AdSettings::PcAdTencentDataSourceId},
                         {"actions", ListOf({action})}}));
}

}  // namespace rail::online
