#include "online/server/api_protocols.h"

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "core/bus/cbus.h"
#include "data/manager/data_manager.h"
#include "engine/assets/object_reader.h"
#include "engine/time/callback.h"

namespace rail::online::protocol {

RequestForm Api::GetData() {
    for (const auto& [key, value] : TypedParams()) paramDic[key] = value;
    return ServerUtil::GetData(paramDic, pid, platform, rty, GetMethod());
}

void Api::AddParam(const std::string& key, const Value& value) {
    if (!paramDic.emplace(key, value).second)
        throw DuplicateKeyException(Format("the request already has a parameter {0}", key));
}

RequestParams ApiBattleSquad::TypedParams() const {
    const String roles = JoinToString(Convert<std::vector<Value>>::Unbox(roleId), "&");
    return {{"squadId", squadId}, {"squadName", squadName}, {"roleId", roles}};
}

void ApiBattleStart::CallBack(const String& text) {
    // Whoever asked gets the reply even if it isn't JSON.
    engine::Callback::Run([&] { _cbus->Get<DataManager>().levelUid = engine::TextIn(ReadJson(text), "levelUid"); });
    Api::CallBack(text);
}

}  // namespace rail::online::protocol
