#pragma once

#include "online/server/protocol_base.h"

// The requests that come before a player is known: accounts, and the two start-up calls.
namespace rail::online::protocol {

// Each account protocol sends some of these.
struct AccountFields {
    String username, password, password1, password2, new_password;
    String email, phone, code, phone_number, addressee;
};
class Account : public ProtocolWith<AccountFields> {};

// The two logins send the password's MD5; the server expects the others to send it as typed.
struct Login final : Account {
    RequestForm GetData() override;
};
struct PhoneLogin final : Account {
    RequestForm GetData() override;
};
struct Register final : Account {
    RequestForm GetData() override;
};
struct PhoneRegister final : Account {
    RequestForm GetData() override;
};
struct GetSecurityCode final : Account {
    RequestForm GetData() override;
};
struct GetEmailSecurityCode final : Account {
    RequestForm GetData() override;
};
struct ChangePassword final : Account {
    RequestForm GetData() override;
};

struct InfoFields {
    String accessToken, openId;  // not sent
};

// The first call. Its reply may bring a signed package of hot patches.
struct Info final : ProtocolWith<InfoFields> {
    void CallBack(const String& text) override;
};

struct IndexFields : InfoFields {
    String channel_code = "0";
    std::int32_t timestamp = 0;
    String deviceId = "", platform = "oc";
    std::int32_t autoLogin = 0;
    std::int64_t time = 0;
    String signature = "", channel = "", teamPlayerId = "";
};

// Exchanges a login's access token for a player.
struct Index final : ProtocolWith<IndexFields> {
    RequestForm GetData() override;
};

}  // namespace rail::online::protocol
