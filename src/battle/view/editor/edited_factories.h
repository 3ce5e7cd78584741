#pragma once

// The factories whose columns have callbacks for table editors. The callbacks work on the XML element of a row or of
// a list's item, and do nothing when a child that they read is missing. No battle uses them.

#include <vector>

#include "data/files/xml.h"
#include "data/framework/factory_base.h"

namespace rail::battle {

// Lets `options` supply the choices of the enumeration columns named `key`.
void OfferAnimations(const FactoryBase& factory, const ModPropertyVO::EnumOption& options,
                     std::string_view key = "aniName");
// The animation names of the unit view whose id is in the row's child `key`; empty if it has no skeleton.
std::vector<String> AnimationsOfView(XmlElement row, std::string_view key);

class UnitActionFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static void CountTotalFrame(XmlElement row);  // writes the sum of its states' frames into "cdFrame"
};

// Keeps the columns in seconds equal to those in frames, and reads the skeleton of the state's view.
class UnitStateFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static std::vector<String> EnumCallBack(XmlElement row);  // the names of the view's animations
    static void ShowKeyFrame(XmlElement row);  // appends the moves of the animation's root bone to "keyFrameList"
};

// Keeps a skill's column in seconds equal to that in frames.
class ControllerFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;
};

class EffectFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static std::vector<String> EnumCallBack(XmlElement row);  // the names of the animations at "resUrl"
};

class BulletViewFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;

    static std::vector<String> EnumCallBack(XmlElement row);  // the names of the animations at "resUrl"
};

// Fills in a glyph's size when its picture is chosen.
class BattleTextFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    void RegProperties() override;
};

}  // namespace rail::battle
