/*
 * Sets up a small game with a canvas, a panel, a Lua environment and a scripted pointer, so that a
 * component can be judged by what reaches Lua. `Add` creates the component, `Handle` defines
 * functions it may call, and their calls collect in one Lua string that `TakeNotes` returns and
 * clears. The guide and the tests' own callbacks write to the same string, so one comparison also
 * covers the order of calls. Other helpers check which bundles are held, wait for background loads
 * and swap one asset for another.
 */
#pragma once

#include <gtest/gtest.h>

#include "core/lua/lua_manager.h"
#include "engine/assets/asset_store.h"
#include "engine/lua/environment.h"
#include "engine/render/picture_file.h"
#include "engine/render/texture_2d.h"
#include "engine/testing/pointer_script.h"
#include "engine/testing/test_canvas.h"
#include "engine/ui/rect_transform.h"
#include "tests/ui/media_game.h"
#include "ui/components/panel_guide.h"
#include "ui/components/ui_base.h"
#include "ui/panels/panel_root.h"

namespace rail::ui {

// Components on a canvas, owned by a bare panel root. Every Lua handler that a test defines with `Handle` notes its
// name and its arguments after the first.
class ComponentTest : public testing::Test {
protected:
    static constexpr int clickSound = 30000001;

    explicit ComponentTest(PackedGame::Sources sources = {})
        : game(WithCommonAssets(std::move(sources)), MediaGame::Row(clickSound, "基础音效", "<resUrl>Click</resUrl>")) {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<Guide>(*this));
        bus.RegManager(Make<LuaManager>());
        // Userdata and empty strings are skipped, and `ipairs` stops at the first nil. A click
        // with the parameter "7" gives `Btn_Click:7 `, with a space at the end that expected
        // strings must include.
        lua.DoString(R"(
            handlers, notes = {}, ""
            function Note(name, _, ...)
                notes = notes .. name
                for _, value in ipairs({...}) do
                    if type(value) ~= "userdata" and value ~= "" then notes = notes .. ":" .. tostring(value) end
                end
                notes = notes .. " "
            end
            function Ignore() end)");
        scripts().toLuaUIClickErrorLog.Bind(lua.Global()->GetFunction("Ignore"));
    }

    // Adds the components in order to an object at `place`, binds the last one to the panel and returns it.
    template <class Component, class... Parts>
    Component& Add(std::string_view name, const std::function<void(Component&)>& setUp = {},
                   engine::GameObject* parent = nullptr) {
        engine::GameObject& object = engine::TestCanvas::Add(name, parent ? *parent : canvas.Root(), place);
        // The object stays inactive until the component has its root, handler table and settings,
        // so code that runs on activation finds them in place.
        object.SetActive(false);
        (object.AddComponent<Parts>(), ...);
        auto& component = object.AddComponent<Component>();
        component.SetRoot(&panel);
        // The component shares this table with `Handle`, so handlers that a test defines after
        // `Add` are found as well.
        component.SetViewFunction(lua.Global()->GetTable("handlers"));
        if (setUp) setUp(component);
        object.SetActive(true);
        return component;
    }

    void Handle(std::initializer_list<std::string_view> names) {
        for (const std::string_view name : names) {
            // The name serves as a table key and as the noted text. It must be a valid Lua
            // identifier because of the dot syntax.
            lua.DoString(Format("handlers.{0} = function(...) Note('{0}', ...) end", name));
        }
    }
    void Note(std::string_view name) { lua.DoString(Format("Note('{0}')", name)); }
    std::string TakeNotes() { return lua.DoString("local all = notes; notes = ''; return all").front().Text().Str(); }
    bool IsHeld(std::string_view path, ResType type = ResType::Other) {
        // Collecting first gives a bundle that nothing holds any more the chance to go before the
        // lookup.
        game.Collect();
        return game.bundles().FindAssetBundle(path, type, false) != nullptr;
    }
    void FinishBackgroundLoads() {
        while (engine::AssetStore::Get().IsLoading()) game.app.Frame(0);
        // These frames count towards anything timed: a fade that starts when the load ends is
        // already under way when a test looks at it.
        game.app.Frames(10);
    }
    static LuaManager& scripts() { return CBus::Instance().Get<LuaManager>(); }

    // A language in which another asset takes the place of one.
    struct Translation final : ResourceTranslator {
        const TranslateFileInfo* MapResPath(std::string_view path) override {
            return isOn && path == original ? &translated : nullptr;
        }
        bool isOn = false;
        // This is a view, so the text must outlive the translation, as a string literal does.
        std::string_view original;
        TranslateFileInfo translated{};
    };
    Translation& Translate(std::string_view original, const String& translated) {
        CBus::Instance().RegManager(Make<Translation>());
        // The cast is valid because the line above has just registered this type. The translation
        // starts switched off until a test sets `isOn`.
        auto& translation = static_cast<Translation&>(CBus::Instance().Get<ResourceTranslator>());
        translation.original = original;
        translation.translated.path = translated;
        game.resources().translateManager = &translation;
        return translation;
    }

    struct Guide final : PanelGuide {
        explicit Guide(ComponentTest& owner) : test(owner) {}
        bool ExcuteGuideInMainScene() override { return false; }
        void StopPanelGuide() override { test.Note("stop"); }
        void PanelBtnClick() override { test.Note("next"); }
        ComponentTest& test;
    };
    struct Panel final : Object, IPanelRoot {
        String panelName() const override { return "Panel"; }
        Object& RootObject() override { return *this; }
    };

    // Members are destroyed in reverse order, so the game outlives the Lua environment, panel,
    // canvas and pointer declared after it.
    MediaGame game;
    engine::LuaEnvironment lua;
    Panel panel;
    engine::TestCanvas canvas;
    engine::PointerScript player;
    engine::Rect place{100, 100, 200, 100};

private:
    // Static, because it runs before any member of this class exists. The pictures differ in
    // width, 2 against 8, which lets tests tell them apart by size.
    static PackedGame::Sources WithCommonAssets(PackedGame::Sources sources) {
        MediaGame::AddSound(sources, "Click", 1);
        sources["Small.png"] = engine::EncodePng(engine::Texture2D(2, 2));
        sources["Large.png"] = engine::EncodePng(engine::Texture2D(8, 4));
        sources["Glow.mat"] = "{}";
        return sources;
    }
};

}  // namespace rail::ui
