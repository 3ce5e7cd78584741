/*
 * Implements access by name to the reflected members of script objects. Reading, writing and
 * calling each check the name and look it up with `FindMember`, then act on the field or method
 * found. A field takes precedence over a method, and the three differ in how they treat an unknown
 * name: reading logs it, writing throws, and calling passes it on to `FRef::Util`.
 */
#include "script/dynamic/air_object.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/access/argument_fitting.h"
#include "script/access/closures.h"
#include "script/access/f_ref.h"
#include "script/access/member.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/sparse_array.h"

namespace rail::as3r {

namespace {

// Callers use `key.Text()` afterwards, so this must run before it.
void CheckName(const Value& key) {
    if (key.IsNull()) throw NullArgumentException("a member's name is null");
    if (key.Kind() != ValueKind::Text) throw InvalidCastException("expected a member's name, got " + Describe(key));
}

Member FindNamed(const AirObject& object, const Value& key) {
    CheckName(key);
    const Member member = FindMember(object, key);
    // A name alone can't choose between overloads, so reading or calling one throws.
    if (member.isOverloaded) {
        throw AmbiguousMatchException(object.ToText() + " has several methods " + key.Text().Str());
    }
    return member;
}

}  // namespace

Value AirObject::getProperty(const Value& key) {
    const Member member = FindNamed(*this, key);
    if (member.field != nullptr) return member.field->Get(this);
    if (member.method != nullptr) return MakeShared<BindingMethodClosure>(this, *member.method, Defaults::On);
    TZKRLogDebugger::Log(Format("Invalid Data, key : {0}, type: {1}", key.Text(), GetClass().Name()));
    return {};
}

void AirObject::setProperty(const Value& key, const Value& value) {
    CheckName(key);
    // Skips the overload check of `FindNamed`, since only a field matters here. Without one,
    // assignment fails below.
    const Field* field = FindMember(*this, key).field;
    if (field == nullptr) {
        throw MissingKeyException("不能为对象" + std::string(GetClass().Name()) + "的方法" + key.Text().Str() + "赋值");
    }
    // Only plain types of a different kind are converted. Other values go to the field unchanged.
    const bool isConverted = IsPlain(*field->type) && value.Kind() != field->type->kind;
    if (field->getter == nullptr) return field->Set(this, isConverted ? ConvertTo(field->type->kind, value) : value);
    try {
        field->Set(this, isConverted ? ConvertTo(field->type->kind, value) : value);
    } catch (const Exception& error) {
        // For members with a getter, a failure in the conversion or the setter is rethrown as a
        // plain `Exception`. Callers can't catch it by its original type, which survives only in
        // the message.
        throw Exception(std::string(error.TypeName()) + ": " + error.Message() + "\n" + error.Trace());
    }
}

Value AirObject::callProperty(const Value& key, std::span<const Value> args) {
    const Member member = FindNamed(*this, key);
    if (member.field != nullptr) {
        const Value value = member.field->Get(this);
        // The cast yields null for a callable that isn't a `MethodClosure`, which is then reported
        // as an error.
        auto* closure = dynamic_cast<MethodClosure*>(value.GetCallable());
        if (closure == nullptr)
            throw InvalidCastException("expected a closure in " + key.Text().Str() + ", got " + Describe(value));
        return closure->apply({}, args);
    }
    if (member.method == nullptr) return FRef::Util(GetClass(), this, key.TextView(), args);
    // A rest parameter accepts a varying number of arguments, so they aren't completed to the
    // fixed parameter count as below.
    if (member.method->signature->hasRest) return InvokeAdapted(*member.method, this, args);
    return InvokeAdapted(*member.method, this,
                         Complete(*member.method, args, member.method->signature->parameters.size()));
}

String AirObject::ToString(const String&) const { return ""; }

Value AirObject::getSavedThis(const MethodClosure& closure) { return closure.SavedSelf(); }

Shared<AS3Array> AirObject::logGcRouteByType(const Value&, const Value&, bool, bool) { return MakeShared<AS3Array>(); }

}  // namespace rail::as3r
