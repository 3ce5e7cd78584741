/*
 * Builds small packed games from template text, so that tests can run panels with the real
 * managers and Lua scripts. Node and Panel write the templates as JSON, and the PanelGame
 * constructor creates the canvases, registers the managers and installs a loader that answers
 * `require` from `scripts` or with a generated module. Tests then open panels, let frames pass and
 * read the life cycle back from the Lua global `trace`. The static helpers go through the CBus
 * singleton, so they need a PanelGame that has already been constructed.
 */
#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <utility>

#include "base/text/format.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/lua/lua_manager.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"
#include "tests/resources/packed_game.h"
#include "ui/panels/loading_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {

// A template's object with a rectangle. Each component is a class name, or that and its fields: "UIPrefab, \"x\": 1".
inline std::string Node(std::string_view name, std::initializer_list<std::string_view> components,
                        std::initializer_list<std::string> children = {}) {
    // Doubled braces are the formatter's escape for single ones. The RectTransform is written
    // first for every node, which is why each further component can start with a comma.
    std::string text = Format(R"({{"name": "{0}", "components": [{{"class": "Engine.RectTransform"}})", name);
    for (const std::string_view component : components) {
        // Without a comma, find() gives npos; capping it at the size makes the second substr()
        // empty instead of out of range. With "UIPrefab, \"x\": 1" the cut is at 8, and the rest
        // keeps its comma, which gives {"class": "UIPrefab", "x": 1}.
        const std::size_t end = std::min(component.find(','), component.size());
        text += Format(R"(, {{"class": "{0}"{1}}})", component.substr(0, end), component.substr(end));
    }
    text += R"(], "children": [)";
    // The address tells the first child from the others, so equal texts still get their separator.
    for (const std::string& child : children) text += (&child == children.begin() ? "" : ", ") + child;
    return text + "]}";
}

// A panel that closes without a fade. `flags` are fields of its LuaBehaviour.
inline std::pair<const std::string, std::string> Panel(const std::string& name, std::string_view flags = {},
                                                       std::initializer_list<std::string> children = {}) {
    // Flags of "isTip": true give `LuaBehaviour, "isTip": true`, which Node splits at the first
    // comma again.
    const std::string behaviour = flags.empty() ? "LuaBehaviour" : Format("LuaBehaviour, {0}", flags);
    return {name + ".prefab", Node(name, {"Engine.Canvas", behaviour}, children)};
}

// A packed game with a canvas and the panel managers. Unless `scripts` has a panel's modules, it gets ones that trace
// its life cycle, serialize to "state of <name>" and take their handlers from the global table `handlers`.
class PanelGame : public PackedGame {
public:
    explicit PanelGame(const Sources& sources, std::string_view strategy = "") : PackedGame(strategy, sources) {
        CBus& bus = CBus::Instance();
        bus.mainGO = engine::GameObject::Create("Main");
        bus.mainGO->AddComponent<Driver>();
        bus.mainGO->AddComponent<engine::EventSystem>();
        // This canvas hangs below Main and not below the scene's canvas, so it survives when a
        // test destroys "Canvas".
        AddCanvas(engine::GameObject::Create("loadingCanvas", bus.mainGO->GetTransform()));
        CreateSceneCanvas();
        bus.RegManager(Make<EventManager>(), CBus::OperationType::None);
        bus.RegManager(Make<LuaManager>(), CBus::OperationType::None);
        bus.RegManager(Make<UIManager>());
        bus.RegManager(Make<LoadingManager>());
        bus.InitParams();
        // The loader looks into `scripts` when a module is required, so a test can still add one
        // after construction, as long as that module hasn't been loaded yet. It captures `this`,
        // so the game must stay where it is.
        bus.luaEnv().AddLoader([this](std::string_view module) { return ScriptOf(std::string(module)); });
        // This has to run before a panel opens, because the generated modules call Traced and
        // refer to `handlers`. A moment with an argument is traced as "Bag.deserialize(7) ", one
        // without as "Bag.awake ". View relies on require() returning the same table each time, so
        // tests see the table that the panel has filled.
        Lua(R"(
            trace, handlers = "", {}
            ui = Game.CBus.Instance:GetManager("UIManager")
            function Traced(name)
                local functions = {serialize = function() return "state of " .. name end}
                for _, moment in ipairs({"awake", "enable", "start", "deserialize", "disenable", "ondestroy"}) do
                    functions[moment] = function(text)
                        trace = trace .. name .. "." .. moment .. (text and "(" .. text .. ") " or " ")
                    end
                end
                return functions
            end
            function View(name) return require("UI" .. name .. "/UI" .. name .. "View") end)");
    }

    // Also called by tests that change scenes. As in the constructor, InitParams() has to follow
    // it.
    static void CreateSceneCanvas() {
        engine::GameObject& canvas = engine::GameObject::Create("Canvas");
        AddCanvas(canvas);
        auto& panels =
            engine::GameObject::Create("UICanvas", canvas.GetTransform()).AddComponent<engine::RectTransform>();
        panels.SetSizeDelta({1920, 1080});
    }

    static UIManager& panels() { return CBus::Instance().Get<UIManager>(); }
    static LoadingManager& loading() { return CBus::Instance().Get<LoadingManager>(); }
    // For panels that are loaded. GetPanel gives null for one that was disposed of, so ask it
    // directly when that is the question.
    static LuaBehaviour& panel(const String& url) { return *Ref(panels().GetPanel(url)); }
    static LuaBehaviour& Open(const String& url, const String& parameter = {}) {
        panels().Open(url, parameter);
        return panel(url);
    }
    // Returns the chunk's first result as text.
    static std::string Lua(std::string_view code) {
        const auto results = CBus::Instance().luaEnv().DoString(code);
        // The result is unboxed as a string, which is why the tests wrap numbers in tostring().
        return results.empty() ? "" : Convert<std::string>::Unbox(results[0]);
    }
    // Empties the trace, so each call covers just what happened since the one before.
    static std::string TakeTrace() { return Lua("local taken = trace trace = '' return taken"); }
    bool Said(std::string_view text) const { return said.find(text) != std::string::npos; }

    // A key looks like "UIBag/UIBagLuaBehaviour". Changing the entry of a loaded panel takes
    // effect with HotFix().
    std::map<std::string, std::string> scripts;  // by module

private:
    class Driver final : public engine::Behaviour {
        void FixedUpdate() override { OEF::Instance().FixedUpdate(); }
    };

    static void AddCanvas(engine::GameObject& object) {
        object.AddComponent<engine::RectTransform>();
        object.AddComponent<engine::Canvas>();
    }

    // Looks for the test's own script first. A view module is an empty table that the panel fills
    // with its components; another module holds its functions in the first place and its handlers
    // in the third.
    String ScriptOf(const std::string& module) const {
        if (const auto found = scripts.find(module); found != scripts.end()) return found->second;
        if (module.ends_with("View")) return "return {}";
        // Cuts the panel's name out of the module's: in "UIBag/UIBagLuaBehaviour" the slash is at
        // 5, so three characters from position 2 give "Bag".
        return Format("return {{Traced('{0}'), nil, handlers}}", module.substr(2, module.find('/') - 2));
    }
};

}  // namespace rail::ui
