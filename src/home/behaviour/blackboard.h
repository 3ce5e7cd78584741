#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "home/behaviour/values.h"

namespace rail::home::ai {

// The declarations of a tree's variables, or of the global ones.
class ValueMgrCfg final : public TreeData {
public:
    static Shared<ValueBase> CreateValue(enValueType type);  // logs and returns null for an unknown kind

    ValueBase* Add(enValueType type, const String& name);  // logs and returns null for an empty or taken name
    void Remove(std::string_view name);

    Shared<ValueBase> Find(std::string_view name) const;  // the last of that name
    std::vector<String> GetNames(enValueType type) const;

    std::string_view ClassName() const override { return "ValueMgrCfg"; }
    TREE_MEMBERS(TreeData, m_value);

    std::vector<Shared<ValueBase>> m_value;  // a file may leave nulls
};

// A blackboard. It creates each declared variable when that is first used.
class ValueMgr {
public:
    void SetCfg(Shared<ValueMgrCfg> cfg);  // keeps the variables it has
    void Reset();
    void Clear() { _values.clear(); }

    // These return null if the variable isn't declared, or is of another kind, and log that once for each name.
    template <class T>
    ShareValue<T>* GetValue(const String& name) {
        return static_cast<ShareValue<T>*>(GetValue(name, valueTypeOf<T>));
    }
    ShareValueBase* GetValue(const String& name, std::optional<enValueType> type = std::nullopt);

private:
    bool IsNewFault(const String& name);

    Shared<ValueMgrCfg> _cfg;
    // A tree has few, and the equal names of a binary file share one string, so a search beats hashing.
    std::vector<std::unique_ptr<ShareValueBase>> _values;
    std::vector<String> _reported;
};

}  // namespace rail::home::ai
