#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "base/registry/type.h"
#include "base/text/string.h"

namespace rail {

class Field;
class JsonData;
class RecordReader;
class RecordWriter;
struct GUIAttribute;

// A field's optional attributes.
struct FieldMarks {
    std::shared_ptr<const GUIAttribute> editor = {};  // how the settings editor shows it
    Value cleared = {};                               // the value after `Clear`, if not the default
    bool isOwn = false;                               // not overwritten by `ApplyData`
    bool isLastInBinary = false;                      // written after the others in the binary format
};

struct RecordRow {
    const Field* field;
    JsonData& (*asRecord)(void* place);  // null unless the field is a record
    FieldMarks marks;

    JsonData* FindRecord(const void* self) const;
};

// Serialization data for a record class, or an asset that contains records. Filled by `DescribeRecord`.
struct RecordRows {
    const Class* described = nullptr;
    std::vector<RecordRow> rows = {};  // in registration order
};

// A serializable record. Its JSON and binary formats, copying and clearing are all derived from its registered fields,
// and its member initializers are the defaults.
//
// Applying changed values marks it dirty, unless they come from a file.
class JsonData {
public:
    virtual ~JsonData() = default;

    virtual const RecordRows& Rows() const = 0;
    std::string_view ClassName() const;
    virtual bool Valid() const { return true; }
    bool Dirty() const { return _isDirty; }
    void ResetDirty() { _isDirty = false; }

    virtual std::unique_ptr<JsonData> MakeNew() const = 0;  // a default instance of the same class
    virtual std::unique_ptr<JsonData> Clone() const = 0;

    virtual void Init() {}
    void Reset() {
        Clear();
        Init();
    }
    virtual void Clear() = 0;
    // Copies the fields that differ and returns whether that made the record dirty. Ignores invalid records and those
    // of another class.
    virtual bool ApplyData(const JsonData& iData, bool iImport = false);

    String ToString() const;  // indented JSON; null if the record is invalid

    virtual void WriteToBinaryFile(RecordWriter& iWriter) const;
    // Throws, naming the field, for truncated or invalid data.
    virtual void ReadFromBinaryFile(RecordReader& iReader);

protected:
    JsonData() = default;
    JsonData(const JsonData&) = default;
    JsonData& operator=(const JsonData&) = default;

    void SetDirty(bool iImport) { _isDirty = _isDirty || !iImport; }
    void SetClearedValues();  // applies `FieldMarks::cleared`, also in nested records

private:
    bool _isDirty = false;
};

template <class T>
inline RecordRows recordRowsOf;

// The CRTP base of records: `class Weather : public JsonDataOf<Weather>`.
template <class T, class Base = JsonData>
class JsonDataOf : public Base {
public:
    const RecordRows& Rows() const override { return recordRowsOf<T>; }
    std::unique_ptr<JsonData> MakeNew() const override { return std::make_unique<T>(); }
    std::unique_ptr<JsonData> Clone() const override { return std::make_unique<T>(static_cast<const T&>(*this)); }
    void Clear() override {
        static_cast<T&>(*this) = T();
        this->SetClearedValues();
    }
};

// Compares two records of the same class field by field. A null string equals an empty one.
bool IsSameData(const JsonData& a, const JsonData& b);

}  // namespace rail
