#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/string.h"
#include "resources/loading/res_type.h"

namespace rail {

// Which bundle holds an asset: a pure function of its path and the rules of the packing-strategy file,
// by which the packer packs and the game looks assets up. One rule a line, in any letter case:
//
//     ui/common                     the whole folder is one bundle
//     ui/icon/*                     each of its folders is one, and the files beside them another
//     effect/*/*                    each folder two levels down is one
//     home/*.prefab recursive       each file is one, as far as it is asked for as a template
//     ui/big flatten                this folder is cut out of bundles' names
//     // a comment
//
// Of several rules that fit, the longest folder counts. Without one, a folder's files are one bundle.
class BundleNames {
public:
    static constexpr std::string_view abExtension = "asset";
    static constexpr std::string_view manifest = "Asset";  // the bundle that lists all others

    // Lines that are no rule are passed over.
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

    bool _hasStrategy = false;  // false for an empty file too
    std::vector<Rule> _rules;   // the longest prefix first
    std::vector<std::string> _flattedFolders;
};

}  // namespace rail
