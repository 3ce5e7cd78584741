/*
 * Keeps the mapping between factory names and id heads in both directions, filled from the record
 * tables at construction and extended later through Reg.
 */
#include "data/framework/factory_setting.h"

#include "base/error/exception.h"
#include "data/framework/record_rows.h"

namespace rail {

namespace {

constexpr std::int32_t highestHead = 9999;

}  // namespace

FactorySetting::FactorySetting() {
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const TableRows* table : description->tables) {
            if (table->idHead != 0) Reg(table->factory, table->idHead);
        }
    }
}

void FactorySetting::Reg(const String& name, std::int32_t head) {
    _name2ID.Set(name, head);
    _ID2Name.Set(head, name);
}

void FactorySetting::RegFactoryIdOutside(const String& name, std::int32_t head) {
    if (head >= 100 && head <= 999) Reg(name, head);
}

String FactorySetting::GetFactoryName(std::int32_t id) const {
    // The division drops the running number: 12300045 gives head 123. A head above 9999 throws,
    // while one in range that is merely unregistered gives a null name.
    const std::int32_t head = id / factoryItemMax;
    if (head > highestHead) throw MissingKeyException("no factory can own the id " + std::to_string(id));
    const String* name = _ID2Name.Find(head);
    return name == nullptr ? String() : *name;
}

std::int32_t FactorySetting::GetIdHead(std::string_view name) const {
    const std::int32_t* head = _name2ID.Find(name);
    return head == nullptr ? -1 : *head;
}

}  // namespace rail
