#pragma once

#include "script/bytes/byte_array.h"
#include "script/dynamic/flash_core.h"

namespace rail::as3r {

// Class lookup for scripts. All domains see the same classes.
class ApplicationDomain : public Object {
public:
    explicit ApplicationDomain(const Shared<ApplicationDomain>& = {}) {}

    const Class* getDefinition(const String& name) const { return FlashCore::getDefinitionByName(name); }  // or null
    bool hasDefinition(const String& name) const { return getDefinition(name) != nullptr; }
    Value getQualifiedDefinitionNames() const { return {}; }

    // Scripts may read these, but nothing sets them.
    static constexpr std::uint32_t MIN_DOMAIN_MEMORY_LENGTH = 0;
    Shared<ByteArray> domainMemory;
    Shared<ApplicationDomain> parentDomain;
};

}  // namespace rail::as3r
