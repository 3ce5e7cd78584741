#include "app/sample/game_server.h"

#include <algorithm>
#include <ctime>

#include "app/sample/phone_services.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/text/url_escape.h"
#include "core/files/hash_tool.h"
#include "core/settings/game_setting.h"

namespace rail {

namespace {

constexpr std::string_view samplePlayerId = "1001";
constexpr int gemsPerPack = 60;
constexpr std::int64_t oldestRequestSeconds = 300;

std::string RefusalJson(std::string_view reason) { return Format(R"({{"rc": 1, "msg": "{0}"}})", reason); }

std::string FormField(const std::map<std::string, std::string>& form, const std::string& name) {
    const auto found = form.find(name);
    return found == form.end() ? "" : found->second;
}

}  // namespace

SampleGameServer::SampleGameServer()
    : _argumentSalt(GameSetting::Instance().serverArgumentSalt.Str()),
      _signatureSalt(GameSetting::Instance().serverSignatureSalt.Str()) {
    _server.AnswerFor("game.example");
    _server.Serve("/info/", {.body = R"({"rc": 0})"});
    Handle("/index/", &SampleGameServer::SignIn);
    Handle("/api/", &SampleGameServer::CallMethod);
}

void SampleGameServer::Handle(const std::string& path, Method method) {
    _server.Handle(path, [this, method](const engine::LoopbackServer::Request& request) {
        return engine::LoopbackServer::Page{.body = Answer(request.body, method)};
    });
}

std::string SampleGameServer::Answer(const std::string& body, Method method) {
    Form form;
    for (const std::string_view field : Split(body, "&")) {
        const std::size_t equals = field.find('=');
        if (equals == field.npos) continue;
        std::string value(field.substr(equals + 1));
        std::ranges::replace(value, '+', ' ');
        form[UnescapeUrl(field.substr(0, equals))] = UnescapeUrl(value);
    }
    return IsSigned(form) ? (this->*method)(form) : RefusalJson("the signature is wrong");
}

bool SampleGameServer::IsSigned(Form form) const {
    const std::string signature = FormField(form, "sig"), timestamp = FormField(form, "timestamp");
    form.erase("sig");
    std::string text;
    for (const auto& [name, value] : form) text += (text.empty() ? "" : "&") + name + "=" + value;
    const std::int64_t age = std::time(nullptr) - TryParse<std::int32_t>(timestamp).value_or(0);
    return std::abs(age) <= oldestRequestSeconds &&
           EqualsIgnoringCase(FormField(form, "arg"), HashTool::CreateMD5(timestamp + _argumentSalt).substr(0, 10)) &&
           EqualsIgnoringCase(signature, HashTool::CreateMD5(text + _signatureSalt));
}

std::string SampleGameServer::SignIn(const Form& form) {
    const bool isTokenValid = FormField(form, "access_token") == SamplePhoneSignature(FormField(form, "openid"));
    return isTokenValid ? Format(R"({{"rc": 0, "pid": "{0}"}})", samplePlayerId) : RefusalJson("the token is wrong");
}

std::string SampleGameServer::CallMethod(const Form& form) {
    if (FormField(form, "pid") != samplePlayerId) return RefusalJson("there is no such player");
    const std::string method = FormField(form, "method");
    if (method == "main.index") return Format(R"({{"rc": 0, "gems": {0}}})", _gems);
    if (method == "guide.step") {
        _guideNumber = std::max(_guideNumber, TryParse<std::int32_t>(FormField(form, "guideNO")).value_or(0));
        return Format(R"({{"rc": 0, "guideNO": {0}}})", _guideNumber);
    }
    if (method == "shop.verify") return GrantPurchase(form);
    if (method != "shop.order") return RefusalJson("there is no such method");
    _openOrder = Format("order-{0}", ++_orderCount);
    return Format(R"({{"rc": 0, "orderId": "{0}"}})", _openOrder);
}

std::string SampleGameServer::GrantPurchase(const Form& form) {
    const std::string receipt = FormField(form, "receipt");
    if (FormField(form, "signature") != SamplePhoneSignature(receipt)) return RefusalJson("the receipt is forged");
    if (_openOrder.empty() || receipt != SampleReceipt(_openOrder)) return RefusalJson("the order isn't open");
    _openOrder.clear();
    _gems += gemsPerPack;
    return Format(R"({{"rc": 0, "gems": {0}}})", _gems);
}

}  // namespace rail
