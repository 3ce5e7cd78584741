#include "script/containers/container_classes.h"

#include "script/containers/event_map.h"
#include "script/containers/random.h"
#include "script/containers/seq_classes.h"

namespace rail {

namespace {

// Only for lists of `Value`: scripts rarely call these on typed lists, and each type costs compile time.
template <class Seq>
void DescribeCallbacks(ClassBuilder<Seq> described) {
    using KeyFunction = std::function<Value(Value)>;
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
            "Distinct", +[](Seq& seq, const std::function<Value(Value)>& mapFunc) { return seq.Distinct(mapFunc); })
        .Method(
            "MergeWith", +[](Seq& seq, const Reducer& f, const Seq& s) { return seq.MergeWith(f, s); })
        .Method(
            "MergeWithX", +[](Seq& seq, const Reducer& f, const Seq& s) -> Seq& { return seq.MergeWithX(f, s); })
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
            "Classify",
            +[](Seq& seq, const KeyFunction& classifier, bool hashCodeKey) {
                const auto classes = seq.Classify(classifier, hashCodeKey);
                const auto byName = MakeShared<ValueMap>();
                for (const String& name : classes.KeySeq()) byName->Set(name, MakeShared<Seq>(classes[name]));
                return Value(byName);
            })
        .Method(
            "MergeBy", +[](Seq& seq, const KeyFunction& classifier,
                           const Reducer& reduceFunc) { return seq.MergeBy(classifier, reduceFunc); })
        .Method(
            "Partition",
            +[](Seq& seq, std::int32_t rowLength) {
                return seq.Partition(rowLength).Map([](const Seq& row) { return Value(MakeShared<Seq>(row)); });
            })
        .Static(
            "Parse", +[](const std::vector<Value>& array) { return Seq::Parse(array); })
        .Static(
            "Parse",
            +[](std::int32_t times, const std::function<Value(std::int32_t)>& func) { return Seq::Parse(times, func); })
        .Static(
            "Combine",
            +[](Rest args) {
                Seq all;
                for (const Value& list : args) {
                    for (const Value& item : Convert<std::vector<Value>>::Unbox(list)) all.Add(item);
                }
                return all;
            })
        .Method(
            "SortBy", +[](Seq& seq, const Comparison& compFn) { return seq.SortBy(compFn); })
        .Method(
            "SortByX", +[](Seq& seq, const Comparison& compFn) -> Seq& { return seq.SortByX(compFn); });
}

}  // namespace

void DescribeContainers(ClassRegistry& classes) {
    ClassBuilder<as3r::Seq<Value>> frameworkSeq = DescribeFrameworkSeq<Value>(classes, "as3R.Seq");
    DescribeCallbacks(frameworkSeq);
    frameworkSeq.Method(
        "sort", +[](as3r::Seq<Value>& seq, const std::function<std::int32_t(Value, Value)>& fun) { seq.sort(fun); });
    DescribeNumberSeqs(classes);
    DescribeOtherSeqs(classes);
    DescribeCallbacks(DescribeSeq<vj::Seq<Value>>(classes, "VJ.Basic.Seq"));

    classes.Add<vj::Random>("VJ.Basic.Random")
        .Static("Range", static_cast<std::int32_t (*)(std::int32_t, std::int32_t)>(&vj::Random::Range))
        .Static("Range", static_cast<float (*)(float, float)>(&vj::Random::Range))
        .Static("Binomial", &vj::Random::Binomial);
}

}  // namespace rail
