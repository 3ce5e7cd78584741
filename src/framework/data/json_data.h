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

// What is special about a field, besides its name, place and type.
struct FieldMarks {
    std::shared_ptr<const GUIAttribute> editor = {};  // how the settings editor shows it
    Value cleared = {};                               // what clearing leaves, when it isn't the default
    bool isOwn = false;                               // stays when another record's values are taken over
    bool isLastInBinary = false;                      // the binary form has it behind the others
};

struct RecordRow {
    const Field* field;
    JsonData& (*asRecord)(void* place);  // null for fields that are no records
    FieldMarks marks;

    JsonData* FindRecord(const void* self) const;
};

// What files and editors know of a class of records, or of an asset with them; `DescribeRecord` fills it.
struct RecordRows {
    const Class* described = nullptr;
    std::vector<RecordRow> rows = {};  // in the order of the description
};

// A record that is kept in files. Its rows say all that is to know of its fields: its JSON and binary form,
// copying and clearing follow from them. The values that its class gives the fields are its defaults.
//
// A record that takes over changed values becomes dirty, unless they come from a file.
class JsonData {
public:
    virtual ~JsonData() = default;

    virtual const RecordRows& Rows() const = 0;
    std::string_view ClassName() const;
    virtual bool Valid() const { return true; }
    bool Dirty() const { return _isDirty; }
    void ResetDirty() { _isDirty = false; }

    virtual std::unique_ptr<JsonData> MakeNew() const = 0;  // of the same class, with its defaults
    virtual std::unique_ptr<JsonData> Clone() const = 0;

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

    virtual void WriteToBinaryFile(RecordWriter& iWriter) const;
    // Throws, with the name of the field, for data that ends too early or doesn't fit.
    virtual void ReadFromBinaryFile(RecordReader& iReader);

protected:
    JsonData() = default;
    JsonData(const JsonData&) = default;
    JsonData& operator=(const JsonData&) = default;

    void SetDirty(bool iImport) { _isDirty = _isDirty || !iImport; }
    void SetClearedValues();  // where they aren't the defaults, and in the records among the fields

private:
    bool _isDirty = false;
};

template <class T>
inline RecordRows recordRowsOf;

// What every record gets from its own class: `class Weather : public JsonDataOf<Weather>`.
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

// Whether all fields of two records of one class hold the same. Null and empty texts are the same.
bool IsSameData(const JsonData& a, const JsonData& b);

}  // namespace rail
