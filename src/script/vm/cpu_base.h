#pragma once

#include <functional>

#include "base/containers/ordered_map.h"
#include "script/vm/cpu.h"
#include "script/vm/select_session.h"

namespace rail::gs {

// The base of the game's CPUs: a table of named commands. It starts with those for reflection, typed containers,
// conversions, and select and sort blocks. A derived class adds names to the table or overrides `exec`.
class CSharpGSCpuBase : public GSCpu {
public:
    using Extension = std::function<Value(Arguments args)>;

    CSharpGSCpuBase();

    Value exec(Arguments args) override;  // throws as3r::Error for an unknown name
    // Throws if there is such a command.
    void AddExtension(const String& cmd, Extension func) { extensionDic.Add(cmd, std::move(func)); }

    OrderedMap<String, Extension> extensionDic;  // `Set` replaces a command

private:
    SelectSession _selectSession;
};

}  // namespace rail::gs
