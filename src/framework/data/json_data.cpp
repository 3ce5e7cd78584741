#include "framework/data/json_data.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/value/collection.h"
#include "framework/io/utils_binary_file.h"
#include "framework/io/utils_json.h"

namespace rail {

namespace {

bool IsSame(const Value& a, const Value& b);

bool IsSameContent(const Class& type, const void* a, const void* b) {
    return std::ranges::all_of(
        type.Fields(), [&](const Field* field) { return !field->isStored || IsSame(field->Get(a), field->Get(b)); });
}

bool IsSameList(const Collection& a, const Collection& b) {
    if (a.Count() != b.Count()) return false;
    for (std::size_t i = 0; i < a.Count(); ++i) {
        if (!IsSame(a.At(i), b.At(i))) return false;
    }
    return true;
}

bool IsSame(const Value& a, const Value& b) {
    const auto isText = [](const Value& value) { return value.IsNull() || value.Kind() == ValueKind::Text; };
    if (isText(a) && isText(b)) return a.TextView() == b.TextView();
    if (a.Kind() == ValueKind::Struct && b.Kind() == ValueKind::Struct) {
        return IsSameContent(a.GetObject()->GetClass(), SelfOf(a), SelfOf(b));
    }
    if (a.GetCollection() != nullptr && b.GetCollection() != nullptr)
        return IsSameList(*a.GetCollection(), *b.GetCollection());
    return a == b;
}

// Returns a pointer to the most derived object.
void* SelfOf(const JsonData& record) { return const_cast<void*>(dynamic_cast<const void*>(&record)); }

// Capitalizes a field name for messages: "updateTime" gives "UpdateTime".
std::string TitleOf(const Field& field) {
    std::string title = field.name;
    if (title[0] >= 'a' && title[0] <= 'z') title[0] += 'A' - 'a';
    return title;
}

// Calls `visit` for each field in binary order.
template <class Visit>
void EachInBinary(const RecordRows& record, const Visit& visit) {
    for (const bool isLast : {false, true}) {
        for (const RecordRow& row : record.rows) {
            if (row.marks.isLastInBinary == isLast) visit(row);
        }
    }
}

}  // namespace

JsonData* RecordRow::FindRecord(const void* self) const {
    return asRecord == nullptr ? nullptr : &asRecord(static_cast<std::byte*>(const_cast<void*>(self)) + field->offset);
}

std::string_view JsonData::ClassName() const { return Rows().described->ShortName(); }

bool JsonData::ApplyData(const JsonData& iData, bool iImport) {
    if (!iData.Valid()) return false;
    ResetDirty();
    if (&iData.Rows() != &Rows()) return false;
    void* self = SelfOf(*this);
    const void* source = SelfOf(iData);
    for (const RecordRow& row : Rows().rows) {
        if (row.marks.isOwn) continue;
        if (JsonData* record = row.FindRecord(self)) {
            if (record->ApplyData(*row.FindRecord(source))) SetDirty(iImport);
            continue;
        }
        const Value given = row.field->Get(source);
        if (IsSame(row.field->Get(self), given)) continue;
        row.field->Set(self, given);
        SetDirty(iImport);
    }
    return Dirty();
}

String JsonData::ToString() const { return UtilsJson::ConvertToJsonString(*this, true); }

void JsonData::WriteToBinaryFile(RecordWriter& iWriter) const {
    const void* self = SelfOf(*this);
    EachInBinary(Rows(), [&](const RecordRow& row) {
        if (const JsonData* record = row.FindRecord(self)) {
            record->WriteToBinaryFile(iWriter);
        } else {
            UtilsBinaryFile::PushValue(iWriter, row.field->Get(self), *row.field->type);
        }
    });
}

void JsonData::ReadFromBinaryFile(RecordReader& iReader) {
    void* self = SelfOf(*this);
    EachInBinary(Rows(), [&](const RecordRow& row) {
        if (JsonData* record = row.FindRecord(self)) {
            record->ReadFromBinaryFile(iReader);
            return;
        }
        try {
            row.field->Set(self, UtilsBinaryFile::PopValue(iReader, *row.field->type));
        } catch (const Exception& error) {
            throw FormatException("ReadFromBinaryFile():UtilsBinaryFile.PopValue() Failed!(" + TitleOf(*row.field) +
                                  ") " + error.Message());
        }
    });
}

void JsonData::SetClearedValues() {
    void* self = SelfOf(*this);
    for (const RecordRow& row : Rows().rows) {
        if (JsonData* record = row.FindRecord(self)) record->Clear();
        if (!row.marks.cleared.IsNull()) row.field->Set(self, row.marks.cleared);
    }
}

bool IsSameData(const JsonData& a, const JsonData& b) {
    return &a.Rows() == &b.Rows() && IsSameContent(*a.Rows().described, SelfOf(a), SelfOf(b));
}

}  // namespace rail
