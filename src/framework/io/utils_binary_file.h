#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/registry/convert.h"
#include "base/text/string.h"
#include "framework/data/json_data.h"
#include "framework/io/record_stream.h"

namespace rail {

// The binary record format: values in sequence, without names or tags. Numbers are little-endian, a struct is its
// fields in order, and a colour is four floats. Lists and maps are prefixed with their size.
class UtilsBinaryFile {
public:
    static void PushValue(RecordWriter& iWriter, const Value& iValue, const Type& iType);
    static Value PopValue(RecordReader& iReader, const Type& iType);

    // Strings are prefixed with their byte length as a varint. Null and "" are written as a placeholder, which reads
    // back as null.
    static void PushText(RecordWriter& iWriter, std::string_view iValue);
    static String PopText(RecordReader& iReader);

    // Array slices without a length prefix, so the reader must know the length. An out-of-range write does nothing and
    // returns false; a read stops at the end of the data.
    static bool PushBytes(RecordWriter& iWriter, std::span<const std::byte> iArray, std::int64_t iIndex,
                          std::int64_t iLength);
    static std::span<const std::byte> PopBytes(RecordReader& iReader, std::size_t iLength);
    static bool PushChars(RecordWriter& iWriter, std::u16string_view iArray, std::int64_t iIndex, std::int64_t iLength);
    static std::u16string PopChars(RecordReader& iReader, std::size_t iLength);

    // Serialize a whole record. Reading throws for malformed data or trailing bytes.
    static String ToBytes(const JsonData& iData, const TextEncoding& iCode = {});
    static void FromBytes(std::string_view iBytes, JsonData& oData, const TextEncoding& iCode = {});

    // One record per file. Failures are logged and return false or nullopt; a missing file isn't logged.
    static bool WriteToFile(const JsonData& iData, const std::string& iFilePath, const TextEncoding& iCode);
    template <class T>
    static std::optional<T> ReadFromFile(const std::string& iFilePath, const TextEncoding& iCode) {
        T record;
        const auto read = [&](std::string_view bytes) { FromBytes(bytes, record, iCode); };
        return ReadFile(iFilePath, record.ClassName(), read) ? std::optional(std::move(record)) : std::nullopt;
    }
    // The same for any registered class, field by field.
    template <class T>
    static bool WriteToFile(const T& iData, const std::string& iFilePath) {
        return WriteFile(iFilePath, typeOf<T>.Name(), [&] { return ToBytes(Convert<T>::Box(iData), typeOf<T>); });
    }
    template <class T>
    static std::optional<T> ReadFromFile(const std::string& iFilePath) {
        std::optional<T> made;
        ReadFile(iFilePath, typeOf<T>.Name(),
                 [&](std::string_view bytes) { made = Convert<T>::Unbox(FromBytes(bytes, typeOf<T>)); });
        return made;
    }

private:
    static String ToBytes(const Value& value, const Type& type);
    static Value FromBytes(std::string_view bytes, const Type& type);
    static bool WriteFile(const std::string& path, std::string_view name, const std::function<String()>& makeBytes);
    static bool ReadFile(const std::string& path, std::string_view name,
                         const std::function<void(std::string_view)>& read);
};

}  // namespace rail
