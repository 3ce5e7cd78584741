#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"
#include "resources/loading/res_type.h"

namespace rail {

// Maps an asset path to its bundle, using the packing strategy file. The packer and the loader share it. The file has
// one case-insensitive rule per line:
//
//     ui/common                     the whole folder is one bundle
//     ui/icon/*                     one bundle per subfolder, and one for the loose files
//     effect/*/*                    one bundle per folder two levels down
//     home/*.prefab recursive       one bundle per file, when requested as a template
//     ui/big flatten                this folder is removed from bundle names
//     // a comment
//
// The rule with the longest matching folder wins. Without a rule, each folder's files form one bundle.
class BundleNames {
public:
    static constexpr std::string_view abExtension = "asset";
    static constexpr std::string_view manifest = "Asset";  // the bundle that lists all others

    // Invalid lines are skipped.
    void LoadABStrategy(std::string_view text);

    String GetBundleName(std::string_view resPath, ResType resType) const;

private:
    enum class RuleKind : std::int8_t {
        FileByExtension = -2,
        FileHere = -1,
        Folder = 0,
        SubFolders = 1,
        SecondFolders = 2
    };
    struct Rule {
        std::string prefix;
        RuleKind kind;
        std::string extension;
    };

    void AddRule(Rule rule);
    void ReadLine(std::string_view line);
    std::string Compute(const std::string& path, ResType resType) const;
    std::string NameWithoutRule(const std::string& path, ResType resType) const;

    bool _hasStrategy = false;  // also false for an empty file
    std::vector<Rule> _rules;   // longest prefix first
    std::vector<std::string> _flattedFolders;
};

}  // namespace rail
