/*
 * Changes what skeleton figures wear by editing their skins and the attachments shown in their
 * slots. The clothes come from other skeleton resources, named by JSON or by ready-made infos and
 * loaded through GetSkeletonData and GetTargetSkin, which log whatever they cannot find.
 * ChangeSpineSkin and ChangeSpineAttachment edit a skin private to the figure and find slots by
 * name. Both ChangeSkin overloads build a new skin through ChangeSkinTo and use slot indexes
 * directly. JSON is read completely before the figure is touched, so malformed text throws and
 * leaves the figure as it was.
 */
#include "resources/effects/character_util.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/number_text.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "engine/assets/object_reader.h"
#include "engine/log/log.h"
#include "resources/loading/res_manager.h"

namespace rail {

using namespace engine;

namespace {

using Visit = std::function<void(const Value& item)>;

// Visits the members of a JSON object whose names must be integers. The numbers themselves are not
// passed on. A name such as "hat" throws, though members before it have been visited by then;
// empty text visits nothing.
void EachNumbered(std::string_view json, const Visit& visit) {
    if (json.empty()) return;
    const Value tree = ReadJson(json);
    MembersOf(tree).Each([&](const Value& key, const Value& item) {
        if (!TryParse<std::int32_t>(key.TextView())) {
            throw FormatException("expected a number as name, got " + Describe(key));
        }
        visit(item);
    });
}

template <class Info>
Info ReadInfo(const Value& tree) {
    MembersOf(tree);  // throws unless it is an object
    return Convert<Info>::Unbox(tree);
}

// Expects a list under each number and keeps only its first item: {"1": [a, b], "2": []} yields
// just a.
std::vector<CharacterUtil::CharacterSkinInfo> ReadFirstOfEach(std::string_view json) {
    std::vector<CharacterUtil::CharacterSkinInfo> infos;
    EachNumbered(json, [&](const Value& list) {
        const Collection& items = convert::ListOf(list);
        if (items.Count() > 0) infos.push_back(ReadInfo<CharacterUtil::CharacterSkinInfo>(items.At(0)));
    });
    return infos;
}

// Returns a skin private to this skeleton. Modifying a shared one would affect every skeleton that uses it.
Skin& OwnSkinOf(Skeleton& skeleton) {
    const Skin* worn = skeleton.GetSkin();
    // Compares pointers, not contents. A skin made by an earlier call is not in the data's list,
    // so it is reused and changes add up across calls.
    const bool isShared = std::ranges::any_of(skeleton.Data().skins, [&](const auto& skin) { return skin == worn; });
    if (worn == nullptr || isShared) {
        const auto own = MakeShared<Skin>(worn == nullptr ? "customSkin" : worn->name.View());
        if (worn != nullptr) own->CopyAll(*worn);
        skeleton.SetSkin(own);
    }
    return *skeleton.GetSkin();
}

// Sets the attachment in the skin, and on the slot if that is its setup attachment. Null removes it.
void ApplyAttachment(Skeleton& skeleton, Skin& skin, int slot, std::string_view name,
                     const Shared<Attachment>& attachment) {
    if (attachment) {
        skin.Set(slot, name, attachment);
    } else {
        skin.Remove(slot, name);
    }
    // Attachments under other names only go into the skin, so they do not replace what the slot
    // shows now.
    if (skeleton.Data().slots[static_cast<std::size_t>(slot)].attachment == name) {
        skeleton.SetAttachment(slot, attachment);
    }
}

// The index may come from a skin of another skeleton, so it is checked against this skeleton's
// slots first.
bool Shows(const Skeleton& skeleton, int slot, std::string_view name) {
    if (slot < 0 || static_cast<std::size_t>(slot) >= skeleton.Data().slots.size()) return false;
    const Attachment* shown = skeleton.GetAttachment(slot);
    return shown != nullptr && shown->name == name;
}

// Such as a bare head, whose hat was taken off.
bool IsEmptied(const Skeleton& skeleton, int slot, std::string_view name) {
    if (slot < 0 || static_cast<std::size_t>(slot) >= skeleton.Data().slots.size()) return false;
    // Requiring the setup attachment's name keeps slots that are empty by design from being
    // filled.
    return skeleton.GetAttachment(slot) == nullptr &&
           skeleton.Data().slots[static_cast<std::size_t>(slot)].attachment == name;
}

// Decides whether a default attachment that reappears after taking something off is only shown in
// its slot or also recorded in the new skin.
enum class DefaultsTarget : bool { ToSlot, ToSkinToo };

// Takes things off before putting others on, so an entry named in both lists ends up worn. All
// skin edits go to a copy of the current skin, or to an empty one if there is none, and the figure
// receives it once it is complete.
void ChangeSkinTo(SkeletonPlayer& figure, const ResKey& gcKey, CharacterUtil::SkinInfos takeOn,
                  CharacterUtil::SkinInfos takeOff, DefaultsTarget defaultsTarget) {
    Skeleton& skeleton = figure.GetSkeleton();
    const auto changed = MakeShared<Skin>("custom");
    if (skeleton.GetSkin() != nullptr) changed->CopyAll(*skeleton.GetSkin());

    const Skin* common = skeleton.Data().DefaultSkin();
    const auto eachEntry = [&](CharacterUtil::SkinInfos infos, const auto& act) {
        for (const auto& info : infos) {
            const Skin* source = CharacterUtil::GetTargetSkin(gcKey, info.resPath, info.skinPath);
            // GetTargetSkin has already logged the failure, so one missing resource is skipped and
            // the others still apply.
            if (source == nullptr) continue;
            for (const Skin::Entry& entry : source->entries) {
                // The slot index belongs to the source skeleton but is used on the figure
                // unchanged, so both must number their slots alike.
                if (entry.attachment) act(entry.slot, entry.attachment->name, entry.attachment);
            }
        }
    };
    eachEntry(takeOff, [&](int slot, const String& name, const Shared<Attachment>&) {
        changed->Remove(slot, name);
        // The entry always leaves the skin, but the slot changes only if it shows that attachment
        // now.
        if (!Shows(skeleton, slot, name)) return;
        const Shared<Attachment> original(common == nullptr ? nullptr : common->Find(slot, name));
        // With no default under this name the slot becomes empty. IsEmptied recognizes that state
        // below, so a replacement of the same name can still appear: taking off one "hat" and
        // putting on another refills the slot if "hat" is its setup attachment.
        skeleton.SetAttachment(slot, original);
        if (original && defaultsTarget == DefaultsTarget::ToSkinToo) changed->Set(slot, name, original);
    });
    eachEntry(takeOn, [&](int slot, const String& name, const Shared<Attachment>& attachment) {
        changed->Set(slot, name, attachment);
        if (Shows(skeleton, slot, name) || IsEmptied(skeleton, slot, name)) skeleton.SetAttachment(slot, attachment);
    });
    skeleton.SetSkin(changed);
}

}  // namespace

// Returns null after logging, so callers have to check the result but need not report it again.
SkeletonData* CharacterUtil::GetSkeletonData(std::string_view targetSpineUrl, const ResKey& gcKey) {
    auto& resources = CBus::Instance().Get<ResManager>();
    SkeletonData* data = resources.GetSkeletonData(targetSpineUrl, gcKey, true);
    if (data == nullptr) Log::Error(Format("找不到路径为{0}的SpineData", targetSpineUrl));
    return data;
}

Skin* CharacterUtil::GetTargetSkin(const ResKey& gcKey, std::string_view resUrl, std::string_view skinName) {
    const SkeletonData* data = GetSkeletonData(resUrl, gcKey);
    if (data == nullptr) return nullptr;
    // Data without bones is treated as a failed load, even though the resource was found.
    if (data->bones.empty()) {
        Log::Error(Format("检查{0}的SpineData", resUrl));
        return nullptr;
    }
    Skin* skin = data->FindSkin(skinName);
    if (skin == nullptr) Log::Error(Format("{0}找不到名称为{1}皮肤", resUrl, skinName));
    return skin;
}

// Puts on or takes off whole skins listed in JSON under numbered names. Taking off uses the source
// skin only to learn which slots and attachment names to remove.
void CharacterUtil::ChangeSpineSkin(SkeletonPlayer& figure, const ResKey& gcKey, std::string_view skinJson,
                                    bool takeOn) {
    if (skinJson.empty()) return;
    std::vector<CharacterSkinInfo> infos;
    EachNumbered(skinJson, [&](const Value& item) { infos.push_back(ReadInfo<CharacterSkinInfo>(item)); });

    Skeleton& skeleton = figure.GetSkeleton();
    Skin& skin = OwnSkinOf(skeleton);
    for (const CharacterSkinInfo& info : infos) {
        const Skin* source = GetTargetSkin(gcKey, info.resPath, info.skinPath);
        // The skin alone has only slot indexes; the data it belongs to is needed to turn them into
        // names.
        const SkeletonData* data = source == nullptr ? nullptr : GetSkeletonData(info.resPath, gcKey);
        if (data == nullptr) continue;
        for (const Skin::Entry& entry : source->entries) {
            const auto index = static_cast<std::size_t>(entry.slot);
            if (!entry.attachment || index >= data->slots.size()) continue;
            // Translates the slot by name, as the two skeletons may order theirs differently:
            // index 3 named "hat" in the source may be index 7 in the figure. A slot the figure
            // lacks is skipped.
            const int slot = skeleton.Data().FindSlot(data->slots[index].name);
            if (slot >= 0)
                ApplyAttachment(skeleton, skin, slot, entry.attachment->name, takeOn ? entry.attachment : nullptr);
        }
    }
    figure.Update(0);
}

// Swaps single attachments. The JSON holds groups of items, two levels deep, and unlike the skin
// lists its names may be anything, as they are ignored.
void CharacterUtil::ChangeSpineAttachment(SkeletonPlayer& figure, const ResKey& gcKey, std::string_view attachmentsJson,
                                          bool takeOn) {
    if (attachmentsJson.empty()) return;
    std::vector<AttachmentInfo> infos;
    const Value groups = ReadJson(attachmentsJson);
    MembersOf(groups).Each([&](const Value&, const Value& group) {
        MembersOf(group).Each(
            [&](const Value&, const Value& item) { infos.push_back(ReadInfo<AttachmentInfo>(item)); });
    });

    Skeleton& skeleton = figure.GetSkeleton();
    Skin& skin = OwnSkinOf(skeleton);
    for (const AttachmentInfo& info : infos) {
        const SkeletonData* data = GetSkeletonData(info.resPath, gcKey);
        const int slot = skeleton.Data().FindSlot(info.replaceSlotName);
        if (slot < 0) {
            Log::Error(Format("主骨骼没有找到插槽{0}", info.replaceSlotName));
            continue;
        }
        Shared<Attachment> attachment;
        if (takeOn) {
            // Missing source data matters only when putting something on. Taking off needs just
            // the figure's own slot and the attachment name.
            if (data == nullptr) continue;
            const Skin* common = data->DefaultSkin();
            const int source = data->FindSlot(info.targetSlotName);
            // Only the source's default skin is searched, so an attachment that exists in a named
            // skin alone counts as not found.
            attachment = Shared<Attachment>(common == nullptr ? nullptr : common->Find(source, info.targetAttachName));
            if (!attachment) {
                Log::Error(Format("在{0}的{1}插槽下没有找到附件{2}", info.resPath, info.targetSlotName,
                                  info.targetAttachName));
                continue;
            }
        }
        // Stores the attachment under the name it replaces, not its own. ApplyAttachment compares
        // that name with the slot's setup attachment to decide whether to show it at once.
        ApplyAttachment(skeleton, skin, slot, info.replaceAttachName, attachment);
    }
    figure.Update(0);
}

void CharacterUtil::ChangeSkin(SkeletonPlayer& figure, const ResKey& gcKey, std::string_view takeOnSkinJson,
                               std::string_view takeOffSkinJson) {
    const auto takeOn = ReadFirstOfEach(takeOnSkinJson), takeOff = ReadFirstOfEach(takeOffSkinJson);
    // Defaults uncovered by taking something off are shown in their slots but not written to the
    // new skin.
    ChangeSkinTo(figure, gcKey, takeOn, takeOff, DefaultsTarget::ToSlot);
}

void CharacterUtil::ChangeSkin(SkeletonPlayer& figure, const ResKey& gcKey, SkinInfos takeOnSkinInfos,
                               SkinInfos takeOffSkinInfos) {
    // Unlike the JSON overload, this uses every info given and also records the uncovered defaults
    // in the new skin.
    ChangeSkinTo(figure, gcKey, takeOnSkinInfos, takeOffSkinInfos, DefaultsTarget::ToSkinToo);
}

}  // namespace rail
