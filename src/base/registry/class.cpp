/*
 * Finds registered members by name and runs them on type-erased objects. `Class::Call` gathers the
 * overloads of a name, scores them with `Method::Match` and hands the best to `Method::Call`,
 * which completes the arguments and invokes the signature's calling code. Fields go through a
 * getter or setter if they have one, otherwise straight to memory through their type. The `Find`
 * functions report a miss as null or an empty span, while `Get`, `Set`, `Call` and `Make` throw.
 */
#include "base/registry/class.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/convert.h"

namespace rail {

namespace {

std::string DescribeAll(std::span<const Value> arguments) {
    std::string text;
    for (const Value& argument : arguments) text += (text.empty() ? "" : ", ") + Describe(argument);
    return "(" + text + ")";
}

}  // namespace

// The best score starts at 0, so a method that can't be called is never picked. On a tie the
// earlier overload wins, so the order of `overloads` matters.
const Method* FindOverload(std::span<const Method* const> overloads, std::span<const Value> arguments) {
    const Method* best = nullptr;
    int bestMatch = 0;
    for (const Method* method : overloads) {
        const int match = method->Match(arguments);
        if (match > bestMatch) {
            best = method;
            bestMatch = match;
        }
    }
    return best;
}

void ThrowNoOverload(std::span<const Method* const> overloads, std::string_view name,
                     std::span<const Value> arguments) {
    const std::string asked = std::string(name) + DescribeAll(arguments);
    std::string known;
    for (const Method* method : overloads) known += (known.empty() ? "" : ", ") + method->Describe();
    // Tells wrong types from a wrong count. With overloads taking one and two parameters and no
    // defaults, two unsuitable arguments give an `ArgumentException`, three a
    // `ParameterCountException`. A variadic overload has no upper limit.
    const bool countFits = std::ranges::any_of(overloads, [&](const Method* method) {
        const std::size_t most = method->signature->hasRest ? arguments.size() : method->signature->parameters.size();
        return arguments.size() >= method->RequiredCount() && arguments.size() <= most;
    });
    const std::string message = "nothing matches " + asked + "; there is " + known;
    if (countFits) throw ArgumentException(message);
    throw ParameterCountException(message);
}

// Adds up the fit of each argument that has a fixed parameter; one that doesn't fit rules the
// method out. Omitted defaults and arguments that go to the variadic list don't change the score.
int Method::Match(std::span<const Value> arguments) const {
    const auto parameters = signature->parameters;
    const std::size_t fixedCount = signature->FixedCount();
    if (arguments.size() < RequiredCount() || (!signature->hasRest && arguments.size() > fixedCount)) return 0;
    // Starting above 0 keeps a call without arguments distinct from "not callable".
    int match = signature->hasRest ? 1 : 2;  // a fixed signature beats a variadic one
    for (std::size_t i = 0; i < std::min(arguments.size(), fixedCount); ++i) {
        const Fit fit = parameters[i]->fit(arguments[i]);
        if (fit == Fit::None) return 0;
        match += static_cast<int>(fit);
    }
    return match;
}

// Checks the number of arguments but not their fit, so it can be used without `Match`. The calling
// code expects one value per parameter, which the steps below ensure.
Value Method::Call(void* self, std::span<const Value> arguments) const {
    if (self == nullptr && !isStatic) throw NullReferenceException("call of " + Describe() + " on null");
    const std::size_t fixedCount = signature->FixedCount();
    // With an exact count the caller's span is passed on without copying the values.
    if (arguments.size() == fixedCount && !signature->hasRest) return signature->invoke(body, self, arguments);

    if (arguments.size() < RequiredCount() || (arguments.size() > fixedCount && !signature->hasRest)) {
        throw ParameterCountException(Describe() + " called with " + std::to_string(arguments.size()) + " arguments");
    }
    // Arguments beyond the fixed parameters are left out here; they go into the variadic list
    // below.
    std::vector<Value> completed(arguments.begin(), arguments.begin() + std::min(arguments.size(), fixedCount));
    // Defaults align with the last fixed parameters. With 3 parameters, 2 defaults and 1 argument,
    // the index is 2 - (3 - 1) = 0, then 2 - (3 - 2) = 1. The count check above keeps it from
    // going below zero.
    while (completed.size() < fixedCount)
        completed.push_back(defaults[defaults.size() - (fixedCount - completed.size())]);
    // The variadic parameter receives a single list, which is empty if no arguments are left over.
    if (signature->hasRest) {
        const std::size_t taken = std::min(arguments.size(), fixedCount);
        completed.emplace_back(MakeShared<ValueList>(std::vector<Value>(arguments.begin() + taken, arguments.end())));
    }
    return signature->invoke(body, self, completed);
}

std::string Method::Describe() const {
    std::string text = name + "(";
    for (const Type* parameter : signature->parameters) {
        if (text.back() != '(') text += ", ";
        text += parameter->Name();
    }
    return text + ")";
}

// A getter takes precedence over the offset. `self` may be null only for static fields.
Value Field::Get(const void* self) const {
    if (self == nullptr && !isStatic) throw NullReferenceException("read of field " + name + " of null");
    if (getter != nullptr) return getter->invoke(getterBody, const_cast<void*>(self), {});
    if (isStatic) return type->read(reinterpret_cast<const void*>(offset));
    return type->read(static_cast<const std::byte*>(self) + offset);
}

void Field::Set(void* self, const Value& value) const {
    // Tested before anything is written, so a refused write has no effect.
    if (isReadOnly) {
        throw InvalidOperationException(std::string(owner->Name()) + "." + name + " is read-only");
    }
    if (self == nullptr && !isStatic) throw NullReferenceException("write to field " + name + " of null");
    if (setter != nullptr) {
        // The setter gets the value as a span of one, without a copy.
        setter->invoke(setterBody, self, {&value, 1});
    } else if (isStatic) {
        type->write(reinterpret_cast<void*>(offset), value);
    } else {
        type->write(static_cast<std::byte*>(self) + offset, value);
    }
}

// A class counts as its own subclass here. Classes are compared by address, so there must be one
// `Class` object per class.
bool Class::IsA(const Class& other) const {
    for (const Class* described = this; described != nullptr; described = described->_base) {
        if (described == &other) return true;
    }
    return false;
}

const Class::Names* Class::FindName(std::string_view name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? nullptr : &found->second;
}

// The nearest field hides those of the same name in base classes. A class that has only methods
// under that name doesn't stop the search.
const Field* Class::FindField(std::string_view name) const {
    for (const Class* described = this; described != nullptr; described = described->_base) {
        const Names* names = described->FindName(name);
        if (names != nullptr && names->field != nullptr) return names->field;
    }
    return nullptr;
}

// Overloads aren't merged across classes: if a derived class registers one `Move`, the base's
// versions of `Move` can't be reached through it.
std::span<const Method* const> Class::FindMethods(std::string_view name) const {
    for (const Class* described = this; described != nullptr; described = described->_base) {
        const Names* names = described->FindName(name);
        if (names != nullptr && !names->methods.empty()) return names->methods;
    }
    return {};
}

const Method* Class::FindMethod(std::string_view name, std::span<const Value> arguments) const {
    return FindOverload(FindMethods(name), arguments);
}

std::unique_ptr<Object> Class::Create() const {
    if (_create == nullptr) throw InvalidOperationException("a " + _name + " has no default constructor");
    return _create();
}

Value Class::Make(std::span<const Value> arguments) const {
    if (_constructors.empty()) throw InvalidOperationException("scripts can't construct a " + _name);
    const Method* constructor = FindOverload(_constructors, arguments);
    if (constructor == nullptr) ThrowNoOverload(_constructors, _name, arguments);
    // Constructors run without an object, so they must be marked static, or `Method::Call` throws
    // for the null `self`.
    return constructor->Call(nullptr, arguments);
}

Value Class::Get(const Object& object, std::string_view field) const {
    const Field* found = FindField(field);
    if (found == nullptr) throw MissingKeyException(_name + " has no field " + std::string(field));
    return found->Get(&object);
}

void Class::Set(Object& object, std::string_view field, const Value& value) const {
    const Field* found = FindField(field);
    if (found == nullptr) throw MissingKeyException(_name + " has no field " + std::string(field));
    found->Set(&object, value);
}

// `object` may be null if the chosen overload is static; `Method::Call` checks this once the
// overload is known. An unknown name and unsuitable arguments raise different exceptions.
Value Class::Call(Object* object, std::string_view method, std::span<const Value> arguments) const {
    const auto overloads = FindMethods(method);
    if (overloads.empty()) throw MissingKeyException(_name + " has no method " + std::string(method));
    const Method* best = FindOverload(overloads, arguments);
    if (best == nullptr) ThrowNoOverload(overloads, method, arguments);
    return best->Call(object, arguments);
}

const Enumeration::Member* Enumeration::Find(std::string_view memberName) const {
    const auto found = std::ranges::find(members, memberName, &Member::name);
    return found == members.end() ? nullptr : &*found;
}

// If two members share a value, the later one can't be found this way, so going from name to value
// and back may give another name. The result points into `members` and is invalidated when that
// vector reallocates.
const Enumeration::Member* Enumeration::Find(std::int64_t value) const {
    const auto found = std::ranges::find(members, value, &Member::value);
    return found == members.end() ? nullptr : &*found;
}

}  // namespace rail
