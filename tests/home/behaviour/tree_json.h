/*
 * Builds the text of behaviour tree files from the inside out and loads it. Const and Var make the
 * members of a node, Kind and Parent make nodes, and Tree and File wrap them up, each taking the
 * finished text of the level below. Nothing is escaped, so names and texts must not contain quotes
 * or backslashes.
 */
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/text/format.h"
#include "home/behaviour/tree_cfg.h"

// Builds the JSON of trees: `Kind("Wait", {Const("waitTime", "float", "2")})`.
namespace rail::home::ai::json {

using Texts = std::vector<std::string>;

// An empty text after the first filled one leaves a stray comma: "a", "", "b" gives "a, , b".
inline std::string Joined(const Texts& texts) {
    std::string joined;
    for (const std::string& text : texts) joined += (joined.empty() ? "" : ", ") + text;
    return joined;
}
inline std::string Instance(std::string_view className, Texts members) {
    members.insert(members.begin(), Format(R"("__type": "Simple.BehaviorTree.{0}")", className));
    return "{" + Joined(members) + "}";
}
// `type` is "int", "float", "bool" or "string", or a capitalized kind such as "Tile".
inline std::string ValueJson(std::string_view type, const Texts& members) {
    // Capitals sort before 'a', so "int" gives Value<int> and "Tile" gives ValueTile. The type
    // must not be empty.
    return Instance(Format(type[0] >= 'a' ? "Value<{0}>" : "Value{0}", type), members);
}
// The value is pasted as it is, so a string has to go through Text first.
inline std::string Member(std::string_view name, std::string_view value) {
    return Format(R"("{0}": {1})", name, value);
}
inline std::string Text(std::string_view text) { return Format(R"("{0}")", text); }
inline std::string Const(std::string_view member, std::string_view type, std::string_view value) {
    return Member(member, ValueJson(type, {Member("v", value)}));
}
// Region 1 means the variables of the tree itself, 2 those of the manifest.
inline std::string Var(std::string_view member, std::string_view type, std::string_view name, int region = 1) {
    return Member(member, ValueJson(type, {Member("name", Text(name)), Member("region", std::to_string(region))}));
}
// Without a value, "v" is left out and the variable starts as its class makes it.
inline std::string Declare(std::string_view type, std::string_view name, std::string_view value = {}) {
    Texts members{Member("name", Text(name))};
    if (!value.empty()) members.push_back(Member("v", value));
    return ValueJson(type, members);
}
inline std::string Kind(std::string_view kind, const Texts& members = {}) {
    return Instance(Format("{0}CA", kind), members);
}
inline std::string Parent(std::string_view kind, const Texts& children, Texts members = {}) {
    members.push_back(Member("children", "[" + Joined(children) + "]"));
    return Kind(kind, members);
}
// Gives a bare member without braces, so it fits into a tree as well as into the manifest.
inline std::string Variables(const Texts& declarations) {
    return R"("valueMgrCfg": {"m_value": [)" + Joined(declarations) + "]}";
}
inline std::string Tree(std::string_view name, std::string_view root, const Texts& declarations = {}) {
    return "{" + Joined({Member("name", Text(name)), Member("root", root), Variables(declarations)}) + "}";
}
inline std::string File(const Texts& trees) { return R"({"trees": [)" + Joined(trees) + "]}"; }

inline Shared<BehaviorTreeFileCfg> Load(std::string_view bytes, TreeForm form = TreeForm::Json) {
    Shared<BehaviorTreeFileCfg> file = MakeShared<BehaviorTreeFileCfg>();
    // A failure throws here, before Reset, so the caller gets a complete file or none. The name
    // "File" appears in the messages that tests look for.
    ReadTreeData(*file, bytes, form, "File");
    file->File = "File";
    file->Reset();
    return file;
}

}  // namespace rail::home::ai::json
