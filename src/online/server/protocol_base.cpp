#include "online/server/protocol_base.h"

#include "base/value/conversion.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/time/callback.h"

namespace rail::online {

void ProtocolBase::RecyclePrivate() {
    HOT_PATCH(ProtocolBase, RecyclePrivate);
    Product::RecyclePrivate();
    m_callbackAction = m_luaCallBackAction = nullptr;
}

void ProtocolBase::Destroy() {
    HOT_PATCH(ProtocolBase, Destroy);
    Product::Destroy();
    m_callbackAction = m_luaCallBackAction = nullptr;
}

void ProtocolBase::CallBack(const String& text) {
    HOT_PATCH(ProtocolBase, CallBack, text);
    // Copies, because a callback may recycle the protocol. One that fails doesn't keep the reply from the other.
    for (const ReplyCallback& callback : {m_callbackAction, m_luaCallBackAction}) {
        if (callback) engine::Callback::Run([&] { callback(text); });
    }
}

String ProtocolBase::JoinToString(const std::vector<Value>& list, const String& jionStr) {
    std::string joined;
    for (const Value& item : list) {
        if (&item != list.data()) joined += jionStr.View();
        joined += TextOf(item).View();
    }
    return joined;
}

}  // namespace rail::online
