#pragma once

#include <cmath>
#include <functional>
#include <limits>
#include <string>

#include "base/text/number_text.h"
#include "script/containers/random.h"
#include "script/containers/seq_items.h"

namespace rail::containers {

template <class F, class T>
concept PredicateOf = std::predicate<F, const T&>;

// Functional operations. Those ending in X, plus `Xor`, `Replace` and `DoSeq`, modify the sequence and return it; the
// others return a new sequence or a value. Items are visited first to last unless noted. A script callback may modify
// the sequence, so items are accessed by index each time.
template <class Rules, class T>
class SeqFunctional : public SeqItems<Rules, T> {
    using Items = SeqItems<Rules, T>;

protected:
    using Items::_items;
    using Items::Me;

public:
    using typename Items::Reference;
    using typename Items::Seq;
    template <class U>
    using SeqOf = typename Rules::template Seq<U>;
    using Classes = typename Rules::template Map<String, Seq>;
    using Items::Items;

    template <PredicateOf<T> Predicate>
    bool HasAny(Predicate predFn) const {
        return FindMatch(predFn) != none;
    }
    template <PredicateOf<T> Predicate>
    bool HasNone(Predicate predFn) const {
        return !HasAny(predFn);
    }
    template <PredicateOf<T> Predicate>
    bool HasEvery(Predicate predFn) const {
        return HasNone(std::not_fn(predFn));
    }
    template <PredicateOf<T> Predicate>
    std::int32_t AmountOf(Predicate predFn) const {
        std::int32_t amount = 0;
        for (std::int32_t i = 0; i < this->GetCount(); ++i) amount += predFn(_items[i]) ? 1 : 0;
        return amount;
    }
    template <PredicateOf<T> Predicate>
    double Frequency(Predicate predFn) const {  // NaN for an empty sequence
        return static_cast<double>(AmountOf(predFn)) / this->GetCount();
    }

    template <PredicateOf<T> Predicate>
    T FirstMatch(Predicate predFn, const T& defaultValue) const {
        return FirstMatch(predFn, std::identity(), defaultValue);
    }
    template <PredicateOf<T> Predicate, class Converter, class Result>
    Result FirstMatch(Predicate predFn, Converter convertFunc, const Result& defaultValue) const {
        const std::int32_t found = FindMatch(predFn);
        return found == none ? defaultValue : Result(convertFunc((*this)[found]));
    }
    template <PredicateOf<T> Predicate>
    T LastMatch(Predicate predFn, const T& defaultValue) const {
        return LastMatch(predFn, std::identity(), defaultValue);
    }
    template <PredicateOf<T> Predicate, class Converter, class Result>
    Result LastMatch(Predicate predFn, Converter convertFunc, const Result& defaultValue) const {
        std::int32_t i = this->LastIndex();
        while (i >= 0 && !predFn((*this)[i])) --i;
        return i == none ? defaultValue : Result(convertFunc((*this)[i]));
    }
    // Returns the maximum; of equal items, the last.
    template <class Comparison>
    T GetMaxBy(Comparison compFn) const {
        T best = this->FirstOrDefault();
        for (std::int32_t i = 0; i < this->GetCount(); ++i) {
            T item = _items[i];
            if (compFn(std::as_const(item), std::as_const(best)) >= 0) best = std::move(item);
        }
        return best;
    }

    template <class Reducer, class Result>
    Result Reduce(Reducer reduceFunc, Result initValue) const {
        for (std::int32_t i = 0; i < this->GetCount(); ++i) initValue = reduceFunc(std::move(initValue), _items[i]);
        return initValue;
    }
    template <class Reducer>
    T Reduce(Reducer reduceFunc) const {  // starts with the first item
        if (_items.empty()) throw Exception("Seq: Cannot apply reduce to a empty array without initValue");
        T result = _items.front();
        for (std::int32_t i = 1; i < this->GetCount(); ++i) result = reduceFunc(std::move(result), _items[i]);
        return result;
    }

