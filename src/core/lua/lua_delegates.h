/*
 * Gives payment and login events static entry points that pass their arguments on to Lua through
 * typed call objects. The call objects enter themselves in their class's private list when they
 * are constructed, and Get binds that list to the Lua globals. Get therefore has to run before an
 * event can reach a script. All the state is static, so one binding serves every caller.
 */
#pragma once

#include "base/text/string.h"
#include "engine/lua/call.h"

namespace rail {

// Forwards payment SDK events to Lua. An event without a Lua handler is ignored.
class LuaDelegatePay {
public:
    // Binds the payment calls only; the login class has a Get of its own that must be called as
    // well.
    static void Get(const engine::LuaTable& global) { _calls.Bind(global); }

    static void OnProcessPurchase(const String& receipt, const String& transactionId) {
        ActProcessPurchase.CallIfBound(receipt, transactionId);
    }
    static void OnFirstProcessPurchase(const String& receipt, const String& transactionId) {
        ActFirstProcessPurchase.CallIfBound(receipt, transactionId);
    }
    static void OnRestoreTransactions(bool result) { ActRestoreTransactions.CallIfBound(result); }
    static void OnPaySuccessWendrel(const String& productID, const String& orderId, const String& nonce,
                                    const String& transactionId) {
        _paySuccessWendpay.CallIfBound(productID, orderId, nonce, transactionId);
    }
    static void OnRequestPaymentWendpay(const String& productID) { _requestPaymentWendpay.CallIfBound(productID); }
    static void OnRestoreCharge(const String& jsonStr, const String& receipt, const String& signature) {
        _onRestoreCharge.CallIfBound(jsonStr, receipt, signature);
    }
    static void OnXokProcessPurchase(const String& receipt, const String& transactionId) {
        ActXokProcessPurchase.CallIfBound(receipt, transactionId);
    }
    static void OnXokFirstProcessPurchase(const String& receipt, const String& transactionId) {
        ActXokFirstProcessPurchase.CallIfBound(receipt, transactionId);
    }
    static void OnXokRestoreTransactions(bool result) { ActXokRestoreTransactions.CallIfBound(result); }

private:
    template <class F>
    using LuaCall = engine::LuaCall<F>;

    // Has to stay above the calls: their constructors use it, and inline statics are initialized
    // in the order of their definitions.
    static inline engine::LuaCallList _calls;

public:
    // The string names the Lua table and the function in it. It has to change together with the
    // script, since the compiler can't check it.
    static inline LuaCall<void(String, String)> ActProcessPurchase{_calls, "PayIapMgr.OnProcessPurchase"};
    static inline LuaCall<void(String, String)> ActFirstProcessPurchase{_calls, "PayIapMgr.OnFirstProcessPurchase"};
    static inline LuaCall<void(bool)> ActRestoreTransactions{_calls, "PayIapMgr.OnRestoreTransactions"};
    // The member, the handler that uses it and the Lua table are spelled differently, so search
    // the scripts for the string and not for the member name.
    static inline LuaCall<void(String, String, String, String)> _paySuccessWendpay{_calls,
                                                                                   "PayWendrelHelper.OnPaySuccess"};
    static inline LuaCall<void(String)> _requestPaymentWendpay{_calls, "PayWendrelHelper.OnRequestPayment"};
    static inline LuaCall<void(String, String, String)> _onRestoreCharge{_calls, "PayHelper.OnRestoreCharge"};
    // This call and the two after it go to a table of their own, so these purchases don't reach
    // the PayIapMgr functions above.
    static inline LuaCall<void(String, String)> ActXokProcessPurchase{_calls, "PayXokHelper.OnXokProcessPurchase"};
    static inline LuaCall<void(String, String)> ActXokFirstProcessPurchase{_calls,
                                                                           "PayXokHelper.OnXokFirstProcessPurchase"};
    static inline LuaCall<void(bool)> ActXokRestoreTransactions{_calls, "PayXokHelper.OnXokRestoreTransactions"};
};

// The same for login SDK events.
class LuaDelegateLogin {
public:
    static void Get(const engine::LuaTable& global) { _calls.Bind(global); }

    static void LogoutFromGaming() { ActLogoutFromGaming.CallIfBound(); }

private:
    // Separate from the payment list, and declared before the call for the same reason as there.
    static inline engine::LuaCallList _calls;

public:
    static inline engine::LuaCall<void()> ActLogoutFromGaming{_calls, "LogoutHelper.LogoutFromGaming"};
};

}  // namespace rail
