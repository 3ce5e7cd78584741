/*
 * Binds the names that scripts use to the members of a sequence type. `DescribeSeq` registers what
 * the game's and the framework's sequences have in common, and `DescribeFrameworkSeq` runs it
 * first and then adds the array-style members of `as3r::Seq` to the same builder. Registering a
 * member takes its address, so each listed method is instantiated for the item type.
 */
#pragma once

#include "base/registry/class_builder.h"
#include "script/containers/seq.h"

// Registers a sequence type for scripts. Each item type takes seconds to compile, so they are spread over several
// sources.
namespace rail {

void DescribeNumberSeqs(ClassRegistry& classes);
void DescribeOtherSeqs(ClassRegistry& classes);

// `Seq` must have a `value_type`, constructors from a vector and from a value with a length, and
// every member named below. Otherwise the instantiation fails to compile.
template <class Seq>
ClassBuilder<Seq> DescribeSeq(ClassRegistry& classes, std::string_view name) {
    using T = typename Seq::value_type;
    using List = std::vector<T>;
    using Take = T (Seq::*)();

    // Kept in a variable so that the chain below can extend it and the caller can go on from
    // there.
    ClassBuilder<Seq> described = classes.Add<Seq>(name);
    // The `+` turns a captureless lambda into a plain function pointer. Lambdas also settle which
    // form of a method is registered: `Xor` accepts an item or a list in C++, but just an item
    // here. The casts to `Take` likewise pick the `PopFirst` and `PopLast` that have no parameters
    // and return the item. `Unique`, `Reversal` and `Shuffle` are properties, yet each read builds
    // a new sequence, and reading `Shuffle` twice draws twice.
    described.template Constructor<>()
        .Constructor(+[](const List& list) { return MakeShared<Seq>(list); })
        .Constructor(+[](const T& defaultValue, std::int32_t length) { return MakeShared<Seq>(defaultValue, length); })

        .Property("Count", &Seq::GetCount)
        .Property("IsEmpty", &Seq::IsEmpty)
        .Property("LastIndex", &Seq::LastIndex)
        .Method("GetCount", &Seq::GetCount)
        .Method("Clone", &Seq::Clone)
        .Method("AsArray", &Seq::AsArray)
        .Method("GetItem", &Seq::GetItem)
        .Method("SetItem", &Seq::SetItem)
        .Method("First", &Seq::First)
        .Method("Second", &Seq::Second)
        .Method("Third", &Seq::Third)
        .Method("The4th", &Seq::The4th)
        .Method("Last", &Seq::Last)
        .Method("FirstOrDefault", &Seq::FirstOrDefault)
        .Method("SecondOrDefault", &Seq::SecondOrDefault)
        .Method("ThirdOrDefault", &Seq::ThirdOrDefault)
        .Method("The4thOrDefault", &Seq::The4thOrDefault)
        .Method("LastOrDefault", &Seq::LastOrDefault)
        .Method("Rand", &Seq::Rand)
        .Method("RandOrDefault", &Seq::RandOrDefault)
        .Method("RandItem", &Seq::RandItem)
        .Method("GetIfExist", &Seq::GetIfExist)
        .Method("TryGetItem", &Seq::TryGetItem)
        .Method("Sub", &Seq::Sub)
        .Method("Left", &Seq::Left)
        .Method("Right", &Seq::Right)
        .Method("Has", &Seq::Has)
        .Method("ContainsInt", &Seq::ContainsInt)
        .Method("Contains", &Seq::Contains)
        .Method("IndexOf", &Seq::IndexOf)
        .Method(
            "CompareTo", +[](Seq& seq, Object* aim) { return seq.CompareTo(aim); })

        .Method(
            "Add", +[](Seq& seq, const T& item) -> Seq& { return seq.Add(item); })
        .Method(
            "Append", +[](Seq& seq, const T& t) -> Seq& { return seq.Append(t); })
        .Method("Insert", &Seq::Insert)
        .Method("RemoveAt", &Seq::RemoveAt)
        .Method("RemoveItem", &Seq::RemoveItem)
        .Method("Clear", &Seq::Clear)
        .Method("PushFirst", &Seq::PushFirst)
        .Method("PushLast", &Seq::PushLast)
        .Method("PopFirst", static_cast<Take>(&Seq::PopFirst))
        .Method("PopLast", static_cast<Take>(&Seq::PopLast))
        .Method("StackPush", &Seq::StackPush)
        .Method("StackPop", &Seq::StackPop)
        .Method("QueuePush", &Seq::QueuePush)
        .Method("QueuePop", &Seq::QueuePop)
        .Method(
            "unshift", +[](Seq& seq, Rest org) { return seq.unshift(org); })

        .Property("Unique", &Seq::Unique)
        .Property("Reversal", &Seq::Reversal)
        .Property("Shuffle", &Seq::Shuffle)
        .Method("RandItems", &Seq::RandItems)
        .Method("Scroll", &Seq::Scroll)

        .Method(
            "Xor", +[](Seq& seq, const T& t) -> Seq& { return seq.Xor(t); })
        .Method("Replace", &Seq::Replace)
        .Method("DoSeqRemover_Reg", &Seq::DoSeqRemover_Reg)
        .Method("Swap", &Seq::Swap);
    return described;
}

// Takes the item type, whereas `DescribeSeq` takes the sequence type: `double` here becomes
// `as3r::Seq<double>` there.
template <class T>
ClassBuilder<as3r::Seq<T>> DescribeFrameworkSeq(ClassRegistry& classes, std::string_view name) {
    using Seq = as3r::Seq<T>;
    ClassBuilder<Seq> described = DescribeSeq<Seq>(classes, name);
    // `Length` and `length` share one getter and setter, so assigning to either resizes the list.
    // `AddEnumerable` changes the sequence and returns it, while `concat` returns a new one. A
    // member pointer carries no default arguments, so the one for the last parameter of `splice`
    // is supplied again here.
    described.Constructor(+[](std::int32_t len, bool fix) { return MakeShared<Seq>(len, fix); })
        .Property("Length", &Seq::length, &Seq::SetLength)
        .Property("length", &Seq::length, &Seq::SetLength)
        .Field("fixed_", &Seq::fixed_)
        .Method(
            "AddEnumerable", +[](Seq& seq, const std::vector<T>& items) -> Seq& { return seq.AddEnumerable(items); })
        .Method(
            "push", +[](Seq& seq, Rest org) { return seq.push(org); })
        .Method("pop", &Seq::pop)
        .Method("shift", &Seq::shift)
        .Method(
            "concat", +[](Seq& seq, const std::vector<T>& value) { return seq.concat(value); })
        .Method("splice", &Seq::splice, {MakeShared<ValueList>()})
        .Method("insertAt", &Seq::insertAt)
        .Method("removeAt", &Seq::removeAt)
        .Method("join", &Seq::join)
        .Method("ToObjectSeq", &Seq::ToObjectSeq);
    return described;
}

}  // namespace rail
