#pragma once

#include <vector>

#include "online/sdk/sdk_support.h"

// What the game asks of an SDK for extra logins, store payment, sharing or push messages. platform_services.h and
// payment/google_pay.h have this build's; a hot patch's module may bring others. The fields of results are JSON members
// to scripts.
namespace rail::online {

struct MSdkLoginArgsOnLogin {
    std::int32_t Status = -1;  // 0 is success
    String AccessToken = "", UserName = "";
};

class AMSdkLogin : public Object {
public:
    virtual String GetFlag() const = 0;  // the login type that scripts select it by
    virtual void Init() = 0;
    virtual void Login() = 0;  // ends with `CallOnLogin`, whatever the result
    virtual void Logout() = 0;

    void SetOnLogin(std::function<void(const MSdkLoginArgsOnLogin& result)> callback) { OnLogin = std::move(callback); }
    void CallOnLogin(const MSdkLoginArgsOnLogin& result) { CallIfSet(OnLogin, result); }

private:
    std::function<void(const MSdkLoginArgsOnLogin& result)> OnLogin;
};

struct MSdkPayArgsInit {
    std::vector<String> Goods;  // the shop's product ids
};

struct MSdkPayArgsPurchase {
    String ProductId, OrderId;
};

struct MSdkPayArgsConsume {
    String ProductId;
};

struct MSdkPayArgsOnPayFinish {
    static constexpr std::string_view unknownProduct = "nil";

    bool Success = false;
    String ProductId, OrderId, Receipt, Signature;
};

class AMSdkPay : public Object {
public:
    virtual void Init(const MSdkPayArgsInit& args) = 0;
    virtual void Purchase(const MSdkPayArgsPurchase& args) = 0;  // ends with `OnPayFinish`, whatever the result
    virtual void Consume(const MSdkPayArgsConsume& args) = 0;    // so that the product can be bought again

    void SetOnPayFinishAction(std::function<void(const MSdkPayArgsOnPayFinish& result)> callback) {
        ActOnPayFinish = std::move(callback);
    }
    virtual void OnPayFinish(const MSdkPayArgsOnPayFinish& result) { CallIfSet(ActOnPayFinish, result); }

private:
    std::function<void(const MSdkPayArgsOnPayFinish& result)> ActOnPayFinish;
};

struct MSdkShareArgs {
    String Subject = "", Text = "", Url = "";
};

struct MSdkShareArgsCallback {
    std::int32_t Result = -1;  // 0 unknown, 1 shared, 2 not shared
    String ShareTarget = "";
};

class AMSdkShare : public Object {
public:
    using Callback = std::function<void(const MSdkShareArgsCallback& outcome)>;

    virtual String GetFlag() const = 0;
    virtual void Init() {}
    virtual void TryStartShare(const MSdkShareArgs& args, Callback callback) = 0;  // calls back once; it may be null
};

class AMSdkPush : public Object {
public:
    virtual void Init() = 0;
};

}  // namespace rail::online
