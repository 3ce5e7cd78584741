#include "script/containers/container_classes.h"

#include "base/registry/class_builder.h"
#include "script/containers/random.h"
#include "script/containers/seq.h"

namespace rail {

namespace {

template <class Seq>
ClassBuilder<Seq> DescribeSeq(ClassRegistry& classes, std::string_view name) {
    using T = typename Seq::value_type;
    using List = std::vector<T>;
    using Take = T (Seq::*)();

    ClassBuilder<Seq> described = classes.Add<Seq>(name);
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

// Only for lists of any values: scripts hardly call these on others, and each takes time to compile for
// each type.
template <class Seq>
void DescribeCallbacks(ClassBuilder<Seq> described) {
    using Predicate = std::function<bool(Value)>;
    using Comparison = std::function<std::int32_t(Value, Value)>;
    using Reducer = std::function<Value(Value, Value)>;

    described
        .Method(
            "HasEvery", +[](Seq& seq, const Predicate& predFn) { return seq.HasEvery(predFn); })
        .Method(
            "HasNone", +[](Seq& seq, const Predicate& predFn) { return seq.HasNone(predFn); })
        .Method(
            "HasAny", +[](Seq& seq, const Predicate& predFn) { return seq.HasAny(predFn); })
        .Method(
            "AmountOf", +[](Seq& seq, const Predicate& predFn) { return seq.AmountOf(predFn); })
        .Method(
            "Frequency", +[](Seq& seq, const Predicate& predFn) { return seq.Frequency(predFn); })
        .Method(
            "FirstMatch",
            +[](Seq& seq, const Predicate& predFn, const Value& none) { return seq.FirstMatch(predFn, none); })
        .Method(
            "LastMatch",
            +[](Seq& seq, const Predicate& predFn, const Value& none) { return seq.LastMatch(predFn, none); })
        .Method(
            "GetMaxBy", +[](Seq& seq, const Comparison& compFn) { return seq.GetMaxBy(compFn); })
        .Method(
            "Reduce", +[](Seq& seq, const Reducer& reduceFunc) { return seq.Reduce(reduceFunc); })
        .Method(
            "Reduce", +[](Seq& seq, const Reducer& reduceFunc,
                          const Value& initValue) { return seq.Reduce(reduceFunc, initValue); })
        .Method(
            "Map", +[](Seq& seq, const std::function<Value(Value)>& mapFunc) { return seq.Map(mapFunc); })
        .Method(
            "Filter", +[](Seq& seq, const Predicate& predFn) { return seq.Filter(predFn); })
        .Method(
            "Remove", +[](Seq& seq, const Predicate& predFn) { return seq.Remove(predFn); })
        .Method(
            "RemoveX", +[](Seq& seq, const Predicate& predFn) -> Seq& { return seq.RemoveX(predFn); })
        .Method(
            "FilterX", +[](Seq& seq, const Predicate& predFn) -> Seq& { return seq.FilterX(predFn); })
        .Method(
            "DoSeq", +[](Seq& seq, const std::function<void(Value)>& action) -> Seq& { return seq.DoSeq(action); })
        .Method(
            "SortBy", +[](Seq& seq, const Comparison& compFn) { return seq.SortBy(compFn); })
        .Method(
            "SortByX", +[](Seq& seq, const Comparison& compFn) -> Seq& { return seq.SortByX(compFn); });
}

template <class T>
ClassBuilder<as3r::Seq<T>> DescribeFrameworkSeq(ClassRegistry& classes, std::string_view name) {
    using Seq = as3r::Seq<T>;
    ClassBuilder<Seq> described = DescribeSeq<Seq>(classes, name);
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

}  // namespace

void DescribeContainers(ClassRegistry& classes) {
    DescribeCallbacks(DescribeFrameworkSeq<Value>(classes, "as3R.Seq"));
    DescribeFrameworkSeq<std::int32_t>(classes, "as3R.Seq<Int32>");
    DescribeFrameworkSeq<double>(classes, "as3R.Seq<Double>");
    DescribeFrameworkSeq<bool>(classes, "as3R.Seq<Boolean>");
    DescribeFrameworkSeq<String>(classes, "as3R.Seq<String>");
    DescribeCallbacks(DescribeSeq<vj::Seq<Value>>(classes, "VJ.Basic.Seq"));

    classes.Add<vj::Random>("VJ.Basic.Random")
        .Static("Range", static_cast<std::int32_t (*)(std::int32_t, std::int32_t)>(&vj::Random::Range))
        .Static("Range", static_cast<float (*)(float, float)>(&vj::Random::Range))
        .Static("Binomial", &vj::Random::Binomial);
}

}  // namespace rail
