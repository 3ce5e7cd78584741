#pragma once

#include <functional>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "core/util/singletons.h"

// The services that a build may use beside its channel: extra logins, sharing, push messages and store reviews.
namespace rail::online {

// Its fields are JSON members to scripts.
struct MSdkLoginArgsOnLogin {
    std::int32_t Status = -1;  // 0 is success
    String AccessToken = "", UserName = "";
};

// Signs the player in with a Google account.
class MSdkLoginGoogle final : public Object {
public:
    static String GetFlag() { return "google"; }

    void Init();
    void Login();  // `OnLogin` is called in a later frame, on the main thread
    void Logout();

    std::function<void(const MSdkLoginArgsOnLogin& result)> OnLogin;

private:
    // The SDK's status is "ok", "cancelled" or an error code.
    struct SignInResult {
        String status, message, idToken, email, displayName;
    };

    void OnSignInFinished(const SignInResult& result);
};

struct MSdkShareArgs {
    String Subject = "", Text = "", Url = "";
};

struct MSdkShareArgsCallback {
    std::int32_t Result = -1;  // 0 unknown, 1 shared, 2 not shared
    String ShareTarget = "";
};

// Shares a screenshot through the platform's share sheet.
class MSdkNativeShare final : public Object {
public:
    using Callback = std::function<void(const MSdkShareArgsCallback& outcome)>;

    static String GetFlag() { return "nativeshare"; }
    void TryStartShare(MSdkShareArgs args, Callback callback);
};

// These two services need nothing of the game but to exist.
class MSdkPushJPush final : public Object {};
class MSdkAppleGameKitMgr final : public SdkMonoSingleton<MSdkAppleGameKitMgr> {};

// Shows the store's review dialog.
class GpPlayPluginsMgr final : public SdkMonoSingleton<GpPlayPluginsMgr> {
public:
    void ShowTheReview();

    float delayTimeShowReview = 1;  // in seconds
};

struct RateHelper {
    static void RequestGoogleStoreReview() { Ref(GpPlayPluginsMgr::Instance())->ShowTheReview(); }
    static void RequestAppleStoreReview() {}
};

// Keeps the latest link that opened the game, until a script clears it.
class DeepLinkMgr final : public engine::Behaviour {
public:
    static inline Ref<DeepLinkMgr> Instance;  // the first one

    String GetDeepLinkUrl() const { return deepLinkURL; }
    void ClearDeepLinkUrl() { deepLinkURL = ""; }
    void onDeepLinkActivated(const String& url) { deepLinkURL = url; }

    String deepLinkURL = "";

protected:
    void Awake() override;
};

}  // namespace rail::online
