#pragma once

#include "data/framework/factory_base.h"
#include "records/sound_ca.h"

namespace rail::ui {

// The sound table, plus one built-in record that plays any address. That record works before the tables are downloaded.
class SoundFactory final : public FactoryBase {
public:
    static constexpr std::int32_t originPackSoundId = 1;

    using FactoryBase::FactoryBase;
    using FactoryBase::GetCA;
    void RegMods() override;
    CABase* GetCA(std::int32_t id, bool isRefresh = false) override;

private:
    SoundCA _originPackSound;
};

}  // namespace rail::ui
