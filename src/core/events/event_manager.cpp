/*
 * Delivers events to bound C++ methods and script functions. Each event id leads to a channel
 * holding its listeners and, once a C++ method has joined, their signature. Typed broadcasts go
 * straight to Send, while script values are first checked and converted to that signature. Send
 * lets a patch suppress the event, then walks a channel that it keeps alive itself. Edits made
 * meanwhile go to a copy, so listeners may add, remove or clear during a broadcast.
 */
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

// Falls back to the number when the enumeration isn't registered or has no such member, so error
// messages can name script ids too.
std::string NameOf(Enum_Event eventType) {
    const Enumeration* names = slotOf<Enum_Event>.enumeration;
    const auto* member = names == nullptr ? nullptr : names->Find(static_cast<std::int64_t>(eventType));
    return member != nullptr ? std::string(member->name) : std::to_string(static_cast<std::int32_t>(eventType));
}

[[noreturn]] void ThrowWrongArguments(Enum_Event eventType) {
    throw Exception(Format("广播事件错误：事件{0}对应委托具有不同的类型", NameOf(eventType)));
}

// Storage for one argument, converted to the listeners' type.
class Place {
public:
    // Text needs a constructed String to write into, while other kinds go into the raw bytes and
    // must fit in 32 of them. The result points into this object, so it's valid only while the
    // Place stays where it is.
    const void* Fill(const Type& type, const Value& value) {
        void* place = type.kind == ValueKind::Text ? static_cast<void*>(&_text) : _plain;
        type.write(place, value);
        return place;
    }

private:
    String _text;
    alignas(std::max_align_t) std::byte _plain[32]{};  // numbers, vectors and pointers
};

// Comparing addresses is enough because each type list has one signature instance. Null stands for
// a script and matches everything.
bool Differ(const EventSignature* a, const EventSignature* b) { return a != nullptr && b != nullptr && a != b; }

}  // namespace

std::string EventSignature::Name() const {
    std::string name = "Action(";
    for (const Type* argument : arguments) name += (name.back() == '(' ? "" : ", ") + argument->Name();
    return name + ")";
}

void EventListener::Call(const EventSignature& sent, const void* const* arguments) const {
    if (_function) {
        std::vector<Value> values;
        // The sender's signature says how to read each untyped pointer back into a Value.
        for (std::size_t i = 0; i < sent.arguments.size(); ++i) values.push_back(sent.arguments[i]->read(arguments[i]));
        _function->Call(values);
    } else if (Object* target = _target.Get()) {
        _call(*this, *target, arguments);
    }
}

void EventManager::Init() {
    HOT_PATCH(EventManager, Init);
    ManagerBase::Init();
    RemoveAllListeners();
}

void EventManager::Clear() {
    const auto note = [this](Enum_Event event) {
        if (HasListener(event)) _clearedEvents.insert(event);
    };
    // Must run before the listeners are removed, since only events that still have some are noted.
    for (std::size_t i = 0; i < MyEvent.size(); ++i) note(static_cast<Enum_Event>(i));
    for (const auto& [event, channel] : _scriptEvents) note(event);
    RemoveAllListeners();
    ManagerBase::Clear();
}

void EventManager::RemoveAllListeners() {
    // Drops only this manager's hold on the channels. A broadcast in progress owns its channel and
    // still finishes its list.
    MyEvent = {};
    _scriptEvents.clear();
}

void EventManager::AddListener(Enum_Event eventType, EventListener listener) {
    HOT_PATCH(EventManager, AddListener, eventType, listener);
    const Channel* current = FindChannel(eventType);
    if (current != nullptr && Differ(current->signature, listener.signature)) {
        throw Exception(Format("尝试为事件{0}添加不同类型的委托，当前事件所对应的委托是{1}，要添加的委托类型为{2}",
                               NameOf(eventType), current->signature->Name(), listener.signature->Name()));
    }
    // Reached only after the type check, so a rejected listener neither creates nor copies a
    // channel.
    Channel& channel = EditChannel(eventType);
    // A script's null signature must not erase the one fixed by an earlier C++ listener.
    if (listener.signature != nullptr) channel.signature = listener.signature;
    channel.listeners.push_back(std::move(listener));
}

void EventManager::RemoveListener(Enum_Event eventType, const EventListener& listener) {
    HOT_PATCH(EventManager, RemoveListener, eventType, listener);
    const Channel* current = FindChannel(eventType);
    // Lets objects that outlive a Clear unsubscribe late without an error. The id stays noted, so
    // this holds for the rest of the manager's life.
    if (current == nullptr && _clearedEvents.contains(eventType)) return;
    if (current == nullptr) throw Exception(Format("移除监听错误：没有事件码{0}", NameOf(eventType)));
    if (Differ(current->signature, listener.signature)) {
        throw Exception(
            Format("移除监听错误：尝试为事件{0}移除不同类型的委托，当前委托类型为{1}，要移除的委托类型为{2}",
                   NameOf(eventType), current->signature->Name(), listener.signature->Name()));
    }
    auto& [signature, listeners] = EditChannel(eventType);
    const auto last = std::find(listeners.rbegin(), listeners.rend(), listener);
    if (last == listeners.rend()) return;
    // A reverse iterator's base is one past its element, hence the extra step. For A, B, A,
    // removing A finds index 2, whose base is 3; after next, the base is 2, and the later A is
    // erased.
    listeners.erase(std::next(last).base());
    // With only scripts left, the event is free to take a C++ listener of another type.
    if (std::ranges::none_of(listeners, &EventListener::signature)) signature = nullptr;
}

