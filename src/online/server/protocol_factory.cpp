#include "online/server/protocol_factory.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/record_rows.h"

namespace rail::online {

namespace {

struct ProtocolRow {
    ProtocolType type;
    const char* className;
    const char* path;
};

constexpr ProtocolRow protocolRows[] = {
    {ProtocolType::Register, "Register", "/create_account/"},
    {ProtocolType::Login, "Login", "/login_account/"},
    {ProtocolType::VisitorAccount, "Register", "/visitor_account/"},
    {ProtocolType::VisitorLogin, "Login", "/visitor_login/"},
    {ProtocolType::PhoneLogin, "PhoneLogin", "/account_login/"},
    {ProtocolType::PhoneRegister, "PhoneRegister", "/account_login/"},
    {ProtocolType::GetSecurityCode, "GetSecurityCode", "/get_phone_security_code/"},
    {ProtocolType::GetEmailSecurityCode, "GetEmailSecurityCode", "/get_mail_security_code/"},
    {ProtocolType::ChangePassword, "ChangePassword", "/change_password/"},
    {ProtocolType::Info, "Info", "/info/"},
    {ProtocolType::Index, "Index", "/index/"},
    {ProtocolType::Api, "Api", "/api/"},
    {ProtocolType::MainIndex, "ApiMainIndex", "/api/"},
    {ProtocolType::MainCancel, "ApiMainCancel", "/api/"},
};

bool UsesLoginPort(ProtocolType type) {
    return type == ProtocolType::Login || type == ProtocolType::Register || type == ProtocolType::VisitorAccount ||
           type == ProtocolType::VisitorLogin;
}

}  // namespace

ProtocolFactory::ProtocolFactory(const TableRows* rows) : FactoryBase(rows), _startId(rows->idHead * 100'000) {}

void ProtocolFactory::RegMods() {
    FactoryBase::RegMods();
    for (const ProtocolRow& row : protocolRows)
        Register(String("ServerConnect.Protocol.", row.className), row.type, row.path);
}

void ProtocolFactory::RegisterPotocol(const Class& type, ProtocolType protocolType, const String& api) {
    if (!type.IsA(ClassIn(slotOf<ProtocolBase>))) throw ArgumentException(Format("{0} is not a protocol", type.Name()));
    Register(type.Name(), protocolType, api);
}

void ProtocolFactory::Register(const String& className, ProtocolType protocolType, const String& api) {
    const String kind = Format("{0}", protocolType);
    RegMod(kind, className, ProtocolCA::recordClass);
    // Updated in place, because products refer to their record.
    std::unique_ptr<ProtocolCA>& record = _records[IdOf(protocolType)];
    if (!record) record = std::make_unique<ProtocolCA>();
    record->id = IdOf(protocolType);
    record->mod = record->idCN = kind;
    record->modVO = GetMod(kind);
    record->factory = this;
    record->api = api;
}

ProtocolBase& ProtocolFactory::CreateProtocol(ProtocolType protocolType) {
    HOT_PATCH(ProtocolFactory, CreateProtocol, protocolType);
    if (!_records.Contains(IdOf(protocolType)))
        throw MissingKeyException(Format("the protocol {0} is not registered", protocolType));
    ProtocolBase& protocol = *Ref(Produce<ProtocolBase>(IdOf(protocolType)));
    const GameSetting& settings = GameSetting::Instance();
    const String& port = UsesLoginPort(protocolType) ? settings.serverLoginPort : settings.serverPort;
    protocol.url = Format("{0}:{1}{2}", settings.serverAdress, port, protocol.ca().api);
    return protocol;
}

CABase* ProtocolFactory::GetCA(std::int32_t id, bool) { return _records.Get(id).get(); }

}  // namespace rail::online