    template <class Converter>
    auto Map(Converter mapFunc) const {
        SeqOf<std::remove_cvref_t<std::invoke_result_t<Converter, Reference>>> made;
        for (std::int32_t i = 0; i < this->GetCount(); ++i) made.Add(mapFunc(_items[i]));
        return made;
    }
    template <PredicateOf<T> Predicate>
    Seq Filter(Predicate predFn) const {
        Seq kept;
        for (std::int32_t i = 0; i < this->GetCount(); ++i) {
            T item = _items[i];
            if (predFn(std::as_const(item))) kept.Add(std::move(item));
        }
        return kept;
    }
    template <PredicateOf<T> Predicate>
    Seq Remove(Predicate predFn) const {
        return Filter(std::not_fn(predFn));
    }
    Seq Unique() const {
        Seq kept;
        kept.Append(_items);
        return kept;
    }
    template <class Converter>
    auto Distinct(Converter mapFunc) const {
        return Map(mapFunc).Unique();
    }
    Seq Reversal() const { return Seq(std::vector<T>(_items.rbegin(), _items.rend())); }

    // Swaps each item with any position, not just a later one, so the shuffle is biased.
    Seq Shuffle() const { return Mixed(Rules::Draw); }
    // Picks `num` items without replacement, or all if there are fewer. Always uses the game's generator.
    Seq RandItems(std::int32_t num) const {
        return Mixed([](std::int32_t count) { return vj::Random::Range(0, count); }).Left(num);
    }
    // Rotates left by `num`.
    Seq Scroll(std::int32_t num) const {
        Seq turned;
        for (std::int32_t i = 0; i < this->GetCount(); ++i) turned.Add((*this)[(num + i) % this->GetCount()]);
        return turned;
    }
    // Splits into rows of that length. An incomplete last row is dropped.
    SeqOf<Seq> Partition(std::int32_t rowLength) const {
        SeqOf<Seq> rows;
        const std::int64_t length = std::abs(std::int64_t{rowLength});
        if (length == 0) return rows;
        for (std::int64_t end = length; end <= this->GetCount(); end += length) {
            rows.Add(this->Sub(static_cast<std::int32_t>(end - length), static_cast<std::int32_t>(length)));
        }
        return rows;
    }

    // Groups items by their key's string form, or by its hash code, which is useful for enums.
    template <class KeyFunction>
    Classes Classify(KeyFunction classifier, bool hashCodeKey) {
        Classes classes;
        DoSeq([&](const T& item) {
            const auto key = classifier(item);
            std::string name;
            if (hashCodeKey) {
                AppendText(name, std::int64_t{HashCode(key)});
            } else {
                AppendItem(name, key);
            }
            classes.Ensure(name).Add(item);
        });
        return classes;
    }
    template <class KeyFunction, class Reducer>
    Seq MergeBy(KeyFunction classifier, Reducer reduceFunc) {
        Seq merged;
        for (const Seq& one : Classify(classifier, true).ValueSeq()) merged.Add(one.Reduce(reduceFunc));
        return merged;
    }
    // Zips the sequences, stopping at the shortest.
    template <class Combiner, class U>
    auto MergeWith(Combiner fnAdd2, const SeqOf<U>& seqTarget) const {
        SeqOf<std::remove_cvref_t<std::invoke_result_t<Combiner, const T&, const U&>>> merged;
        const std::int32_t count = std::min(this->GetCount(), seqTarget.GetCount());
        for (std::int32_t i = 0; i < count; ++i) merged.Add(fnAdd2((*this)[i], seqTarget[i]));
        return merged;
    }
    template <class Combiner, class U, class V>
    auto MergeWith(Combiner fnAdd3, const SeqOf<U>& seqTarget1, const SeqOf<V>& seqTarget2) const {
        SeqOf<std::remove_cvref_t<std::invoke_result_t<Combiner, const T&, const U&, const V&>>> merged;
        const std::int32_t count = std::min({this->GetCount(), seqTarget1.GetCount(), seqTarget2.GetCount()});
        for (std::int32_t i = 0; i < count; ++i) merged.Add(fnAdd3((*this)[i], seqTarget1[i], seqTarget2[i]));
        return merged;
    }
    template <class SeqFunction>
    auto Do(SeqFunction seqFunc) const {
        return seqFunc(this->Clone());
    }
    template <ItemsOf<T>... Lists>
    static Seq Combine(const Lists&... args) {
        Seq all;
        (all.AddAll(args), ...);
        return all;
    }

