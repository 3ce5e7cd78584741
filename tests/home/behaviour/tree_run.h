/*
 * Lets a test run a tree step by step and see what it did. Play wraps a root node in a file,
 * compiles and loads it and starts it on the runner; Ticks then updates the runner and collects
 * what the Note nodes appended to the variable "trace".
 */
#pragma once

#include <gtest/gtest.h>

#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"
#include "tests/home/behaviour/tree_json.h"
#include "tests/resources/packed_game.h"

namespace rail::home::ai {

// A runner that the test ticks by hand. Its trees have the variables "trace", "n", "x" and "flag".
class TreeRun : public PackedGame, public testing::Test {
protected:
    // Drops what was said while the game was set up, so tests see only their own messages.
    explicit TreeRun(const Sources& sources = {}) : PackedGame("", sources) { said.clear(); }

    static BehaviorTree& NewRunner() {
        auto& made = engine::GameObject::Create("runner").AddComponent<BehaviorTree>();
        made.m_intervalSecond = 0;
        return made;
    }
    static std::string FileOf(const std::string& root) {
        using namespace json;
        // Play finds the tree by the name given here.
        return File(
            {Tree("Tree", root,
                  {Declare("string", "trace"), Declare("int", "n"), Declare("float", "x"), Declare("bool", "flag")})});
    }
    // Through the binary form, as the game loads it.
    void Play(const std::string& root) {
        const auto file = json::Load(CompileTreeFile("File", FileOf(root)), TreeForm::Binary);
        runner->Play(file->GetTree("Tree"), enReset::resetOnEnable);
    }
    // The name must be declared with type T. The reference allows writing too, which Ticks uses to
    // empty the trace.
    template <class T>
    T& Variable(const char* name) {
        return runner->GetValue<T>(name)->ShareVal;
    }
    // What the ticks noted, with "|" after each. A second passes between ticks.
    std::string Ticks(int count) {
        std::string notes;
        for (int i = 0; i < count; ++i) {
            runner->CallUpdate();
            // Emptying the trace keeps a note from showing up twice. A tick that notes "a" and
            // then a silent one give "a||".
            notes += std::exchange(Variable<String>("trace"), "").Str() + "|";
            app.Frame(1);
        }
        return notes;
    }
    // Searches everything since the last clear, not just the latest message.
    bool Said(std::string_view text) const { return said.find(text) != std::string::npos; }

    // Nodes.
    static std::string Note(std::string_view text) {
        using namespace json;
        return Kind("AddString",
                    {Var("v1", "string", "trace"), Const("v2", "string", Text(text)), Var("ret", "string", "trace")});
    }
    static std::string Fail(std::string_view text) { return json::Parent("Failure", {Note(text)}); }
    // The half second keeps the end between two ticks: Sleep(2) waits 1.5 seconds, so it still
    // waits one tick later and is over after two. Use 1 or more, as 0 would give -1.5.
    static std::string Sleep(int ticks) {
        return json::Kind("Wait", {json::Const("waitTime", "float", Format("{0}.5", ticks - 1))});
    }
    static std::string Then(const json::Texts& children) { return json::Parent("Sequence", children); }

    // Initialized after the PackedGame base, so the game is there when the component is created.
    Ref<BehaviorTree> runner = NewRunner();
};

}  // namespace rail::home::ai
