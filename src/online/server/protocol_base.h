#pragma once

#include <functional>

#include "data/framework/product.h"
#include "online/server/server_util.h"

namespace rail {
class ProtocolCA;
}

namespace rail::online {

// One request to the game server: its address, its form, and who receives the reply. Made by the `ProtocolFactory`.
class ProtocolBase : public ProductOf<ProtocolCA> {
public:
    using ReplyCallback = std::function<void(String text)>;

    void RecyclePrivate() override;
    void Destroy() override;

    virtual RequestForm GetData() { return {}; }  // called again for every attempt
    virtual void CallBack(const String& text);
    virtual bool isBase() const { return true; }  // false for signed calls of game methods
    void SetCallback(ReplyCallback callback) { m_callbackAction = std::move(callback); }

    static String JoinToString(const std::vector<Value>& list, const String& jionStr);

    String url;
    ReplyCallback m_callbackAction;
    ReplyCallback m_luaCallBackAction;  // called second
};

// A protocol whose request is the members of `Fields`, which return to their initial values when it is recycled.
template <class Fields, class Base = ProtocolBase>
class ProtocolWith : public Base, public Fields {
public:
    void RecyclePrivate() override {
        Base::RecyclePrivate();
        static_cast<Fields&>(*this) = {};
    }
};

}  // namespace rail::online
