#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "base/registry/type.h"
#include "base/text/string.h"

namespace rail {

class ByteReader;
class ByteWriter;
class Field;

// A record that is kept in files. Its fields are described once, in the class registry: what is stored there,
// in that order, makes its JSON and binary form and is what copies take over. The values that its class
// gives them are its defaults.
//
// A record that takes over changed values becomes dirty, unless they come from a file.
class JsonData {
public:
    virtual ~JsonData() = default;

    virtual const Class& GetClass() const = 0;
    std::string_view ClassName() const;
    virtual bool Valid() const { return true; }
    bool Dirty() const { return _isDirty; }
    void ResetDirty() { _isDirty = false; }

    virtual void Init() {}
    void Reset() {
        Clear();
        Init();
    }
    virtual void Clear() = 0;
    // Takes over what differs, and answers whether this made it dirty. Records that aren't valid or of another
    // class change nothing.
    virtual bool ApplyData(const JsonData& iData, bool iImport);

    String ToString() const;  // indented JSON, null when the record isn't valid

    virtual void WriteToBinaryFile(ByteWriter& iWriter) const;
    // Throws for data that ends too early or doesn't fit, with the name of the field.
    virtual void ReadFromBinaryFile(ByteReader& iReader);

    virtual std::unique_ptr<JsonData> MakeNew() const = 0;  // one of the same class, with its defaults

protected:
    JsonData() = default;
    JsonData(const JsonData&) = default;
    JsonData& operator=(const JsonData&) = default;

    // For binary forms that don't have the fields in the order of their description.
    virtual std::span<const std::string_view> BinaryOrder() const { return {}; }
    void SetDirty(bool iImport) { _isDirty = _isDirty || !iImport; }
    void ClearRecords();  // those among its fields

private:
    std::vector<const Field*> BinaryFields() const;
    JsonData* FindRecord(const Field& field) const;

    bool _isDirty = false;
};

// What every record gets from its own class: `class Weather : public JsonDataOf<Weather>`.
template <class T>
class JsonDataOf : public JsonData {
public:
    const Class& GetClass() const override { return ClassIn(slotOf<T>); }
    std::unique_ptr<JsonData> MakeNew() const override { return std::make_unique<T>(); }
    void Clear() override {
        static_cast<T&>(*this) = T();
        ClearRecords();
    }
};

// Whether all stored fields are the same. Null and empty texts are.
bool IsSameData(const JsonData& a, const JsonData& b);

}  // namespace rail
