/*
 * Gathers what a record needs loaded before a battle. It walks the preload paths of the record's
 * class and its bases, reads the field that each path names from the object's memory, and passes
 * orders and resource names to the collector. A path can lead through a list into its items, so
 * the search recurses.
 */
#include "base/registry/class.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_order.h"
#include "data/framework/mod_vo.h"
#include "data/framework/record_list.h"
#include "resources/preload/preload_collector.h"

namespace rail {

namespace {

void AddNeeds(PreloadCollector& preload, const Object& holder, const Class& described, std::string_view path) {
    // For "a/b", `slash` is 1: "a" names the list here and "b" a field of its items. Without a
    // slash, find gives npos and substr keeps the whole path.
    const std::size_t slash = path.find('/');
    const Field& field = *described.FindField(path.substr(0, slash));
    const std::byte* place = reinterpret_cast<const std::byte*>(&holder) + field.offset;
    if (field.type == &typeOf<FactoryOrder>) {
        preload.AddId(*reinterpret_cast<const FactoryOrder*>(place));
    } else if (field.type == &typeOf<String>) {
        const auto& res = *reinterpret_cast<const String*>(place);
        if (!res.IsNullOrEmpty()) preload.AddPrewarm(res, ResType::Other);
    } else if (const Value list = field.Get(&holder);
               const auto* items = dynamic_cast<RecordArray*>(list.GetObject())) {
        const Class& itemClass = *items->ItemClass().slot->described;
        for (std::size_t i = 0; i < items->Count(); ++i) {
            AddNeeds(preload, *items->Item(i), itemClass, path.substr(slash + 1));
        }
    }
}

void AddNeeds(PreloadCollector& preload, const CABase& record, const RecordClass& described) {
    // Base classes keep their own preload lists, so these are followed first, with the base's
    // fields.
    if (described.base != nullptr) AddNeeds(preload, record, *described.base);
    for (const char* path : described.preloads) AddNeeds(preload, record, *described.slot->described, path);
}

}  // namespace

void CABase::GetBattleResPath(PreloadCollector& preload) {
    if (modVO != nullptr) AddNeeds(preload, *this, *modVO->caType);
}

}  // namespace rail
