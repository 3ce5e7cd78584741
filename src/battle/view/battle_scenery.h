#pragma once

#include "data/framework/product.h"
#include "records/background_base_ca.h"

namespace rail::battle {

// The scenery behind a battle as the simulation sees it. This class shows nothing; the real kinds derive from it.
class BattleScenery : public ProductOf<BackgroundBaseCA> {
public:
    virtual bool isLoaded() const { return true; }
    virtual void FrontFade(float /*endValue*/) {}  // 0 while units fight behind the foreground, else 1
    virtual void Pause() {}
    virtual void Play() {}
};

}  // namespace rail::battle
