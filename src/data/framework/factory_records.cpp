#include "base/error/exception.h"
#include "base/text/number_text.h"
#include "data/framework/factory_base.h"
#include "data/framework/factory_language_pack.h"
#include "data/framework/xml_record_reader.h"

namespace rail {

std::unique_ptr<CABase> FactoryBase::Deserialize(XmlElement item, const ModVO& mod) {
    std::unique_ptr<CABase> record(static_cast<CABase*>(mod.caType->make(nullptr, nullptr)));
    XmlRecordReader(mod, _languagPack.get()).Read(item, *record);

    std::string id(item.Attribute("id"));
    std::string idCN(item.Attribute("idCN"));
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

}  // namespace rail
