#include "framework/data/json_data.h"

#include <algorithm>
#include <vector>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/value/collection.h"
#include "framework/io/utils_binary_file.h"
#include "framework/io/utils_json.h"

namespace rail {

namespace {

bool IsSame(const Value& a, const Value& b);

bool IsSameContent(const Class& type, const void* a, const void* b) {
    return std::ranges::all_of(type.Fields(), [&](const Field* field) {
        return !field->isStored || IsSame(field->Get(a), field->Get(b));
    });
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
    if (a.GetCollection() != nullptr && b.GetCollection() != nullptr) return IsSameList(*a.GetCollection(), *b.GetCollection());
    return a == b;
}

// Where the whole record begins.
const void* SelfOf(const JsonData& record) { return dynamic_cast<const void*>(&record); }
void* SelfOf(JsonData& record) { return dynamic_cast<void*>(&record); }

// "UpdateTime", as messages name the field "updateTime".
std::string TitleOf(const Field& field) {
    std::string title = field.name;
    if (title[0] >= 'a' && title[0] <= 'z') title[0] += 'A' - 'a';
    return title;
}

}  // namespace

std::string_view JsonData::ClassName() const { return GetClass().ShortName(); }

bool JsonData::ApplyData(const JsonData& iData, bool iImport) {
    if (!iData.Valid()) return false;
    ResetDirty();
    if (&iData.GetClass() != &GetClass()) return false;
    for (const Field* field : GetClass().Fields()) {
        if (!field->isStored) continue;
        if (JsonData* record = FindRecord(*field)) {
            if (record->ApplyData(*iData.FindRecord(*field), false)) SetDirty(iImport);
            continue;
        }
        const Value given = field->Get(SelfOf(iData));
        if (IsSame(field->Get(SelfOf(*this)), given)) continue;
        field->Set(SelfOf(*this), given);
        SetDirty(iImport);
    }
    return Dirty();
}

String JsonData::ToString() const { return UtilsJson::ConvertToJsonString(*this, true); }

void JsonData::WriteToBinaryFile(ByteWriter& iWriter) const {
    for (const Field* field : BinaryFields()) {
        if (const JsonData* record = FindRecord(*field)) {
            record->WriteToBinaryFile(iWriter);
        } else {
            UtilsBinaryFile::PushValue(iWriter, field->Get(SelfOf(*this)), *field->type);
        }
    }
}

void JsonData::ReadFromBinaryFile(ByteReader& iReader) {
    for (const Field* field : BinaryFields()) {
        if (JsonData* record = FindRecord(*field)) {
            record->ReadFromBinaryFile(iReader);
            continue;
        }
        try {
            field->Set(SelfOf(*this), UtilsBinaryFile::PopValue(iReader, *field->type));
        } catch (const Exception& error) {
            throw FormatException("ReadFromBinaryFile():UtilsBinaryFile.PopValue() Failed!(" + TitleOf(*field) + ") " +
                                  error.Message());
        }
    }
}

void JsonData::ClearRecords() {
    for (const Field* field : GetClass().Fields()) {
        if (JsonData* record = FindRecord(*field)) record->Clear();
    }
}

std::vector<const Field*> JsonData::BinaryFields() const {
    std::vector<const Field*> fields;
    for (const std::string_view name : BinaryOrder()) fields.push_back(GetClass().FindField(name));
    if (fields.empty()) std::ranges::copy_if(GetClass().Fields(), std::back_inserter(fields), &Field::isStored);
    return fields;
}

JsonData* JsonData::FindRecord(const Field& field) const {
    const Type& type = *field.type;
    if (!field.isStored || type.kind != ValueKind::Struct || !ClassIn(*type.slot).IsA(ClassIn(slotOf<JsonData>))) return nullptr;
    // Every record has this class as its first base, so it begins where the field does.
    const auto* place = static_cast<const std::byte*>(SelfOf(*this)) + field.offset;
    return const_cast<JsonData*>(reinterpret_cast<const JsonData*>(place));
}

bool IsSameData(const JsonData& a, const JsonData& b) {
    return &a.GetClass() == &b.GetClass() && IsSameContent(a.GetClass(), SelfOf(a), SelfOf(b));
}

}  // namespace rail
