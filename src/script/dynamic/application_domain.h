#pragma once

#include "script/bytes/byte_array.h"
#include "script/dynamic/flash_core.h"

namespace rail::as3r {

// Where scripts look classes up. All domains have the same ones.
class ApplicationDomain : public Object {
public:
    explicit ApplicationDomain(const Shared<ApplicationDomain>& = {}) {}

    const Class* getDefinition(const String& name) const { return FlashCore::getDefinitionByName(name); }  // or null
    bool hasDefinition(const String& name) const { return getDefinition(name) != nullptr; }
    Value getQualifiedDefinitionNames() const { return {}; }

    // Scripts may ask for these. Nothing sets them.
    static constexpr std::uint32_t MIN_DOMAIN_MEMORY_LENGTH = 0;
    Shared<ByteArray> domainMemory;
    Shared<ApplicationDomain> parentDomain;
};

}  // namespace rail::as3r
