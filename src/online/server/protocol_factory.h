#pragma once

#include "data/framework/factory_base.h"
#include "online/server/protocol_base.h"
#include "records/protocol_ca.h"

namespace rail::online {

enum class ProtocolType : std::int32_t {
    Login = 1,
    Register,
    Info,
    Index,
    Api,
    MainIndex,
    MainCancel,
    // These seven exist only if a script registers them.
    CharacterBreakThrough,
    CharacterAwake,
    CharacterChangeEquipment,
    ItemUse,
    BattleSetSquad,
    BattleStart,
    BattleReward,

    VisitorAccount,
    VisitorLogin,
    PhoneLogin,
    PhoneRegister,
    GetSecurityCode,
    GetEmailSecurityCode,
    ChangePassword,
};

// Makes protocols. It has no table file: there is one record for each type, which holds its path on the server.
class ProtocolFactory final : public FactoryBase {
public:
    explicit ProtocolFactory(const TableRows* rows);
    void RegMods() override;
    void RegisterPotocol(const Class& type, ProtocolType protocolType, const String& api);
    // The caller recycles the protocol when it has no more use for it. Throws for a type that isn't registered.
    ProtocolBase& CreateProtocol(ProtocolType protocolType);

    using FactoryBase::GetCA;
    CABase* GetCA(std::int32_t id, bool isRefresh = false) override;

private:
    void Register(const String& className, ProtocolType protocolType, const String& api);
    std::int32_t IdOf(ProtocolType protocolType) const { return _startId + static_cast<std::int32_t>(protocolType); }

    const std::int32_t _startId;
    OrderedMap<std::int32_t, std::unique_ptr<ProtocolCA>> _records;
};

}  // namespace rail::online
