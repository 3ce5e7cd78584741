#include "core/events/event_manager.h"

#include <algorithm>
#include <iterator>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"

namespace rail {

namespace {

std::string NameOf(Enum_Event eventType) {
    const Enumeration* names = slotOf<Enum_Event>.enumeration;
    const auto* member = names == nullptr ? nullptr : names->Find(static_cast<std::int64_t>(eventType));
    return member != nullptr ? std::string(member->name) : std::to_string(static_cast<std::int32_t>(eventType));
}

// The types that the listeners of a list agree on; none while only scripts listen.
const EventSignature* SignatureOf(const std::vector<EventListener>& listeners) {
    const auto typed =
        std::ranges::find_if(listeners, [](const EventListener& listener) { return listener.signature != nullptr; });
    return typed == listeners.end() ? nullptr : typed->signature;
}

// A value as listeners of a type expect it.
class Place {
public:
    const void* Fill(const Type& type, const Value& value) {
        if (type.kind == ValueKind::Object) {
            _object = value.IsNull() ? nullptr : value.GetObject();
            return &_object;
        }
        void* place = type.kind == ValueKind::Text ? static_cast<void*>(&_text) : _plain;
        type.write(place, value);
        return place;
    }

private:
    Object* _object = nullptr;
    String _text;
    alignas(std::max_align_t) std::byte _plain[32]{};  // numbers and vectors
};

bool Differ(const EventSignature* a, const EventSignature* b) { return a != nullptr && b != nullptr && a != b; }

}  // namespace

bool EventSignature::Accepts(const EventSignature& sent) const {
    return this == &sent || std::ranges::equal(arguments, sent.arguments, [](const Type* wanted, const Type* given) {
               if (wanted == given) return true;
               if (wanted->kind != ValueKind::Object || given->kind != ValueKind::Object) return false;
               if (wanted->slot->described == nullptr || given->slot->described == nullptr) return false;
               return given->slot->described->IsA(*wanted->slot->described);
           });
}

std::string EventSignature::Name() const {
    std::string name = "Action(";
    for (const Type* argument : arguments) name += (name.back() == '(' ? "" : ", ") + argument->Name();
    return name + ")";
}

void EventListener::Call(const EventSignature& sent, const void* const* arguments) const {
    if (_function) {
        std::vector<Value> values;
        for (std::size_t i = 0; i < sent.arguments.size(); ++i) values.push_back(sent.arguments[i]->read(arguments[i]));
        _function->Call(values);
    } else if (Object* target = _target.Get()) {
        _call(*this, *target, arguments);
    }
}

void EventManager::Init() {
    HOT_PATCH(EventManager, Init);
    ManagerBase::Init();
    MyEvent.clear();
}

void EventManager::Clear() {
    MyEvent.clear();
    ManagerBase::Clear();
}

void EventManager::AddListener(Enum_Event eventType, EventListener listener) {
    HOT_PATCH(EventManager, AddListener, eventType, listener);
    const auto found = MyEvent.find(eventType);
    std::vector<EventListener> listeners;
    if (found != MyEvent.end()) {
        const EventSignature* const current = SignatureOf(*found->second);
        if (Differ(current, listener.signature)) {
            throw Exception(Format("尝试为事件{0}添加不同类型的委托，当前事件所对应的委托是{1}，要添加的委托类型为{2}",
                                   NameOf(eventType), current->Name(), listener.signature->Name()));
        }
        listeners = *found->second;
    }
    listeners.push_back(std::move(listener));
    MyEvent[eventType] = std::make_shared<const std::vector<EventListener>>(std::move(listeners));
}

void EventManager::RemoveListener(Enum_Event eventType, const EventListener& listener) {
    HOT_PATCH(EventManager, RemoveListener, eventType, listener);
    const auto found = MyEvent.find(eventType);
    if (found == MyEvent.end()) throw Exception(Format("移除监听错误：没有事件码{0}", NameOf(eventType)));
    const EventSignature* const current = SignatureOf(*found->second);
    if (Differ(current, listener.signature)) {
        throw Exception(
            Format("移除监听错误：尝试为事件{0}移除不同类型的委托，当前委托类型为{1}，要移除的委托类型为{2}",
                   NameOf(eventType), current->Name(), listener.signature->Name()));
    }
    std::vector<EventListener> listeners = *found->second;
    const auto last = std::find(listeners.rbegin(), listeners.rend(), listener);
    if (last == listeners.rend()) return;
    listeners.erase(std::next(last).base());
    if (listeners.empty()) {
        MyEvent.erase(found);
    } else {
        found->second = std::make_shared<const std::vector<EventListener>>(std::move(listeners));
    }
}

void EventManager::BroadcastValues(Enum_Event eventType, std::span<const Value> arguments) {
    const auto found = MyEvent.find(eventType);
    const EventSignature* wanted = found == MyEvent.end() ? nullptr : SignatureOf(*found->second);
    // Listeners that are scripts themselves take what comes.
    const std::vector<const Type*> any(arguments.size(), &typeOf<Value>);
    const EventSignature sent = wanted == nullptr ? EventSignature{.arguments = any} : *wanted;
    const auto fits = [](const Type* type, const Value& value) { return type->fit(value) != Fit::None; };
    if (!std::ranges::equal(sent.arguments, arguments, fits)) {
        throw Exception(Format("广播事件错误：事件{0}对应委托具有不同的类型", NameOf(eventType)));
    }
    std::vector<Place> filled(arguments.size());
    std::vector<const void*> places;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        places.push_back(wanted == nullptr ? &arguments[i] : filled[i].Fill(*sent.arguments[i], arguments[i]));
    }
    Send(eventType, sent, places.data());
}

void EventManager::Send(Enum_Event eventType, const EventSignature& sent, const void* const* arguments) {
    // Patches address the bus by its registered name and hear only of events with one argument that is no text.
    const bool isOffered = sent.arguments.size() == 1 && sent.arguments[0]->kind != ValueKind::Text;
    if (isOffered && BDHUManager::HasBDID(alias)) {
        const Value patched = MakeShared<ValueList>(
            std::vector<Value>{static_cast<std::int32_t>(eventType), sent.arguments[0]->read(arguments[0])});
        if (BDHUManager::Instance()->BDBreak(alias, "beforeBroadcast", this, patched)) return;
    }
    const auto found = MyEvent.find(eventType);
    if (found == MyEvent.end()) return;
    const Listeners listeners = found->second;
    const EventSignature* const wanted = SignatureOf(*listeners);
    if (wanted != nullptr && !wanted->Accepts(sent)) {
        throw Exception(Format("广播事件错误：事件{0}对应委托具有不同的类型", NameOf(eventType)));
    }
    for (const EventListener& listener : *listeners) listener.Call(sent, arguments);
}

}  // namespace rail
