#pragma once

// Stacking policies. Lasting buffs whose records name the same policy compete for one place in a container.

#include "data/framework/product.h"

namespace rail {
class BuffTypeBaseCA;
class BuffTypeCoexistCA;
class BuffTypeNeutralizeCA;
class BuffTypeOverlayCA;
}  // namespace rail

namespace rail::battle {

class BuffSustain;

class BuffTypeBase : public ProductOf<BuffTypeBaseCA> {
public:
    // Returns true when `newBuff`, which has not started, replaces `oldBuff`, and false when it is absorbed.
    virtual bool Overlay(BuffSustain& oldBuff, BuffSustain& newBuff);
    virtual bool IsExclusive() const { return true; }
};

// Buffs of one record add their levels; those of different records cancel each other's.
class BuffTypeNeutralize : public ProductOf<BuffTypeNeutralizeCA, BuffTypeBase> {
public:
    bool Overlay(BuffSustain& oldBuff, BuffSustain& newBuff) override;
};

// One of the two stays, and may take over the other's time and value.
class BuffTypeOverlay : public ProductOf<BuffTypeOverlayCA, BuffTypeBase> {
public:
    bool Overlay(BuffSustain& oldBuff, BuffSustain& newBuff) override;
};

// All stay, even those of one record, and none can be found by its type.
class BuffTypeCoexist : public ProductOf<BuffTypeCoexistCA, BuffTypeBase> {
public:
    bool IsExclusive() const override { return false; }
};

}  // namespace rail::battle
