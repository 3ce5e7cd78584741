/*
 * Keeps the declarations of shared variables and the live variables made from them. ValueMgrCfg
 * edits and searches the declarations, and ValueMgr creates a variable from its declaration when
 * it is first asked for, then returns that same object. Lookup faults are logged once for each
 * name, until new declarations are set.
 */
#include "home/behaviour/blackboard.h"

#include <algorithm>

#include "base/text/format.h"
#include "engine/log/log.h"

namespace rail::home::ai {

Shared<ValueBase> ValueMgrCfg::CreateValue(enValueType type) {
    Shared<ValueBase> value = ValueBase::Create(ValueClassName(type));
    if (!value) engine::Log::Error(Format("未知的类型，不能创建:{0}", static_cast<int>(type)));
    return value;
}

ValueBase* ValueMgrCfg::Add(enValueType type, const String& name) {
    if (name.IsNullOrEmpty() || Find(name)) {
        engine::Log::Error(name.IsNullOrEmpty() ? "创建共享变量失败，名字不能为空"
                                                : Format("创建共享变量失败，名字重复了:{0}", name));
        return nullptr;
    }
    const Shared<ValueBase> value = CreateValue(type);
    if (!value) return nullptr;
    value->name = name;
    // The list owns the declaration. The returned pointer survives later additions, but not the
    // removal of its entry.
    return m_value.emplace_back(value).Get();
}

void ValueMgrCfg::Remove(std::string_view name) {
    std::erase_if(m_value, [&](const Shared<ValueBase>& value) { return value && value->name == name; });
}

Shared<ValueBase> ValueMgrCfg::Find(std::string_view name) const {
    // Duplicates can come from a file, as Add refuses them. The last one wins here, while Remove
    // erases them all.
    for (auto value = m_value.rbegin(); value != m_value.rend(); ++value) {
        if (*value && (*value)->name == name) return *value;
    }
    return nullptr;
}

std::vector<String> ValueMgrCfg::GetNames(enValueType type) const {
    std::vector<String> names;
    for (const Shared<ValueBase>& value : m_value) {
        if (value && value->type() == type) names.push_back(value->name);
    }
    return names;
}

void ValueMgr::SetCfg(Shared<ValueMgrCfg> cfg) {
    _cfg = std::move(cfg);
    // New declarations may cure or cause a fault, so each name may be reported again.
    _reported.clear();
}

void ValueMgr::Reset() {
    for (const auto& value : _values) value->Reset();
}

ShareValueBase* ValueMgr::GetValue(const String& name, std::optional<enValueType> type) {
    if (!_cfg) return nullptr;
    for (const auto& value : _values) {
        if (value->name != name) continue;
        // Without a requested type, value_or compares the variable's kind with itself and so
        // accepts it. A mismatch therefore means that a type was given, and *type below is valid.
        if (value->type == type.value_or(value->type)) return value.get();
        if (IsNewFault(name)) {
            engine::Log::Error(Format("行为树变量类型异常，实际类型:{0},目标类型:{1}", ValueClassName(value->type),
                                      ValueClassName(*type)));
        }
        return nullptr;
    }
    const Shared<ValueBase> declaration = _cfg->Find(name);
    if (declaration && declaration->type() == type.value_or(declaration->type())) {
        // Variables are held by unique_ptr, so the returned pointer stays valid as the list grows,
        // until Clear.
        return _values.emplace_back(CreateShareValue(*declaration)).get();
    }
    if (IsNewFault(name)) engine::Log::Error(Format("行为树找不到变量，是不是名字或者类型不正确:{0}", name));
    return nullptr;
}

// A loop may ask for the same variable thousands of times in a tick.
bool ValueMgr::IsNewFault(const String& name) {
    // Both kinds of fault share this list, so a name reported for one isn't reported for the
    // other.
    const bool isNew = std::ranges::find(_reported, name) == _reported.end();
    if (isNew) _reported.push_back(name);
    return isNew;
}

}  // namespace rail::home::ai
