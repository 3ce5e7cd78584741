#pragma once

#include <cstdint>

#include "data/framework/factory_base.h"

namespace rail::battle {

class LevelFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    // For the table editor: when a row's `maxScore` changes, its grade lines become the ranks' shares of that.
    static void CountPlayerRate(XmlElement row);
    static std::int32_t CountPlayerSecore(std::int32_t maxScore, std::size_t rankIndex);  // 0 past the last rank
};

// Forgets its records at each scene change, so that a changed table takes effect in the next battle.
class LevelRoleFactory : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void Clear() override;
    void LoadData() override;

private:
    bool _isStale = false;  // the data manager still holds the table as it was read before
};

}  // namespace rail::battle
