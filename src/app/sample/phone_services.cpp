#include "app/sample/phone_services.h"

#include <random>

#include "base/text/format.h"
#include "base/value/callable.h"
#include "core/files/hash_tool.h"
#include "engine/platform/outside_calls.h"
#include "engine/scene/game_object.h"
#include "engine/time/main_queue.h"
#include "online/sdk/sdk_support.h"

namespace rail {

namespace {

using NativeArguments = std::span<const Value>;

Value AnswerNothing(std::string_view, NativeArguments) { return {}; }

Value AnswerSignIn(std::string_view operation, NativeArguments arguments) {
    constexpr const char* address = "ada@rail.example";
    if (operation != "SignIn") return {};
    return arguments[0].GetCallable()->Call(
        std::vector<Value>{"ok", "", SamplePhoneSignature(address), address, "Ada"});
}

Value AnswerBilling(std::string_view operation, NativeArguments arguments) {
    if (operation != "onQuerySkuDetailsAsync") return {};
    const std::string receipt = SampleReceipt(arguments[3].TextView());
    const std::string purchase = online::ToJson(
        online::MapOf({{"goodId", arguments[2]}, {"receipt", receipt}, {"signature", SamplePhoneSignature(receipt)}}));
    engine::MainQueue::Get().Post(
        [purchase] { Ref(engine::GameObject::Find("PlayBillingListener"))->SendMessage("OnPaySuccess", purchase); });
    return {};
}

}  // namespace

void InstallSamplePhoneServices() {
    engine::OutsideCalls& outside = engine::OutsideCalls::Get();
    outside.Provide("GoogleSignIn", AnswerSignIn);
    outside.Provide("com.brelm.googlepay.GoogleBillHelper", AnswerBilling);
    outside.Provide("com.brelm.googlepay.GoogleBillingManager", AnswerNothing);
    outside.Provide("com.brelm.googlepay.GoogleBillingListener", AnswerNothing);
    outside.Provide(std::string(online::playerActivityClass), AnswerNothing);
}

std::string SamplePhoneSignature(std::string_view text) {
    static const std::uint32_t key = std::random_device()();
    return HashTool::CreateMD5(Format("{0}{1}", text, key));
}

std::string SampleReceipt(std::string_view orderId) { return Format("paid {0}", orderId); }

}  // namespace rail
