#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <limits>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/collection.h"
#include "script/dynamic/element_map.h"
#include "script/dynamic/script_context.h"

namespace rail {
class Callable;
}

namespace rail::as3r {

// The scripts' array. Holes read as undefined, but differ from elements that hold undefined. The length includes holes;
// operations that skip them say so. Negative indices can be stored but don't count towards the length.
class AS3Array : public Collection, public Holder {
public:
    enum Sorting : std::int32_t {
        CASEINSENSITIVE = 1,
        DESCENDING = 2,
        UNIQUESORT = 4,
        RETURNINDEXEDARRAY = 8,
        NUMERIC = 16
    };
    // Called with an element and null.
    using Callback = std::function<Value(const Value& element, const Value& rest)>;
    using Comparison = std::function<std::int32_t(const Value& a, const Value& b)>;

    AS3Array() = default;
    explicit AS3Array(std::span<const Value> values);
    ~AS3Array() override;
    static Shared<AS3Array> Of(std::initializer_list<Value> values) { return MakeShared<AS3Array>(std::span(values)); }

    const Value& operator[](std::int32_t index) const {  // undefined for a hole
        const Value* stored = _elements.Find(index);
        return stored == nullptr ? defaultValue : *stored;
    }
    void SetAt(std::int32_t index, Value value);
    std::int32_t Length() const { return _endIndex + 1; }
    void SetLength(std::int32_t length);

    // These two return the new last index. `Add` and `unshift` return the new length.
    std::int32_t push(std::span<const Value> values);
    std::int32_t pushRange(const Collection& values);
    std::int32_t Add(Value value);
    std::int32_t unshift(std::span<const Value> values);
    Value pop();
    Value shift();
    void insertAt(std::int32_t index, const Value& element);  // a negative index counts from the end
    Value removeAt(std::int32_t index);                       // closes the gap; a hole stays
    void Remove(const Value& value);                          // the first identical box
    void Clear();
    Shared<AS3Array> splice(std::int32_t startIndex, std::int32_t deleteCount = maxInt,
                            std::span<const Value> values = {});

    Shared<AS3Array> slice(std::int32_t startIndex = 0, std::int32_t endIndex = 0xFF'FFFF) const;
    Shared<AS3Array> concat(std::span<const Value> values) const;  // array arguments are flattened
    Shared<AS3Array> filter(const Callback& callback) const;       // contains the callback's results
    Shared<AS3Array> map(const Callback& callback, const Value& thisObject = {}) const;
    void forEach(const Callback& callback) const;

    bool Contains(const Value& value) const;
    // `indexOf` compares by value, the other two by identity.
    std::int32_t indexOf(const Value& searchElement, std::int32_t fromIndex = 0) const;
    std::int32_t lastIndexOf(const Value& searchElement, std::int32_t fromIndex = maxInt) const;
    std::int32_t IndexOf(const Value& value) const;

    AS3Array& reverse();
    // Sort by string form with undefined last, numerically with NUMERIC, or reversed with DESCENDING. Any other option
    // or combination does nothing. All but the last overload are unstable, and throw MissingKeyException, changing
    // nothing, if there is a hole.
    void sort();
    void sort(std::int32_t sortOptions);
    void sort(const Comparison& sortFun);
    void sort(Callable& comparison);  // must return an int; stable, and removes holes
    // Sorts by members of the elements.
    void sortOn(std::string_view fieldName, std::int32_t options = 0);
    void sortOn(const AS3Array& nameAry, const AS3Array& optionsAry);

    std::string join(std::string_view separator) const;
    std::string print() const;  // the stored elements with their indices
    std::string ToText() const override { return join(","); }

    Value getObject(std::int32_t index, const Value& valueOnUndefined = {}) const;
    String getString(std::int32_t index, const String& valueOnUndefined = {}) const;
    // Convert like `ConvertTo`. A hole gives 0 or NaN.
    bool getBoolean(std::int32_t index) const;
    std::int32_t getInt(std::int32_t index) const;
    std::uint32_t getUint(std::int32_t index) const;
    double getDouble(std::int32_t index) const;
    float getFloat(std::int32_t index) const;
    Value getElement(std::int32_t index) const;  // null for a hole or undefined
    // Returns null unless the element is an object of that type.
    template <class T>
    T* getElement(std::int32_t index) const {
        return dynamic_cast<T*>((*this)[index].GetObject());
    }
    static Value getValue(const Value& object, std::string_view fieldName);

    const ElementMap& Elements() const { return _elements; }
    Shared<ValueList> Keys() const;
    Shared<ValueList> Values() const;
    Shared<ValueList> ToNativeArray() const;  // with the same length
    // Throws OverflowException if there are too many holes. Call it before visiting every index: a script can set any
    // length without storing an element.
    void CheckHoles() const { CheckHoles(Count(), _elements.Size()); }
    static void CheckHoles(std::size_t length, std::size_t stored);  // for anything else with a length

    // Unlike `Length`, it doesn't wrap when the largest index is in use.
    std::size_t Count() const override { return _endIndex < 0 ? 0 : static_cast<std::size_t>(_endIndex) + 1; }
    Value At(std::size_t index) const override { return (*this)[static_cast<std::int32_t>(index)]; }
    Value Find(const Value& key) const override;  // the key is an index or a numeric string
    void Each(const Visit& visit) const override;
    void Set(const Value& key, const Value& value) override;
    void SetCount(std::int32_t count) override { SetLength(count); }
    void ForEachHeld(const std::function<void(const Value&)>& visit) const override;
    void ReleaseHeld() override { Clear(); }

private:
    static const Value defaultValue;
    static constexpr std::int32_t maxInt = std::numeric_limits<std::int32_t>::max();

    Value& Strict(std::int32_t index);  // throws MissingKeyException for a hole
    const Value& Strict(std::int32_t index) const { return const_cast<AS3Array*>(this)->Strict(index); }

    struct SortField;
    void SortBy(std::span<const SortField> fields);

    std::int32_t _endIndex = -1;
    ElementMap _elements;
};

}  // namespace rail::as3r
