#pragma once

#include "online/server/protocol_base.h"

// Signed calls of the game server's methods. Scripts use the general `Api`; the typed calls serve developer screens.
namespace rail::online::protocol {

struct ApiFields {
    RequestParams paramDic;
    std::int32_t timestamp = 0;  // not sent: every attempt takes the current time
    String platform = "oc";
    String pid;
    double rty = 0;
    String method = "";
};

class Api : public ProtocolWith<ApiFields> {
public:
    RequestForm GetData() override;
    bool isBase() const override { return false; }
    virtual String GetMethod() const { return method; }

    void SetParams(RequestParams params) { paramDic = std::move(params); }
    void SetMethod(const String& name) { method = name; }
    void AddParam(const std::string& key, const Value& value);  // throws if the key is taken

protected:
    virtual RequestParams TypedParams() const { return {}; }
};

struct ApiMainIndex final : Api {
    String GetMethod() const override { return "main.index"; }
};

struct ApiMainCancel final : Api {
    String GetMethod() const override { return "main.cancel"; }
};

// Each typed call sends some of these.
struct TypedApiFields {
    Value roleId;  // a string, an integer or a list of integers, as the method wants
    std::vector<Value> equipUids, roleIdList;
    std::int32_t itemId = 0, count = 0, choice = 0, squadId = 0, levelId = 0, score = 0;
    String squadName, levelUid;
};
class TypedApi : public ProtocolWith<TypedApiFields, Api> {};

struct ApiCharacterBreakThrough final : TypedApi {
    String GetMethod() const override { return "hero.breakthrough"; }
    RequestParams TypedParams() const override { return {{"roleId", roleId}}; }
};

struct ApiCharacterAwake final : TypedApi {
    String GetMethod() const override { return "hero.awakening"; }
    RequestParams TypedParams() const override { return {{"roleId", roleId}}; }
};

struct ApiCharacterChangeEquipment final : TypedApi {
    String GetMethod() const override { return "hero.set_equips"; }
    RequestParams TypedParams() const override {
        return {{"roleId", roleId}, {"equipUids", JoinToString(equipUids, "&")}};
    }
    void CallBack(const String&) override {}
};

struct ApiItemUse final : TypedApi {
    String GetMethod() const override { return "item.use_items"; }
    RequestParams TypedParams() const override { return {{"itemId", itemId}, {"count", count}, {"choice", choice}}; }
    void CallBack(const String&) override {}
};

struct ApiBattleSquad final : TypedApi {
    String GetMethod() const override { return "deck.set_deck"; }
    RequestParams TypedParams() const override;
};

struct ApiBattleStart final : TypedApi {
    String GetMethod() const override { return "battle.start_battle"; }
    RequestParams TypedParams() const override {
        return {{"levelId", levelId}, {"roleIdList", JoinToString(roleIdList, "&")}};
    }
    void CallBack(const String& text) override;  // also gives the reply's "levelUid" to the data manager
};

struct ApiBattleReward final : TypedApi {
    String GetMethod() const override { return "battle.end_battle"; }
    RequestParams TypedParams() const override { return {{"levelUid", levelUid}, {"score", score}}; }
};

}  // namespace rail::online::protocol
