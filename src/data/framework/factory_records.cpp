// Reading and caching records.

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/tree_node_base.h"
#include "data/framework/bin_record_reader.h"
#include "data/framework/dynamic_ca.h"
#include "data/framework/factory_base.h"
#include "data/framework/factory_language_pack.h"
#include "data/framework/property_map_reader.h"
#include "data/framework/xml_record_reader.h"
#include "data/manager/data_manager.h"
#include "engine/log/log.h"
#include "engine/time/main_queue.h"

namespace rail {

namespace {

std::unique_ptr<CABase> MakeRecord(const RecordClass& type) {
    return std::unique_ptr<CABase>(static_cast<CABase*>(type.make(nullptr, nullptr)));
}

// Scripts can register columns for which the record class has no field. Their values are kept by name.
OrderedMap<String, Value>& ValuesByName(CABase& record) {
    auto* dynamic = dynamic_cast<DynamicCA*>(&record);
    return dynamic != nullptr ? dynamic->data : record.extraXml;
}

// Copies column by column, through the field accessor where the class has a field and by name
// otherwise. `to` must be of the class that `from.modVO` names, because the accessors are applied
// to both.
void CopyColumns(const CABase& from, CABase& to, bool deepCopy) {
    for (const KindLayout::Column& column : from.modVO->Layout().Columns()) {
        const String& name = column.property->name;
        // Columns of list items aren't primary: they describe the items and are covered by the
        // list's own value. Nameless columns, such as the divider added by InitRegProperty, hold
        // no value.
        if (!column.property->isPrimary || name.IsNullOrEmpty()) continue;
        Value value = column.field != nullptr ? column.field->Get(&from) : from.GetValue(name);
        const auto* list = deepCopy ? dynamic_cast<const RecordArray*>(value.GetObject()) : nullptr;
        if (list != nullptr) value = MakeShared<RecordArray>(*list);
        if (column.field != nullptr) {
            column.field->Set(&to, value);
        } else {
            ValuesByName(to).Set(name, value);
        }
    }
}

// Afterwards `old` has the new values at its old address and `fresh` has the previous ones. Both
// must be of the same class, which Keep checks, because the same accessors are used on both.
void SwapColumns(CABase& fresh, CABase& old) {
    for (const KindLayout::Column& column : fresh.modVO->Layout().Columns()) {
        const String& name = column.property->name;
        if (!column.property->isPrimary || name.IsNullOrEmpty()) continue;
        if (column.field == nullptr) {
            std::swap(ValuesByName(old)[name], ValuesByName(fresh)[name]);
            continue;
        }
        const Value value = column.field->Get(&old);
        column.field->Set(&old, column.field->Get(&fresh));
        column.field->Set(&fresh, value);
    }
    // Two kinds may share a class, so the kind has to change along with the values.
    std::swap(fresh.modVO, old.modVO);
}

}  // namespace

// FactoryOrder is told to forget whenever a record object stops being the current one for its id:
// here, in ClearCADicCache, and in Keep when another object takes its place.
FactoryBase::~FactoryBase() { FactoryOrder::ForgetRecords(); }

void FactoryBase::LoadData() {
    HOT_PATCH(FactoryBase, LoadData);
    if (_factoryData != nullptr) return;
    auto& data = CBus::Instance().Get<DataManager>();
    data.Load({&alias, 1}, true);
    SetData(data.GetFactoryData(alias));
}

// Replaces rows, texts and format together under the lock. Records already in `_caDic` stay as
// they are until they are refreshed or the cache is cleared.
void FactoryBase::SetData(Shared<FactoryData> data) {
    HOT_PATCH(FactoryBase, SetData, data);
    auto* languages = CBus::HasInstance() ? CBus::Instance().Find<TableTranslator>() : nullptr;
    std::shared_ptr<const FactoryLanguagePack> pack =
        languages != nullptr ? languages->GetLanguagePack(alias, true) : std::make_shared<FactoryLanguagePack>(alias);
    const std::lock_guard guard(_recordLock);
    _languagePack = std::move(pack);
    _factoryData = std::move(data);
    _dataType = GameSetting::Instance().factoryDataType();
}

const Shared<FactoryData>& FactoryBase::GetFactoryData() {
    // The lock must be recursive: GetCA already holds it when CreateCA calls this, and SetData
    // takes it again below LoadData.
    const std::lock_guard guard(_recordLock);
    if (_factoryData == nullptr) LoadData();
    return _factoryData;
}

// A cached record is returned unless a refresh is asked for. If CreateCA gives null or throws
// during a refresh, the earlier record stays cached, and in the first case it is also the result.
CABase* FactoryBase::GetCA(std::int32_t id, bool isRefresh) {
    const std::lock_guard guard(_recordLock);
    const std::unique_ptr<CABase>* found = _caDic.Find(id);
    if (found != nullptr && !isRefresh) return found->get();
    CABase* made = CreateCA(id);
    return made != nullptr || found == nullptr ? made : _caDic.Get(id).get();
}

CABase* FactoryBase::GetCA(std::string_view idCN, bool isRefresh) {
    const std::int32_t* id = GetFactoryData()->idCN2IdDic().Find(idCN);
    return id == nullptr ? nullptr : GetCA(*id, isRefresh);
}

// Turns a null record into an exception. A patch can step in twice: if its "beforeGetCA" call
// returns true, the record left in SaveRt is used and GetCA isn't called, while "afterGetCA" gets
// the finished record and its result is ignored.
CABase& FactoryBase::GetTypedCA(std::int32_t id) {
    const bool isPatched = BDHUManager::HasBDID(alias);
    if (isPatched && BDHUManager::Instance()->BDBreak(alias, "beforeGetCA", this, id)) {
        auto* supplied = dynamic_cast<CABase*>(BDHUManager::SaveRt().GetObject());
        if (supplied == nullptr)
            throw InvalidCastException(Format("the patch of {0} gave no record for {1}", alias, id));
        return *supplied;
    }
    CABase* record = FactoryBase::GetCA(id);
    if (record == nullptr) throw MissingKeyException(Format("{0} knows no kind for the record {1}", alias, id));
    if (isPatched) BDHUManager::Instance()->BDBreak(alias, "afterGetCA", this, record);
    return *record;
}

CABase* FactoryBase::CreateCA(std::int32_t id) {
    // Has to come before the format check, since the first load is what sets `_dataType`. The copy
    // keeps the rows alive while `row` points into them.
    const Shared<FactoryData> data = GetFactoryData();
    if (_dataType != "xml" && _dataType != "bin") {
        throw NotSupportedException(
            Format("FactoryBase不支持的数据格式：{0}，请检查GameSetting.txt或联系程序员支持", _dataType));
    }
    const FactoryData::Row* row = data == nullptr ? nullptr : data->dataDic.Find(id);
    if (row == nullptr) throw MissingKeyException(Format("工厂{0}创建CA：{1}时在{2}找不到数据", alias, id, _dataType));
    String kind;
    std::unique_ptr<CABase> record;
    try {
        record = ReadRow(*row, kind);
    } catch (Exception& error) {
        const auto report = [file = alias.Str() + ".bin"] { HotfixSetting::ReplaceBroken(FileType::Binary, file); };
        if (data->binary) engine::MainQueue::Get().Post(report);
        error.AddPlace(Format("{0} row {1}", alias, id));
        throw;
    }
    if (record == nullptr) {
        const std::string fault = Format("{0} row {1}: there is no kind \"{2}\"", alias, id, kind);
        // An unknown kind costs an XML table just this record, which becomes null, but is an error
        // in a binary one.
        if (_dataType != "xml") throw MissingKeyException(fault);
        engine::Log::Error(fault);
        return nullptr;
    }
    if (GameSetting::Instance().buildMode() == BuildMode::Debug) {
        // Comes before Init, so that only the record that is kept gets initialized.
        if (std::unique_ptr<CABase> substitute = ReadDebugSubstitute(*record)) record = std::move(substitute);
    }
    record->Init();
    return Keep(id, std::move(record));
}

// GetCA and ReplaceCA hold the lock around this. A first record just moves into its empty slot. If
// the class is the same, the old object stays and the new one, now with the old values, is set
// aside. If it differs, the new object takes the slot and the old one is set aside, so earlier
// pointers to it remain valid.
CABase* FactoryBase::Keep(std::int32_t id, std::unique_ptr<CABase> record) {
    std::unique_ptr<CABase>& cached = _caDic[id];
    // Update in place, so holders of the record see the new values. The old values stay alive for anyone holding a part
    // of them.
    const bool isOfSameClass = cached != nullptr && cached->modVO->caType == record->modVO->caType;
    if (isOfSameClass) {
        SwapColumns(*record, *cached);
    } else {
        std::swap(cached, record);
        if (record != nullptr) FactoryOrder::ForgetRecords();
    }
    if (record != nullptr) _droppedRecords.push_back(std::move(record));
    return cached.get();
}

std::unique_ptr<CABase> FactoryBase::ReadRow(const FactoryData::Row& row, String& kind) {
    if (row.element) {
        kind = row.element.Child("mod").InnerText();
        const ModVO* mod = GetMod(kind.View());
        return mod == nullptr ? nullptr : Deserialize(row.element, *mod);
    }
    // The first three properties are at fixed offsets, each after its size, key and type.
    constexpr std::size_t beforeValue = 9;
    const BinarySectionContext& file = *_factoryData->binary;
    ByteReader reader = file.ReaderAt(row.start).TakePart(row.size);
    const auto count = reader.Read<std::int32_t>();
    // With 4 bytes for the count, the values are at offsets 13, 26 and 39 and the remaining
    // properties start at 43. In order they are the id, the `idCN` and the kind, the last two as
    // references into the string pool.
    std::int32_t first[3];
    for (std::int32_t& value : first) {
        reader.Skip(beforeValue);
        value = reader.Read<std::int32_t>();
    }
    kind = file.GetStringFromPool(first[2]);
    const ModVO* mod = GetMod(kind.View());
    if (mod == nullptr) return nullptr;

    std::unique_ptr<CABase> record = MakeRecord(*mod->caType);
    // `count` includes the three properties read above, so a row of 10 leaves 7 for the reader.
    BinRecordReader(*mod, _languagePack.get(), file).Read(reader, count - 3, *record);
    record->id = first[0];
    record->idCN = file.GetStringFromPool(first[1]);
    record->mod = kind;
    record->modVO = mod;
    record->factory = this;
    return record;
}

// Tables may contain record variants that only debug builds use.
std::unique_ptr<CABase> FactoryBase::ReadDebugSubstitute(const CABase& record) {
    const std::int32_t* id = _factoryData->idCN2IdDic().Find("~debug/" + record.idCN.Str());
    String kind;
    std::unique_ptr<CABase> substitute = id == nullptr ? nullptr : ReadRow(_factoryData->dataDic.Get(*id), kind);
    if (substitute != nullptr) {
        // The variant takes over the identity of the regular record, so it answers to the id that
        // was asked for.
        substitute->id = record.id;
        substitute->idCN = record.idCN;
    }
    return substitute;
}

std::unique_ptr<CABase> FactoryBase::Deserialize(XmlElement item, const ModVO& mod) {
    std::unique_ptr<CABase> record = MakeRecord(*mod.caType);
    XmlRecordReader(mod, _languagePack.get()).Read(item, *record);

    std::string id(item.Attribute("id"));
    std::string idCN(item.Attribute("idCN"));
    // The id and `idCN` are either attributes or child elements. An empty id attribute means that
    // both are taken from the children.
    if (id.empty()) {
        id = item.Child("id").InnerText();
        idCN = item.Child("idCN").InnerText();
    }
    record->id = Parse<std::int32_t>(id);
    record->idCN = idCN;
    record->modVO = &mod;
    record->factory = this;
    return record;
}

std::unique_ptr<CABase> FactoryBase::Deserialize(const Collection& dataDic, const ModVO& mod) {
    std::unique_ptr<CABase> record = MakeRecord(*mod.caType);
    PropertyMapReader(mod, _languagePack.get()).Read(dataDic, *record);
    record->modVO = &mod;
    record->factory = this;
    return record;
}

void FactoryBase::PrepareAllCA() {
    HOT_PATCH(FactoryBase, PrepareAllCA);
    for (const auto& [id, row] : GetFactoryData()->dataDic) GetCA(id);
}

// Lists only what has been read so far, so call PrepareAllCA first to get the whole table.
std::vector<CABase*> FactoryBase::GetAllCA() const {
    const std::lock_guard guard(_recordLock);
    std::vector<CABase*> records;
    for (const auto& [id, record] : _caDic) records.push_back(record.get());
    return records;
}

void FactoryBase::ClearCADicCache() {
    HOT_PATCH(FactoryBase, ClearCADicCache);
    const std::lock_guard guard(_recordLock);
    // Moved out before Clear, which would destroy them, because callers may still hold pointers to
    // them.
    for (auto& [id, record] : _caDic) _droppedRecords.push_back(std::move(record));
    _caDic.Clear();
    FactoryOrder::ForgetRecords();
}

std::unique_ptr<CABase> FactoryBase::CloneCA(const CABase& from, bool deepCopy) {
    HOT_PATCH(FactoryBase, CloneCA, from, deepCopy);
    std::unique_ptr<CABase> clone = MakeRecord(*from.modVO->caType);
    CopyColumns(from, *clone, deepCopy);
    clone->mod = from.mod;
    clone->modVO = from.modVO;
    clone->id = from.id;
    // `idCN` is itself a column, so the suffix has to be added after CopyColumns or it would be
    // overwritten.
    clone->idCN = from.idCN.Str() + "_拷贝";
    clone->factory = from.factory;
    return clone;
}

// Puts a record read from `item` in the cache without touching the rows, so a later refresh reads
// the table's values again. It is stored under `id`, even if the element has another one.
CABase* FactoryBase::ReplaceCA(std::int32_t id, XmlElement item) {
    HOT_PATCH(FactoryBase, ReplaceCA, id, item);
    const std::lock_guard guard(_recordLock);
    if (!GetFactoryData()->dataDic.Contains(id)) {
        engine::Log::Error(Format("工厂{0}创建CA：{1}时在xml找不到数据", alias, id));
        return nullptr;
    }
    const ModVO* mod = GetMod(item.Child("mod").InnerText());
    if (mod == nullptr) return nullptr;
    std::unique_ptr<CABase> record = Deserialize(item, *mod);
    record->Init();
    return Keep(id, std::move(record));
}

}  // namespace rail
