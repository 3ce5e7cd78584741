#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/error/exception.h"
#include "framework/data/json_data.h"
#include "framework/io/record_stream.h"
#include "framework/utils/utils_array.h"

namespace rail {

// A list of records that have `Key()` and `Equals`. TList is the derived class.
template <class TList, class TElement>
class ListJsonData : public JsonDataOf<TList> {
public:
    std::int32_t Count() const { return static_cast<std::int32_t>(list.size()); }

    // Returns the first valid element with that key, or null.
    const TElement* Exist(std::string_view iKey) const {
        if (iKey.empty()) return nullptr;
        const auto found = std::ranges::find_if(list, [&](const TElement& e) { return e.Valid() && e.Key() == iKey; });
        return found == list.end() ? nullptr : &*found;
    }
    TElement* Exist(std::string_view iKey) { return const_cast<TElement*>(std::as_const(*this).Exist(iKey)); }

    // Ignores an element that equals an existing one.
    void AddElement(TElement iElement) {
        const auto equals = [&](const TElement& other) { return iElement.Equals(other); };
        if (iElement.Valid() && std::ranges::none_of(list, equals)) list.push_back(std::move(iElement));
    }
    // An element with an existing key updates that element.
    void AddElements(const std::vector<TElement>& iElements) {
        if (list.empty()) {
            list = iElements;
            return;
        }
        for (const TElement& element : iElements) {
            if (!element.Valid()) continue;
            if (TElement* known = Exist(element.Key())) {
                known->ApplyData(element);
            } else {
                list.push_back(element);
            }
        }
    }
    bool RemoveElement(std::string_view iKey) {
        const TElement* found = Exist(iKey);
        if (found == nullptr) return false;
        list.erase(list.begin() + (found - list.data()));
        return true;
    }
    void Sort(bool iAscending) {
        std::ranges::stable_sort(list, [iAscending](const TElement& a, const TElement& b) {
            return iAscending ? UtilsString::Less(a.Key(), b.Key()) : UtilsString::Less(b.Key(), a.Key());
        });
    }

    // Writes the count, then the records. An empty list writes nothing.
    void WriteToBinaryFile(RecordWriter& iWriter) const override {
        if (list.empty()) return;
        iWriter.Write(Count());
        for (const TElement& element : list) element.WriteToBinaryFile(iWriter);
    }
    void ReadFromBinaryFile(RecordReader& iReader) override {
        list.clear();
        if (iReader.Left() == 0) return;
        const auto count = iReader.Read<std::int32_t>();
        if (count < 0) throw FormatException("a list of " + std::to_string(count) + " records");
        for (std::int32_t i = 0; i < count; ++i) {
            TElement element;
            element.ReadFromBinaryFile(iReader);
            AddElement(std::move(element));
        }
    }

    std::vector<TElement> list;
};

}  // namespace rail