void EventManager::BroadcastValues(Enum_Event eventType, std::span<const Value> arguments) {
    HOT_PATCH(EventManager, BroadcastValues, eventType, arguments);
    const Channel* channel = FindChannel(eventType);
    const EventSignature* wanted = channel == nullptr ? nullptr : channel->signature;
    // Script listeners accept any arguments.
    const std::vector<const Type*> any(arguments.size(), &typeOf<Value>);
    const EventSignature untyped{.arguments = any};
    const EventSignature& sent = wanted == nullptr ? untyped : *wanted;
    // C++ listeners use their objects without a null check.
    const auto fits = [](const Type* type, const Value& value) {
        return type->fit(value) != Fit::None && !(type->kind == ValueKind::Object && value.GetObject() == nullptr);
    };
    // A wrong number of arguments fails here as well, because equal also compares the lengths.
    if (!std::ranges::equal(sent.arguments, arguments, fits)) ThrowWrongArguments(eventType);
    // Sized once up front and never grown, so the pointers collected in places stay valid until
    // Send returns.
    std::vector<Place> filled(arguments.size());
    std::vector<const void*> places;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        // Without a C++ signature the Value itself is passed, matching the untyped signature,
        // whose types are all Value.
        places.push_back(wanted == nullptr ? &arguments[i] : filled[i].Fill(*sent.arguments[i], arguments[i]));
    }
    Send(eventType, sent, places.data());
}

void EventManager::Send(Enum_Event eventType, const EventSignature& sent, const void* const* arguments) {
    // Keeps the usual cost at one atomic load while nothing is patched.
    if (PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) [[unlikely]] {
        if (IsSkippedByPatch(eventType, sent, arguments)) return;
    }
    // Looked up after the patch has run, so listeners that it adds or removes already count.
    const std::shared_ptr<Channel>* slot = FindSlot(eventType);
    if (slot == nullptr || *slot == nullptr || (*slot)->listeners.empty()) return;
    // This second owner raises the use count, which makes EditChannel copy instead of changing the
    // vector being iterated. It also keeps the channel alive if Clear runs.
    const std::shared_ptr<const Channel> channel = *slot;
    if (Differ(channel->signature, &sent)) ThrowWrongArguments(eventType);
    for (const EventListener& listener : channel->listeners) listener.Call(sent, arguments);
}

// Patches address the bus by its registered name, and see only events with one argument that isn't a string.
bool EventManager::IsSkippedByPatch(Enum_Event eventType, const EventSignature& sent, const void* const* arguments) {
    if (sent.arguments.size() != 1 || sent.arguments[0]->kind == ValueKind::Text) return false;
    if (!BDHUManager::HasBDID(alias)) return false;
    const Value patched = MakeShared<ValueList>(
        std::vector<Value>{static_cast<std::int32_t>(eventType), sent.arguments[0]->read(arguments[0])});
    // A true result drops the event before any listener sees it. The patch receives the id and the
    // argument as one list.
    return BDHUManager::Instance()->BDBreak(alias, "beforeBroadcast", this, patched);
}

const std::shared_ptr<EventManager::Channel>* EventManager::FindSlot(Enum_Event eventType) const {
    // A negative id such as -1 turns into a huge index, fails the range test and is looked up in
    // the map.
    if (const auto index = static_cast<std::size_t>(eventType); index < MyEvent.size()) return &MyEvent[index];
    const auto found = _scriptEvents.find(eventType);
    return found == _scriptEvents.end() ? nullptr : &found->second;
}

const EventManager::Channel* EventManager::FindChannel(Enum_Event eventType) const {
    const std::shared_ptr<Channel>* slot = FindSlot(eventType);
    // A channel stays in its slot after its last listener leaves, so an empty one has to count as
    // absent.
    return slot == nullptr || *slot == nullptr || (*slot)->listeners.empty() ? nullptr : slot->get();
}

EventManager::Channel& EventManager::EditChannel(Enum_Event eventType) {
    const auto index = static_cast<std::size_t>(eventType);
    // Indexing the map creates the entry for an id seen for the first time, which is why lookups
    // use FindSlot instead.
    std::shared_ptr<Channel>& slot = index < MyEvent.size() ? MyEvent[index] : _scriptEvents[eventType];
    if (slot == nullptr) {
        slot = std::make_shared<Channel>();
    } else if (slot.use_count() > 1) {
        // The copy has a single owner, so further edits during the same broadcast change it
        // directly.
        slot = std::make_shared<Channel>(*slot);  // a running broadcast keeps the old one
    }
    return *slot;
}

}  // namespace rail
