/*
 * Runs Google sign-in, screenshot sharing, the store review dialog and deep links on top of vendor
 * SDKs that are called by name. Requests go out through CallVendor with a callback wrapped as a
 * value, and the answer returns through that callback. Sign-in and sharing also check whether the
 * vendor is installed and otherwise report a failure themselves, so the caller still gets an
 * answer. Sharing and reviews run as routines because they have to wait first.
 */
#include "online/sdk/platform_services.h"

#include "base/text/first_non_empty.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/time/main_queue.h"
#include "engine/time/routine.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_helper.h"

namespace rail::online {

namespace {

constexpr std::string_view googleSignIn = "GoogleSignIn";
constexpr std::string_view shareSheet = "ShareSheet";
constexpr std::string_view playReview = "GooglePlayReview";
constexpr const char* sharedPictureName = "shared_img.png";

// Takes its arguments by value, because the routine is suspended during the screenshot and may
// outlive the references that TryStartShare received. The picture must be finished before its path
// goes to the share sheet.
engine::Routine CoroutineShare(MSdkShareArgs args, MSdkNativeShare::Callback callback) {
    engine::Log::Info("[MSDK]MSdkNativeShare-CoroutineShare Start");
    co_await GameSdkHelper::TakeScreenshot(sharedPictureName);
    const std::function<void(std::int32_t, String)> onResult = [callback](std::int32_t result, const String& target) {
        if (callback) callback({.Result = result, .ShareTarget = target});
    };
    CallVendor(
        shareSheet, "Share",
        {GameSdkHelper::ScreenshotPath(sharedPictureName), args.Subject, args.Text, args.Url, ToValue(onResult)});
    if (!IsVendorInstalled(shareSheet)) onResult(2, "");
}

// A delay of zero or less asks at once. The dialog needs the review info from the first request,
// so an error other than 0 ends the flow with nothing shown.
engine::Routine ShowReviewAfter(float seconds) {
    if (seconds > 0) co_await engine::Seconds{seconds};
    const std::function<void(std::int32_t, Value)> onRequested = [](std::int32_t error, const Value& reviewInfo) {
        if (error == 0) CallVendor(playReview, "LaunchReviewFlow", {reviewInfo});
    };
    CallVendor(playReview, "RequestReviewFlow", {ToValue(onRequested)});
}

}  // namespace

// The first non-empty client id wins, so the build's own setting overrides the runtime one.
void MSdkLoginGoogle::Init() {
    const String clientId = FirstNonEmpty(
        {MSDKExternSetting::GoogleLoginWebClientId, SdkRuntimeSetting::Get().googleLoginSetting.WebClientId});
    CallVendor(
        googleSignIn, "Configure",
        {MapOf(
            {{"WebClientId", clientId}, {"RequestEmail", true}, {"RequestIdToken", true}, {"UseGameSignIn", false}})});
}

// Each call takes a new number, and a result counts only if its number is still the latest. If
// attempt 2 starts while 1 is open, the result of 1 is dropped. The check runs on the main queue,
// where the counter is used.
void MSdkLoginGoogle::Login() {
    // The SDK may call this on any thread.
    const std::function<void(String, String, String, String, String)> onFinished =
        [self = Ref(this), attempt = ++_latestAttempt](String status, String message, String idToken, String email,
                                                       String displayName) {
            const SignInResult result{status, message, idToken, email, displayName};
            engine::MainQueue::Get().Post([self, attempt, result] {
                if (self && self->_latestAttempt == attempt) self->OnSignInFinished(result);
            });
        };
    CallVendor(googleSignIn, "SignIn", {ToValue(onFinished)});
    if (!IsVendorInstalled(googleSignIn)) onFinished("unavailable", "the SDK is not installed", {}, {}, {});
}

void MSdkLoginGoogle::Logout() {
    engine::Log::Info("Calling SignOut");
    ++_latestAttempt;
    CallVendor(googleSignIn, "SignOut");
}

// Raises the counter first, so a repeated callback for the same attempt no longer matches, and a
// Login made from inside CallOnLogin gets a number of its own.
void MSdkLoginGoogle::OnSignInFinished(const SignInResult& result) {
    ++_latestAttempt;
    MSdkLoginArgsOnLogin login{.Status = 1};
    if (result.status == "ok") {
        engine::Log::Info(Format("Welcome: {0}!", result.displayName));
        engine::Log::Info("[GoogleLogin]OnLoginSuccess");
        login = {.Status = 0, .AccessToken = result.idToken, .UserName = result.email};
    } else {
        engine::Log::Error(result.status == "cancelled" ? "Cancelled"
                                                        : Format("Got Error: {0} {1}", result.status, result.message));
    }
    CallOnLogin(login);
}

void MSdkNativeShare::TryStartShare(const MSdkShareArgs& args, Callback callback) {
    GameSdkHelper::CallCoroutine(CoroutineShare(args, std::move(callback)));
}

Shared<AMSdkShare> MSdkShareCreator::Create(const String& channelFlag) {
    HOT_PATCH_STATIC(MSdkShareCreator, Create, channelFlag);
    if (!MSDKExternSetting::IsUseNativeShare()) return nullptr;
    return MakeShared<MSdkNativeShare>();
}

Shared<AMSdkPush> MSdkPushCreator::Create(const String& channel) {
    HOT_PATCH_STATIC(MSdkPushCreator, Create, channel);
    if (!MSDKExternSetting::IsUseJPush()) return nullptr;
    return MakeShared<MSdkPushJPush>();
}

void GpPlayPluginsMgr::ShowTheReview() {
    engine::RoutineScheduler::Get().Start(*this, ShowReviewAfter(delayTimeShowReview));
}

// Later instances return before they subscribe, so only the first one follows links. The launch
// link is fetched separately, as the game may have been started by it.
void DeepLinkMgr::Awake() {
    if (Instance) return;
    Instance = this;
    engine::Application& application = engine::Application::Get();
    application.linkOpened.Add(*this, [this](const std::string& url) { onDeepLinkActivated(url); });
    deepLinkURL = application.launchLink;
}

}  // namespace rail::online