    Seq operator+(const T& s2) const { return std::move(this->Clone().Add(s2)); }
    template <ItemsOf<T> List>
    Seq operator+(const List& s2) const {
        return std::move(this->Clone().AddAll(s2));
    }
    Seq operator-(const T& s2) const { return std::move(this->Clone().RemoveItem(s2)); }  // without the first match
    template <ItemsOf<T> List>
    Seq operator-(const List& s2) const {  // without any item of the list
        return std::move(this->Clone().RemoveX(s2));
    }

    // Removes the first equal item, or appends it if there is none.
    Seq& Xor(const T& t) { return this->Contains(t) ? this->RemoveItem(T(t)) : this->Add(t); }
    template <ItemsOf<T> List>
    Seq& Xor(const List& items) {
        for (const T& item : std::vector<T>(items.begin(), items.end())) Xor(item);
        return Me();
    }
    template <PredicateOf<T> Predicate>
    Seq& RemoveX(Predicate predFn) {
        Seq kept = Remove(predFn);  // built first, so that a throwing callback leaves the items intact
        _items.swap(static_cast<SeqFunctional&>(kept)._items);
        return Me();
    }
    template <ItemsOf<T> List>
    Seq& RemoveX(const List& seq) {
        const Seq gone(seq);
        return RemoveX([&](const T& item) { return gone.Contains(item); });
    }
    template <PredicateOf<T> Predicate>
    Seq& FilterX(Predicate predFn) {
        return RemoveX(std::not_fn(predFn));
    }
    template <class Combiner>
    Seq& MergeWithX(Combiner f, const Seq& s) {
        const std::int32_t count = std::min(this->GetCount(), s.GetCount());
        for (std::int32_t i = 0; i < count; ++i) this->SetItem(i, f((*this)[i], s[i]));
        return Me();
    }
    // Replaces the first item equal to `item`. If there is none, appends `newItem` unless it is already present.
    Seq& Replace(const T& item, const T& newItem) {
        const std::int32_t index = this->IndexOf(item);
        return index < 0 ? this->Append(newItem) : this->SetItem(index, newItem);
    }
    template <class SeqFunction>
    Seq& DoX(SeqFunction f) {
        f(Me());
        return Me();
    }

    // Calls the action for each item, including those it appends. Items registered with `DoSeqRemover_Reg` are removed
    // afterwards; with an action that also takes the index, only after the next iteration.
    template <class Action>
    Seq& DoSeq(Action action) {
        for (std::int32_t i = 0; i < this->GetCount(); ++i) {
            const T item = _items[i];  // a copy, since the action may reallocate
            if constexpr (std::invocable<Action, const T&>) {
                action(item);
            } else {
                action(item, i);
            }
        }
        if constexpr (std::invocable<Action, const T&>) DoSeqRemover_Excute();
        return Me();
    }
    void DoSeqRemover_Reg(std::int32_t i) {
        _doSeqRemover.reserve(_items.size());
        const T item = (*this)[i];
        if (!IsRegistered(item)) _doSeqRemover.push_back(item);
    }

private:
    static constexpr std::int32_t none = -1;

    template <class Predicate>
    std::int32_t FindMatch(Predicate& predFn) const {
        for (std::int32_t i = 0; i < this->GetCount(); ++i) {
            if (predFn(_items[i])) return i;
        }
        return none;
    }
    template <class Draw>
    Seq Mixed(Draw draw) const {
        Seq mixed = this->Clone();
        for (std::int32_t i = 0; i < mixed.GetCount(); ++i) mixed.Swap(i, draw(mixed.GetCount()));
        return mixed;
    }
    bool IsRegistered(const T& item) const {
        return std::any_of(_doSeqRemover.begin(), _doSeqRemover.end(),
                           [&](const T& gone) { return AreEqual(gone, item); });
    }
    void DoSeqRemover_Excute() {
        if (_doSeqRemover.empty()) return;
        std::erase_if(_items, [&](const T& item) { return IsRegistered(item); });
        _doSeqRemover.clear();
    }

    std::vector<T> _doSeqRemover;  // values, not indices: all equal items are removed
};

}  // namespace rail::containers
