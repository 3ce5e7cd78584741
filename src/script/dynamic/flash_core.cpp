/*
 * Implements the global functions that scripts call, mostly as thin steps from script values to
 * the engine, the class registry and the log. Calls are independent of each other except for the
 * frame listeners: they live in one shared chain, which `update` walks with a single event object.
 * Functions that take key and value pairs check the argument count before they build anything.
 */
#include "script/dynamic/flash_core.h"

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "base/registry/value_class.h"
#include "base/text/number_text.h"
#include "base/text/utf16.h"
#include "base/value/conversion.h"
#include "core/util/one_instance.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "script/access/enter_frame_registry.h"
#include "script/containers/seq.h"
#include "script/dynamic/culture_order.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/events/event.h"

namespace rail::as3r {

String FlashCore::typeof_(const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Bool: return "boolean";
        case ValueKind::Int32:
        case ValueKind::UInt32:
        case ValueKind::Double: return "number";
        case ValueKind::Text: return "string";
        default: return "object";
    }
}

void FlashCore::trace(std::span<const Value> args) {
    std::string line;
    for (const Value& value : args) {
        // The address comparison detects the first argument, which gets no tab before it.
        if (&value != args.data()) line += '\t';
        if (value.IsNull()) line += "null";
        if (!value.IsUndefined()) AppendTextOf(line, value);
    }
    TZKRLogDebugger::Log(line);
}

void FlashCore::gLog(std::span<const Value> args) { TZKRLogDebugger::Log(WideCast::join(args, "\t")); }

void FlashCore::gLogAndTrace(std::span<const Value> args) {
    gLog(args);
    trace(args);
}

std::int32_t FlashCore::getTimer() {
    return WideCast::Truncate(static_cast<float>(engine::Clock::Get().RealtimeSinceStartup()) * 1000);
}

float FlashCore::parseFloat(const String& text) { return Parse<float>(text); }

float FlashCore::parseInt(const String& text) { return static_cast<float>(Parse<std::int32_t>(text)); }

bool FlashCore::StringBigThen(const String& lhs, const String& rhs) {
    // Null is accepted only on the right, where it sorts before every string: here the result is
    // then true, and in `StringSmallThen` it is false.
    if (lhs.IsNull()) throw NullReferenceException("null was compared with a string");
    return rhs.IsNull() || CompareCulture(lhs, rhs) > 0;
}

bool FlashCore::StringSmallThen(const String& lhs, const String& rhs) {
    if (lhs.IsNull()) throw NullReferenceException("null was compared with a string");
    return !rhs.IsNull() && CompareCulture(lhs, rhs) < 0;
}

const Class* FlashCore::getDefinitionByName(const String& id) {
    // Without a comma, `find` returns npos and the whole id is kept. "a.B, Module" is cut to
    // "a.B".
    const std::string_view name = id.View().substr(0, id.View().find(','));  // a module name may follow
    const Class* found = ClassRegistry::Get().Find(name);
    // The registry's answer counts only if the class has exactly the requested name.
    return found != nullptr && found->Name() == name ? found : nullptr;
}

String FlashCore::getQualifiedClassName(const Value& value) {
    if (value.IsNull()) return "null";
    // A value that is itself a class gives its own name, not the name of the type that represents
    // classes.
    return value.Kind() == ValueKind::Class ? value.GetClass()->Name() : ClassOf(value).Name();
}

String FlashCore::fromCharCode(std::span<const Value> charCodes) {
    std::u16string units;
    // Each code keeps its low 16 bits, so 65601 becomes 65, "A". The units are converted together
    // at the end, so that a surrogate pair passed as two codes can form one character.
    for (const Value& code : charCodes) units += static_cast<char16_t>(WideCast::ToInt(code));
    return utf16::ToUtf8(units);
}

void FlashCore::CheckPairs(std::span<const Value> args) {
    // An odd count means at least one argument, so `back` is valid here.
    if (args.size() % 2 == 1) throw OutOfRangeException("the last key, " + Describe(args.back()) + ", has no value");
}

