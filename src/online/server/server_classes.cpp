#include "online/server/server_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "engine/lua/routine.h"
#include "online/server/account_protocols.h"
#include "online/server/api_protocols.h"
#include "online/server/id_card_info_decrypt_tool.h"
#include "online/server/protocol_factory.h"
#include "online/server/server_connect_manager.h"

namespace rail::online {

namespace {

void DescribeAccountProtocols(ClassRegistry& classes) {
    using namespace protocol;
    classes.Add<Account, ProtocolBase>("ServerConnect.Protocol.Account")
        .Field("username", &Account::username)
        .Field("password", &Account::password)
        .Field("password1", &Account::password1)
        .Field("password2", &Account::password2)
        .Field("new_password", &Account::new_password)
        .Field("email", &Account::email)
        .Field("phone", &Account::phone)
        .Field("code", &Account::code)
        .Field("phone_number", &Account::phone_number)
        .Field("addressee", &Account::addressee);
    classes.Add<protocol::Login, Account>("ServerConnect.Protocol.Login");
    classes.Add<PhoneLogin, Account>("ServerConnect.Protocol.PhoneLogin");
    classes.Add<Register, Account>("ServerConnect.Protocol.Register");
    classes.Add<PhoneRegister, Account>("ServerConnect.Protocol.PhoneRegister");
    classes.Add<GetSecurityCode, Account>("ServerConnect.Protocol.GetSecurityCode");
    classes.Add<GetEmailSecurityCode, Account>("ServerConnect.Protocol.GetEmailSecurityCode");
    classes.Add<ChangePassword, Account>("ServerConnect.Protocol.ChangePassword");
    classes.Add<Info, ProtocolBase>("ServerConnect.Protocol.Info")
        .Field("accessToken", &Info::accessToken)
        .Field("openId", &Info::openId);
    classes.Add<Index, ProtocolBase>("ServerConnect.Protocol.Index")
        .Field("accessToken", &Index::accessToken)
        .Field("channel_code", &Index::channel_code)
        .Field("openId", &Index::openId)
        .Field("timestamp", &Index::timestamp)
        .Field("deviceId", &Index::deviceId)
        .Field("platform", &Index::platform)
        .Field("autoLogin", &Index::autoLogin)
        .Field("time", &Index::time)
        .Field("signature", &Index::signature)
        .Field("channel", &Index::channel)
        .Field("teamPlayerId", &Index::teamPlayerId);
}

void DescribeApiProtocols(ClassRegistry& classes) {
    using namespace protocol;
    classes.Add<Api, ProtocolBase>("ServerConnect.Protocol.Api")
        .Field("paramDic", &Api::paramDic)
        .Field("timestamp", &Api::timestamp)
        .Field("platform", &Api::platform)
        .Field("pid", &Api::pid)
        .Field("rty", &Api::rty)
        .Field("method", &Api::method)
        .Method("GetMethod", &Api::GetMethod)
        .Method("SetMethod", &Api::SetMethod)
        .Method("SetParams", &Api::SetParams)
        .Method("AddParam", &Api::AddParam);
    classes.Add<ApiMainIndex, Api>("ServerConnect.Protocol.ApiMainIndex");
    classes.Add<ApiMainCancel, Api>("ServerConnect.Protocol.ApiMainCancel");
    classes.Add<TypedApi, Api>("ServerConnect.Protocol.TypedApi")
        .Field("roleId", &TypedApi::roleId)
        .Field("equipUids", &TypedApi::equipUids)
        .Field("roleIdList", &TypedApi::roleIdList)
        .Field("itemId", &TypedApi::itemId)
        .Field("count", &TypedApi::count)
        .Field("choice", &TypedApi::choice)
        .Field("squadId", &TypedApi::squadId)
        .Field("squadName", &TypedApi::squadName)
        .Field("levelId", &TypedApi::levelId)
        .Field("levelUid", &TypedApi::levelUid)
        .Field("score", &TypedApi::score);
    classes.Add<ApiCharacterBreakThrough, TypedApi>("ServerConnect.Protocol.ApiCharacterBreakThrough");
    classes.Add<ApiCharacterAwake, TypedApi>("ServerConnect.Protocol.ApiCharacterAwake");
    classes.Add<ApiCharacterChangeEquipment, TypedApi>("ServerConnect.Protocol.ApiCharacterChangeEquipment");
    classes.Add<ApiItemUse, TypedApi>("ServerConnect.Protocol.ApiItemUse");
    classes.Add<ApiBattleSquad, TypedApi>("ServerConnect.Protocol.ApiBattleSquad");
    classes.Add<ApiBattleStart, TypedApi>("ServerConnect.Protocol.ApiBattleStart");
    classes.Add<ApiBattleReward, TypedApi>("ServerConnect.Protocol.ApiBattleReward");
}

void DescribeProtocols(ClassRegistry& classes) {
    using T = ProtocolType;
    classes.AddEnumeration<T>("ServerConnect.Protocol.ProtocolType",
                              {{"Login", T::Login},
                               {"Register", T::Register},
                               {"Info", T::Info},
                               {"Index", T::Index},
                               {"Api", T::Api},
                               {"MainIndex", T::MainIndex},
                               {"MainCancel", T::MainCancel},
                               {"CharacterBreakThrough", T::CharacterBreakThrough},
                               {"CharacterAwake", T::CharacterAwake},
                               {"CharacterChangeEquipment", T::CharacterChangeEquipment},
                               {"ItemUse", T::ItemUse},
                               {"BattleSetSquad", T::BattleSetSquad},
                               {"BattleStart", T::BattleStart},
                               {"BattleReward", T::BattleReward},
                               {"VisitorAccount", T::VisitorAccount},
                               {"VisitorLogin", T::VisitorLogin},
                               {"PhoneLogin", T::PhoneLogin},
                               {"PhoneRegister", T::PhoneRegister},
                               {"GetSecurityCode", T::GetSecurityCode},
                               {"GetEmailSecurityCode", T::GetEmailSecurityCode},
                               {"ChangePassword", T::ChangePassword}});
    classes.Add<ProtocolBase, Product>("ServerConnect.Protocol.ProtocolBase")
        .Field("url", &ProtocolBase::url)
        .Field("m_callbackAction", &ProtocolBase::m_callbackAction)
        .Field("m_luaCallBackAction", &ProtocolBase::m_luaCallBackAction)
        .Property("isBase", &ProtocolBase::isBase)
        .Method(
            "SetCallback",
            +[](ProtocolBase& protocol, ProtocolBase::ReplyCallback callback) {
                protocol.m_luaCallBackAction = std::move(callback);
            })
        .Method("CallBack", &ProtocolBase::CallBack)
        .Static("JoinToString", &ProtocolBase::JoinToString);
    DescribeAccountProtocols(classes);
    DescribeApiProtocols(classes);
    classes.Add<ProtocolFactory, FactoryBase>("ServerConnect.Protocol.ProtocolFactory")
        .Method("RegisterPotocol", &ProtocolFactory::RegisterPotocol)
        .Method("CreateProtocol", &ProtocolFactory::CreateProtocol);
}

}  // namespace

void DescribeServer(ClassRegistry& classes) {
    using M = ServerConnectManager;
    classes.Include(DescribeData);
    DescribeProtocols(classes);
    classes.Add<M, ManagerBase>("ServerConnect.ServerConnectManager")
        .Field("timeDelta", &M::timeDelta)
        .Method<M, void, const Shared<engine::LuaTable>&, bool>("Add", &M::Add, {false})
        .Method<M, void, ProtocolBase&, bool>("Add", &M::Add, {false})
        .Method<M, void, const String&, RequestParams, const Value&, const Value&>("Add", &M::Add, {nullptr, nullptr})
        .Method("Reconnect", &M::Reconnect)
        .Method("RepeatSpecialProtocol", &M::RepeatSpecialProtocol)
        .Method("ClearAllProtocol", &M::ClearAllProtocol)
        .Method(
            "SendServerBugData", +[](M&, String bug, String feature, String url) {
                return MakeShared<engine::PendingRoutine>(M::SendServerBugData(bug, feature, url));
            });
    classes.Add<IDCardInfoDecryptTool>("IDCardInfoDecryptTool")
        .Static("DefineDecryptCardName", &IDCardInfoDecryptTool::DefineDecryptCardName)
        .Static("DefineDecryptIdCard", &IDCardInfoDecryptTool::DefineDecryptIdCard)
        .Static("ConvertUnicodeToChinese", &IDCardInfoDecryptTool::ConvertUnicodeToChinese);
}

}  // namespace rail::online
