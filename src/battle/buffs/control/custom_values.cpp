// The kinds that compute or draw a value for the later nodes of a tree, or change the snapshot that those share.

#include <algorithm>
#include <string>
#include <vector>

#include "base/text/number_text.h"
#include "battle/actions/action_data.h"
#include "battle/buffs/control/value_records.h"
#include "battle/flow/safe_math.h"
#include "battle/skills/compute_expression.h"
#include "battle/units/formula.h"
#include "battle/units/property.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_calculate_custorm_value_ca.h"
#include "records/buff_calculate_custorm_value_fvo.h"
#include "records/buff_change_snapshot_ca.h"
#include "records/buff_copy_target_snapshot_ca.h"
#include "records/buff_random_buff_ca.h"
#include "records/buff_random_custom_value_ca.h"
#include "records/damage_buff_fvo.h"

namespace rail::battle {

// Evaluates the record's formula over values of the snapshot and the target. A malformed one gives 1.
class BuffCalculateCustormValue : public InstantBuff<BuffCalculateCustormValueCA> {
    // The formula is parsed here, and `OnStart` only evaluates it. One pass splits the text into
    // runs of letters, numbers and single other characters. For example, "atk*1.5+atk" becomes
    // variable 0, `*`, the safe number of 1.5, `+` and variable 1, and `_terms` holds "atk" twice,
    // one entry for each variable.
    void Init() override {
        BuffBase::Init();
        const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
        const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        const std::string_view formula = ca().formulaStr;
        std::string text;  // with variables for the names, and safe numbers
        _terms.clear();
        for (auto at = formula.begin(); at != formula.end();) {
            const auto start = at;
            if (isLetter(*at)) {
                at = std::find_if_not(at, formula.end(), isLetter);
                // The variable takes the index that its term is about to get, so this must run
                // before the `push_back`. `OnStart` fills `_values` in the same order.
                text += ComputeExpression::Variable(_terms.size());
                _terms.push_back(TermOf({start, at}));
            } else if (isDigit(*at)) {
                at = std::find_if_not(at, formula.end(), isDigit);
                // A dot joins a number only right after its digits, so "2.50" is read as one
                // number.
                if (at != formula.end() && *at == '.') at = std::find_if_not(at + 1, formula.end(), isDigit);
                text += std::to_string(SafeMath::FloatToSafeNumber(TryParse<float>({start, at}).value_or(0)));
            } else {
                // Operators, brackets and spaces pass through unchanged, and the parser judges
                // them below.
                text += *at++;
            }
        }
        try {
            _formula = ComputeExpression().AddNode(text);
        } catch (const FormatException&) {
            _formula = nullptr;  // reported when it is used
        }
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffCalculateCustormValue, OnStart, target);
        BuffBase::OnStart(target);
        // `_values` is a member, so the values of an earlier start have to go first. Otherwise
        // variable 0 would still read the old one.
        _values.clear();
        for (const Term& term : _terms) _values.push_back(ValueOf(term, target));
        if (_formula == nullptr) ReportMistake("formulaStr is malformed, so its result is 1");
        // The fallback is 1 as a safe number, not the raw integer 1. A malformed formula still
        // stores a result, so later nodes find a value under the tag.
        const std::int64_t result_SN = _formula == nullptr ? SafeMath::safeNumberTime : _formula->GetValueSN(_values);
        snapshot().SetCustomValueSN(result_SN, ca().tag);
        return branch::all;
    }

    // A name of the formula.
    struct Term {
        AttributeName name;
        bool isOfTarget;
        bool isCustom;
    };

    // Settles where a name will be read. With the prefix "T", the name "TAtk" leaves the tag
    // "Atk". If the record lists "TAtk" or "Atk" as custom data, the term is the target's custom
    // value "Atk"; otherwise it is the attribute "TargetAtk".
    Term TermOf(std::string_view name) const {
        const auto isListed = [this](std::string_view tag) {
            return std::any_of(ca().customDataList.begin(), ca().customDataList.end(),
                               [&](const auto& item) { return item.customTag == tag; });
        };
        const std::string_view prefix = ca().targetPrefix;
        // A name that is only the prefix has no tag left, so it is read from the snapshot, like a
        // name without the prefix.
        if (prefix.empty() || name.size() <= prefix.size() || !name.starts_with(prefix))
            return {name, false, isListed(name)};
        const std::string tag(name.substr(prefix.size()));
        const bool isCustom = isListed(name) || isListed(tag);
        return {std::string_view(isCustom ? tag : "Target" + tag), true, isCustom};
    }