Shared<AS3DynamicObject> FlashCore::createObject(std::span<const Value> args) {
    CheckPairs(args);
    auto object = MakeShared<AS3DynamicObject>();
    // The key converts to a `TextKey`, so the number 5 and the string "5" name the same entry.
    for (std::size_t i = 0; i < args.size(); i += 2) object->Set(args[i], args[i + 1]);
    return object;
}

template <class T>
Shared<Seq<T>> FlashCore::createSeqWithLength(std::int32_t length) {
    // A negative length gives an empty sequence.
    return MakeShared<Seq<T>>(T(), std::max(length, 0));
}
// The template's body is visible only here, so each element type that callers use needs an
// instantiation in this list.
template Shared<Seq<bool>> FlashCore::createSeqWithLength(std::int32_t);
template Shared<Seq<double>> FlashCore::createSeqWithLength(std::int32_t);
template Shared<Seq<std::int32_t>> FlashCore::createSeqWithLength(std::int32_t);
template Shared<Seq<Value>> FlashCore::createSeqWithLength(std::int32_t);

// Picks the deletion by the container's dynamic type. An array gets undefined written at the index
// instead of losing the element, so later elements keep their indices. A container of another type
// raises an exception.
void FlashCore::Delete(const Value& dic, const Value& index) {
    if (dic.IsNull()) throw NullReferenceException("delete of " + Describe(index) + " from null");
    if (auto* array = dynamic_cast<AS3Array*>(dic.GetObject())) {
        array->SetAt(ConvertTo<std::int32_t>(index), Value::Undefined());
    } else if (auto* object = dynamic_cast<AS3DynamicObject*>(dic.GetObject())) {
        object->Remove(index);
    } else if (auto* dictionary = dynamic_cast<AS3Dictionary*>(dic.GetObject())) {
        dictionary->Remove(index);
    } else if (auto* map = dynamic_cast<ValueMap*>(dic.GetObject())) {
        // This map is searched from end to end, comparing keys as values and not by their text.
        std::erase_if(map->items, [&](const auto& entry) { return entry.first == index; });
    } else {
        throw InvalidCastException("scripts can't delete " + Describe(index) + " from " + Describe(dic));
    }
}

DicBindingMethodClosureAndChain& FlashCore::EnterFrameEventChain() {
    return OneInstance<DicBindingMethodClosureAndChain>::Get();
}

void FlashCore::update() {
    // Frames without listeners end here, before an event is allocated.
    if (EnterFrameEventChain().isEmpty()) return;
    const auto event = MakeShared<Event>(Event::ENTER_FRAME);
    const Value argument = event;
    EnterFrameEventChain().Chain().Each([&](const ListenerChain::Listener& listener) {
        // The listeners share one event, so its target must be set again before each call. The
        // result turns false once a listener has set `stopFlag`.
        event->target = listener.source;
        listener.closure->call(listener.source, {&argument, 1});
        return !event->stopFlag;
    });
}

void FlashCore::refreshSorting_rec(engine::GameObject& root, std::int32_t& order) {
    // The parent takes its number before its children, and an object without a renderer uses none.
    // Starting from 0, a root with a renderer gets 1; if its first child has none but a grandchild
    // below it does, the grandchild gets 2 and the root's second child 3.
    if (auto* renderer = root.GetComponent<engine::Renderer>()) renderer->sortingOrder = ++order;
    engine::Transform& transform = root.GetTransform();
    for (int i = 0; i < transform.ChildCount(); ++i) refreshSorting_rec(transform.GetChild(i).Owner(), order);
}

String FlashCore::escape(const String& str) {
    TZKRLogDebugger::CLog("FlashCore escape::TODO " + str.Str());
    return "";
}

String FlashCore::unescape(const String& str) {
    TZKRLogDebugger::CLog("FlashCore unescape::TODO " + str.Str());
    return "";
}

void FlashCore::registerClassAlias(const String&, const Value&) { TZKRLogDebugger::CLog("TODO registerClassAlias"); }

Value FlashCore::getClassByAlias(const String&) {
    TZKRLogDebugger::CLog("TODO getClassByAlias");
    return {};
}

}  // namespace rail::as3r
