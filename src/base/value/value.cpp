#include "base/value/value.h"

#include <atomic>
#include <cmath>
#include <iterator>

#include "base/value/callable.h"
#include "base/value/collection.h"

namespace rail {

namespace {

constexpr std::string_view kindNames[] = {
    "null",  "undefined", "bool",   "int8",  "int16",  "int32", "int64",  "uint8", "uint16",
    "uint32", "uint64",   "float",  "double", "text",  "object", "struct", "class", "function",
};
static_assert(std::size(kindNames) == static_cast<std::size_t>(ValueKind::Callable) + 1);

// Threads draw serials in blocks, so that boxing a number shares nothing between them.
constexpr std::uint64_t serialBlock = 1 << 16;
std::atomic<std::uint64_t> nextBlock{1};

}  // namespace

std::string_view KindName(ValueKind kind) { return kindNames[static_cast<std::size_t>(kind)]; }

Value::Value(const String& text) : _text(text._body), _kind(text.IsNull() ? ValueKind::Null : ValueKind::Text) {
    if (_kind == ValueKind::Text) Keep();
}

Value::Value(const Object* object, ObjectTag) {
    if (object == nullptr || object->HasEnded()) return;
    _kind = object->Is(Object::Nature::Callable) ? ValueKind::Callable
            : object->Is(Object::Nature::Struct) ? ValueKind::Struct
                                                 : ValueKind::Object;
    _isLink = !object->IsCounted();
    if (_isLink) {
        _link = object->GetLife();
    } else {
        _object = object;
    }
    Keep();
}

Object* Value::Linked() const { return _link->object.load(std::memory_order_acquire); }

Value Value::Undefined() {
    Value undefined;
    undefined._kind = ValueKind::Undefined;
    return undefined;
}

String Value::Text() const {
    if (_kind != ValueKind::Text) return {};
    Keep();
    return String(_text);
}

Callable* Value::GetCallable() const {
    return _kind == ValueKind::Callable ? static_cast<Callable*>(GetObject()) : nullptr;
}

Collection* Value::GetCollection() const {
    Object* object = GetObject();
    return object != nullptr && object->Is(Object::Nature::Collection) ? static_cast<Collection*>(object) : nullptr;
}

bool Value::IsSameAs(const Value& other) const {
    return _kind == other._kind && _integer == other._integer && _serial == other._serial;
}

bool operator==(const Value& a, const Value& b) {
    const ValueKind kind = a.Kind();
    if (kind != b.Kind()) return false;
    switch (kind) {
        case ValueKind::Null:
        case ValueKind::Undefined: return true;
        case ValueKind::Float:
        case ValueKind::Double: return a._real == b._real || (std::isnan(a._real) && std::isnan(b._real));
        case ValueKind::Text: return a.TextView() == b.TextView();
        case ValueKind::Object:
        case ValueKind::Struct:
        case ValueKind::Callable: return a.GetObject()->Equals(*b.GetObject());
        default: return a._integer == b._integer;
    }
}

void Value::Keep() const {
    if (_isLink) {
        life::Link(_link);
    } else if (_kind == ValueKind::Text) {
        _text->owners.fetch_add(1, std::memory_order_relaxed);
    } else if (_kind != ValueKind::Class) {
        _object->AddOwner();
    }
}

void Value::Drop() {
    if (_isLink) {
        life::Unlink(_link);
    } else if (_kind == ValueKind::Text) {
        String gone(_text);  // takes our share with it
    } else if (_kind != ValueKind::Class) {
        _object->DropOwner();
    }
}

std::uint64_t Value::NextSerial() {
    thread_local std::uint64_t next = 0;
    if (next % serialBlock == 0) next = nextBlock.fetch_add(1, std::memory_order_relaxed) * serialBlock;
    return next++;
}

}  // namespace rail
