/*
 * Hooks editor callbacks onto table columns, so that an edit or a button press in one cell fills
 * in others. Each factory first lets the base class register its columns, then looks them up by
 * name and attaches an action or a source of choices. The actions run later, on the XML element
 * that was edited: they read its children, follow ids into other factories or load a skeleton or
 * sprite, and write the results back as text. Nothing is cached between calls, so each callback
 * sees the row as it is at that moment.
 */
#include "battle/view/editor/edited_factories.h"

#include <optional>

#include "base/text/number_text.h"
#include "battle/flow/safe_math.h"
#include "battle/units/formula.h"
#include "core/bus/cbus.h"
#include "data/framework/find_record.h"
#include "engine/render/sprite.h"
#include "engine/skeleton/skeleton_data.h"
#include "records/unit_state_ca.h"
#include "records/unit_view_spine_ca.h"
#include "resources/loading/res_manager.h"

namespace rail::battle {

namespace {

// The columns of all kinds, those of list items included, that have this key or, as buttons do, this caption.
std::vector<ModPropertyVO*> ColumnsNamed(const FactoryBase& factory, std::string_view name) {
    // A name can match several columns, since different kinds may use the same key, and the
    // callers treat all matches alike. Buttons are compared by caption only, so a button whose key
    // equals the name is not found.
    std::vector<ModPropertyVO*> found;
    for (const String& kind : factory.ModNames()) {
        for (ModPropertyVO* column : factory.GetMod(kind)->propertyList) {
            const bool isButton = column->type == PropertyType::SysButton;
            if ((isButton ? column->des : column->name) == name) found.push_back(column);
        }
    }
    return found;
}

void OnEdit(const FactoryBase& factory, std::string_view name, const std::function<void(XmlElement)>& action) {
    for (ModPropertyVO* column : ColumnsNamed(factory, name)) column->SetOnEdit(action);
}

template <class T>
std::optional<T> NumberIn(XmlElement element, std::string_view key) {
    // A missing child and a text that is not a number both give nullopt, so callers need only one
    // check.
    const XmlElement child = element.Child(key);
    return child ? TryParse<T>(child.InnerText()) : std::nullopt;
}

XmlElement ChildOrNew(XmlElement element, std::string_view key) {
    const XmlElement child = element.Child(key);
    return child ? child : element.Append(key);
}

enum class Seconds : bool { Plain, SafeNumber };

// Editing either column rewrites the other.
void LinkTimeAndFrames(const FactoryBase& factory, const char* timeKey, const char* frameKey, Seconds form) {
    const bool isScaled = form == Seconds::SafeNumber;
    // The callback outlives this call, so it captures by value. The keys are captured as bare
    // pointers and must stay valid as long as the columns do, which string literals do.
    OnEdit(factory, timeKey, [=](XmlElement element) {
        const std::optional<double> time = NumberIn<double>(element, timeKey);
        if (!time) return;
        const float seconds = isScaled ? SafeMath::SafeNumberToFloat(*time) : static_cast<float>(*time);
        // Only the partner column is written. A time that lies between two frames therefore stays
        // as it was typed, while the frame column shows its converted value.
        ChildOrNew(element, frameKey).SetText(rail::ToText(Formula::TimeToFrame(seconds)));
    });
    OnEdit(factory, frameKey, [=](XmlElement element) {
        const std::optional<std::int32_t> frames = NumberIn<std::int32_t>(element, frameKey);
        if (!frames) return;
        const double seconds = Formula::FrameToTime(*frames);
        ChildOrNew(element, timeKey)
            .SetText(isScaled ? rail::ToText(SafeMath::DoubleToSafeNumber(seconds)) : rail::ToText(seconds));
    });
}

template <class Record>
const Record* RecordIn(XmlElement element, std::string_view key, std::string_view factory) {
    // Null stands for a missing or unreadable id as well as for a record that was not found, so
    // each caller has to check the result.
    const std::optional<std::int32_t> id = NumberIn<std::int32_t>(element, key);
    return id ? FindCA<Record>(*CBus::Instance().GetFactory(factory), *id) : nullptr;
}

const engine::SkeletonData* SkeletonAt(std::string_view path) {
    // An empty path is answered here and never reaches the resource manager.
    return path.empty() ? nullptr : CBus::Instance().Get<ResManager>().GetSkeletonData(path, {});
}

const engine::SkeletonData* SkeletonOfView(XmlElement row, std::string_view key) {
    const auto* view = RecordIn<UnitViewSpineCA>(row, key, "UnitViewFactory");
    return view == nullptr ? nullptr : SkeletonAt(view->resDir);
}

std::vector<String> AnimationNames(const engine::SkeletonData* skeleton) {
    std::vector<String> names;
    if (skeleton == nullptr) return names;
    for (const Shared<engine::SkeletonMotion>& motion : skeleton->motions) names.push_back(motion->name);
    return names;
}

}  // namespace

void OfferAnimations(const FactoryBase& factory, const ModPropertyVO::EnumOption& options, std::string_view key) {
    for (ModPropertyVO* column : ColumnsNamed(factory, key)) {
        // The same key may belong to a column of another type in some kind, and that column keeps
        // its settings.
        if (column->type == PropertyType::Enum) column->enumOption = options;
    }
}

std::vector<String> AnimationsOfView(XmlElement row, std::string_view key) {
    return AnimationNames(SkeletonOfView(row, key));
}

void UnitActionFactory::RegProperties() {
    // The base class goes first in each of these overrides, because the lookup by name sees only
    // columns that exist when it runs.
    FactoryBase::RegProperties();
    // This text is compared with the button's caption, so the two must stay identical or the
    // button does nothing.
    OnEdit(*this, "计算总时间", CountTotalFrame);
}

void UnitActionFactory::CountTotalFrame(XmlElement row) {
    std::int32_t frames = 0;
    // A state that is listed twice counts twice, and an id without a record adds nothing. States
    // of 10, 25 and 10 frames give 45.
    for (XmlElement item = row.Child("stateIdList").FirstChild(); item; item = item.Next()) {
        if (const auto* state = RecordIn<UnitStateCA>(item, "stateId", "UnitStateFactory")) frames += state->totalFrame;
    }
    ChildOrNew(row, "cdFrame").SetText(rail::ToText(frames));
}

void UnitStateFactory::RegProperties() {
    FactoryBase::RegProperties();
    OfferAnimations(*this, EnumCallBack);
    // The two pairs are independent of each other: a change of the total leaves the trigger time
    // alone.
    LinkTimeAndFrames(*this, "aniTime_SN", "totalFrame", Seconds::SafeNumber);
    LinkTimeAndFrames(*this, "triggerTime_SN", "triggerFrame", Seconds::SafeNumber);
    OnEdit(*this, "保存关键帧", ShowKeyFrame);
}

std::vector<String> UnitStateFactory::EnumCallBack(XmlElement row) { return AnimationsOfView(row, "viewId"); }

void UnitStateFactory::ShowKeyFrame(XmlElement row) {
    const engine::SkeletonData* skeleton = SkeletonOfView(row, "viewId");
    // The animation is looked up by the name that the row holds now, in the skeleton of the row's
    // view. If either is not found, the row stays unchanged.
    const engine::SkeletonMotion* motion = skeleton ? skeleton->FindMotion(row.Child("aniName").InnerText()) : nullptr;
    if (motion == nullptr) return;
    const auto scaled = [](float value) {
        // The cast cuts towards zero, so a product of 12.7 becomes 12 and one of -12.7 becomes
        // -12.
        return rail::ToText(static_cast<std::int64_t>(value * SafeMath::safeNumberTime));
    };
    for (const engine::BoneTimeline& timeline : motion->bones) {
        // Only the translation of the bone "zero" is exported; its other timelines and all other
        // bones are passed over.
        if (timeline.bone != "zero" || timeline.move != engine::BoneMove::Translate) continue;
        for (const engine::BoneTimeline::Key& key : timeline.keys) {
            // The list is created together with its first item, so an animation without such keys
            // leaves no empty list behind.
            XmlElement item = ChildOrNew(row, "keyFrameList").Append("_item");
            item.Append("keyFrame", rail::ToText(Formula::TimeToFrame(key.time)));
            item.Append("x_SN", scaled(key.value.x));
            item.Append("y_SN", scaled(key.value.y));
        }
    }
}

void ControllerFactory::RegProperties() {
    FactoryBase::RegProperties();
    LinkTimeAndFrames(*this, "activeTime", "activeFrame", Seconds::Plain);
}

void EffectFactory::RegProperties() {
    FactoryBase::RegProperties();
    // Each colour variant has its own column, and all of them choose from the same skeleton.
    for (const char* key :
         {"aniName", "redAniName", "yellowAniName", "blueAniName", "greenAniName", "purpleAniName", "orangeAniName"}) {
        OfferAnimations(*this, EnumCallBack, key);
    }
}

std::vector<String> EffectFactory::EnumCallBack(XmlElement row) { return BulletViewFactory::EnumCallBack(row); }

void BulletViewFactory::RegProperties() {
    FactoryBase::RegProperties();
    OfferAnimations(*this, EnumCallBack);
}

std::vector<String> BulletViewFactory::EnumCallBack(XmlElement row) {
    return AnimationNames(SkeletonAt(row.Child("resUrl").InnerText()));
}

void BattleTextFactory::RegProperties() {
    FactoryBase::RegProperties();
    OnEdit(*this, "resStr", [](XmlElement row) {
        const std::string path(row.Child("resStr").InnerText());
        if (path.empty()) return;
        // The sprite is loaded just to measure it. If that fails, the old width and height stay in
        // the row.
        const auto* sprite = CBus::Instance().Get<ResManager>().GetRes<engine::Sprite>(path, {});
        if (sprite == nullptr) return;
        ChildOrNew(row, "width").SetText(rail::ToText(static_cast<std::int32_t>(sprite->rect.width)));
        ChildOrNew(row, "height").SetText(rail::ToText(static_cast<std::int32_t>(sprite->rect.height)));
    });
}

}  // namespace rail::battle