    // Names without the prefix come from the shared snapshot, so they see what earlier nodes
    // stored there. Custom names of the target come from its skill parameters, and its other names
    // go through the general attribute lookup.
    std::int64_t ValueOf(const Term& term, BuffCarrier& target) const {
        if (!term.isOfTarget) return snapshot().GetValueSN(term.name, term.isCustom);
        if (term.isCustom) return target.property().GetSkillParam(Property::generalSkillId, term.name.Text());
        return Formula::GetValueSNBySource(term.name, SafeMath::safeNumberTime, snapshot(), false, &target, owner());
    }

    std::vector<Term> _terms;
    std::vector<std::int64_t> _values;  // of the terms
    std::unique_ptr<Node> _formula;
};

// Draws a number between the record's bounds and stores it under the tag, either on a continuous
// range or on a grid of steps that begins at the minimum.
class BuffRandomCustomValue : public InstantBuff<BuffRandomCustomValueCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRandomCustomValue, OnStart, target);
        BuffBase::OnStart(target);
        const std::int64_t range_SN = ca().maxSN - ca().minSN, step_SN = ca().stepSN;
        const std::int64_t draw_SN = SafeMath::RandomSN(SRandom::RandomType::battle);
        // A step below 1 means no grid, which also keeps zero out of the division. With a grid,
        // min 10, max 20 and step 5 give 10 / 5 + 1 = 3 slots: 10, 15 and 20, as long as the draw
        // stays below one. With max 22 the slots are the same, because the division drops the
        // rest.
        const std::int64_t offset_SN = step_SN < 1
                                           ? SafeMath::Multiplication(draw_SN, range_SN)
                                           : SafeMath::Multiplication(draw_SN, range_SN / step_SN + 1) * step_SN;
        snapshot().SetCustomValueSN(ca().minSN + offset_SN, ca().tag);
        return branch::all;
    }
};

// Applies one buff picked from the list. The pick doesn't steer the tree, because the result is
// `branch::all` either way.
class BuffRandomBuff : public InstantBuff<BuffRandomBuffCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffRandomBuff, OnStart, target);
        BuffBase::OnStart(target);
        // `RandomIndex` needs at least one entry, so an empty list applies nothing. A buff listed
        // twice holds two of the indexes.
        if (!ca().buffList.empty()) Apply(ca().buffList[SafeMath::RandomIndex(ca().buffList.size())].buffId, &target);
        return branch::all;
    }
};

// Brings the snapshot up to date with its owner.
class BuffCopyTargetSnapshot : public InstantBuff<BuffCopyTargetSnapshotCA> {
    // All values come from the owner; `target` only goes to the base call. Without an owner the
    // snapshot stays as it is, and the tree still goes on.
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffCopyTargetSnapshot, OnStart, target);
        BuffBase::OnStart(target);
        if (owner() == nullptr) return branch::all;
        Property& attributes = owner()->property();
        if (ca().isCopyAttribute) snapshot().SetParams(attributes.propertyDic(), true);
        // A snapshot may have no action data. Then only the attributes can be copied, and the
        // other two flags have no effect.
        ActionData* data = snapshot().actionData();
        if (data != nullptr && ca().isCopySkillParam)
            data->SetSkillParamSN(attributes.GetSkillParam(Property::generalSkillId));
        if (data != nullptr && ca().isCopyChangeBuff) data->SetBuffExchange(*owner());
        return branch::all;
    }
};

// Adds an offset to one attribute of the shared snapshot. The unit's own property isn't touched,
// so only readers of this snapshot see the change.
class BuffChangeSnapshot : public InstantBuff<BuffChangeSnapshotCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffChangeSnapshot, OnStart, target);
        BuffBase::OnStart(target);
        snapshot().AddAttributeBase(ca().offsetValue_SN, ca().attributeType, Named<NumType>(ca().numType));
        return branch::all;
    }
};

void DescribeCustomValues(ClassRegistry& classes) {
    AddProducts<BuffCalculateCustormValue, BuffRandomCustomValue, BuffRandomBuff, BuffCopyTargetSnapshot,
                BuffChangeSnapshot>(classes);
}

}  // namespace rail::battle
