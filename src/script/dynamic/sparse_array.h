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

// The script's array. It may have holes, which read as the undefined value, while an element may
// also hold that value. Its length counts the holes; what works on the stored elements says so.
// Indices below 0 can be stored and lie outside the length.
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

    // These two answer the new last index, `Add` and `unshift` the new length.
    std::int32_t push(std::span<const Value> values);
    std::int32_t pushRange(const Collection& values);
    std::int32_t Add(Value value);
    std::int32_t unshift(std::span<const Value> values);
    Value pop();
    Value shift();
    void insertAt(std::int32_t index, const Value& element);  // below 0 it counts from the end
    Value removeAt(std::int32_t index);                       // a hole stays, and the length too
    void Remove(const Value& value);                          // the first that is the very same box
    void Clear();
    Shared<AS3Array> splice(std::int32_t startIndex, std::int32_t deleteCount = maxInt,
                            std::span<const Value> values = {});

    Shared<AS3Array> slice(std::int32_t startIndex = 0, std::int32_t endIndex = 0xFF'FFFF) const;
    Shared<AS3Array> concat(std::span<const Value> values) const;  // arrays among them are spread
    Shared<AS3Array> filter(const Callback& callback) const;       // holds what the callback answers
    Shared<AS3Array> map(const Callback& callback, const Value& thisObject = {}) const;
    void forEach(const Callback& callback) const;

    bool Contains(const Value& value) const;
    // By kind and content, from the start on; the other two by box.
    std::int32_t indexOf(const Value& searchElement, std::int32_t fromIndex = 0) const;
    std::int32_t lastIndexOf(const Value& searchElement, std::int32_t fromIndex = maxInt) const;
    std::int32_t IndexOf(const Value& value) const;

    AS3Array& reverse();
    // All but the last exchange elements in place, are not stable, and throw MissingKey and change
    // nothing if there is a hole. By text, with undefined elements last; or by number with NUMERIC, or
    // backwards with DESCENDING. Other options, and these two together, change nothing.
    void sort();
    void sort(std::int32_t sortOptions);
    void sort(const Comparison& sortFun);
    void sort(Callable& comparison);  // must answer an int; the only stable one, and leaves no holes
    // By members of the elements.
    void sortOn(std::string_view fieldName, std::int32_t options = 0);
    void sortOn(const AS3Array& nameAry, const AS3Array& optionsAry);

    std::string join(std::string_view separator) const;
    std::string print() const;  // the stored elements with their indices
    std::string ToText() const override { return join(","); }

    Value getObject(std::int32_t index, const Value& valueOnUndefined = {}) const;
    String getString(std::int32_t index, const String& valueOnUndefined = {}) const;
    // Converted as `ConvertTo` does; a hole counts as 0 or NaN.
    bool getBoolean(std::int32_t index) const;
    std::int32_t getInt(std::int32_t index) const;
    std::uint32_t getUint(std::int32_t index) const;
    double getDouble(std::int32_t index) const;
    float getFloat(std::int32_t index) const;
    Value getElement(std::int32_t index) const;  // null for a hole and for the undefined value
    // Null unless the element is an object of that type.
    template <class T>
    T* getElement(std::int32_t index) const {
        return dynamic_cast<T*>((*this)[index].GetObject());
    }
    static Value getValue(const Value& object, std::string_view fieldName);

    const ElementMap& Elements() const { return _elements; }
    Shared<ValueList> Keys() const;
    Shared<ValueList> Values() const;
    Shared<ValueList> ToNativeArray() const;  // as long as this one

    std::size_t Count() const override { return static_cast<std::size_t>(std::max(Length(), 0)); }
    Value At(std::size_t index) const override { return (*this)[static_cast<std::int32_t>(index)]; }
    Value Find(const Value& key) const override;  // an index, or a text that spells one
    void Each(const Visit& visit) const override;
    void Set(const Value& key, const Value& value) override;
    void SetCount(std::int32_t count) override { SetLength(count); }
    void EachHeld(const std::function<void(const Value&)>& visit) const override;
    void LetGo() override { Clear(); }

private:
    static const Value defaultValue;
    static constexpr std::int32_t maxInt = std::numeric_limits<std::int32_t>::max();

    Value& Strict(std::int32_t index);  // throws MissingKey for a hole
    const Value& Strict(std::int32_t index) const { return const_cast<AS3Array*>(this)->Strict(index); }

    struct SortField;
    void SortBy(std::span<const SortField> fields);

    std::int32_t _endIndex = -1;
    ElementMap _elements;
};

}  // namespace rail::as3r
