#pragma once

#include "core/util/singletons.h"
#include "online/sdk/sdk_interfaces.h"

// The services that a build may use beside its channel: extra logins, sharing, push messages and store reviews.
namespace rail::online {

// Signs the player in with a Google account.
class MSdkLoginGoogle final : public AMSdkLogin {
public:
    String GetFlag() const override { return "google"; }
    void Init() override;
    void Login() override;  // the result comes in a later frame, on the main thread
    void Logout() override;

private:
    // The SDK's status is "ok", "cancelled" or an error code.
    struct SignInResult {
        String status, message, idToken, email, displayName;
    };

    void OnSignInFinished(const SignInResult& result);

    std::int32_t _latestAttempt = 0;  // only its result counts, and none after a logout
};

// Shares a screenshot through the platform's share sheet.
class MSdkNativeShare final : public AMSdkShare {
public:
    String GetFlag() const override { return "nativeshare"; }
    void TryStartShare(const MSdkShareArgs& args, Callback callback) override;
};

// Choose the build's SDK by its settings, and return null if it uses none. A patch may choose by the channel.
struct MSdkShareCreator {
    static Shared<AMSdkShare> Create(const String& channelFlag);
};
struct MSdkPushCreator {
    static Shared<AMSdkPush> Create(const String& channel);
};

// These two services need nothing of the game but to exist.
class MSdkPushJPush final : public AMSdkPush {
public:
    void Init() override {}
};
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
