/*
 * Turns a panel's object hierarchy into four Lua modules: a behaviour, a view table, a handler
 * table and a data model. GeneratePanelScripts first collects the handler names from the bound
 * components, then ViewWriter walks the hierarchy again and mirrors it as nested Lua tables,
 * whether objects are bound or not. The names go with the current handler module, or a fresh
 * skeleton, through MergeViewFunctions. WriteModule puts the results on disk.
 */
#include "ui/panels/script_generator.h"

#include <algorithm>
#include <filesystem>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "ui/components/ui_list.h"
#include "ui/panels/view_binder.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::GameObject;
using engine::Transform;

namespace {

// {0} is the script name.
constexpr std::string_view behaviourSkeleton = R"(local View = require "{0}/{0}View"
local DataModel = require "{0}/{0}DataModel"
local ViewFunction = require "{0}/{0}ViewFunction"
local Luabehaviour = {{
    -- Returns the panel's state as a string, when the panel is covered or closed.
    serialize = function()
    end,
    -- Runs when the panel is opened or restored. initParams is the opening parameter or what serialize returned,
    -- and may be nil or empty.
    deserialize = function(initParams)
    end,
    awake = function()
    end,
    start = function()
    end,
    perupdate = function()
    end,
    update = function()
    end,
    ondestroy = function()
    end,
    enable = function()
    end,
    disenable = function()
    end,
}}
return {{Luabehaviour, View, ViewFunction}}
)";

// Format turns the doubled braces into single ones. The opening line and the lone closing brace
// must keep their own lines, because MergeViewFunctions finds the table by them.
constexpr std::string_view viewFunctionSkeleton = R"(local View = require "{0}/{0}View"
local DataModel = require "{0}/{0}DataModel"
local ViewFunction = {{
}}
return ViewFunction
)";

// Written without Format, so its braces are single, unlike those of the skeletons above.
constexpr std::string_view dataModelSkeleton = "local DataModel = {}\nreturn DataModel\n";

void CollectBelow(const Transform& parent, std::vector<String>& names) {
    for (int i = 0; i < parent.ChildCount(); ++i) {
        const Transform& child = parent.GetChild(i);
        UIBase* component = BoundComponentOf(child.Owner());
        // An object without a bound component ends the walk here: what lies below it isn't visited
        // either.
        if (component == nullptr) continue;
        for (const String& name : component->CallBackNames()) {
            // Components may share a handler. A repeated name would get two stubs in the merge, so
            // the first one counts.
            if (std::ranges::count(names, name) == 0) names.push_back(name);
        }
        // In a list the walk goes on from the grid and passes over its other parts. Without that
        // node it takes the list's direct children.
        const Transform* cells = child.GetComponent<UIList>() != nullptr ? child.Find("Viewport/Grid") : nullptr;
        CollectBelow(cells != nullptr ? *cells : child, names);
    }
}

// Returns the object's list if its name starts like one. Only those are written with their cell.
UIList* AsDescribedList(const GameObject& object) {
    constexpr std::string_view starts[] = {"ScrollGrid", "NewScrollGrid", "StaticGrid", "CustomScrollGrid_", "Page"};
    const bool isNamed =
        std::ranges::any_of(starts, [&](auto start) { return Extension::CustomStartsWith(object.name, start); });
    return isNamed ? object.GetComponent<UIList>() : nullptr;
}

// Builds the text by mutual recursion: AddChildren hands a child to AddList or AddObject, and
// AddObject returns to AddChildren one level deeper. A panel Shop with one leaf Icon gives "local
// Shop = {", "self = nil,", "Icon = nil,", "}" and "return Shop".
class ViewWriter {
public:
    std::string Write(const GameObject& panel) {
        _text = Format("local {0} = {{\n", panel.name);
        AddChildren(panel, 1);
        return _text + Format("}}\nreturn {0}\n", panel.name);
    }

private:
    void AddLine(int depth, std::string_view line) {
        _text.append(4 * static_cast<std::size_t>(depth), ' ').append(line) += '\n';
    }

    void AddChildren(const GameObject& parent, int depth) {
        AddLine(depth, "self = nil,");
        for (int i = 0; i < parent.GetTransform().ChildCount(); ++i) {
            const GameObject& child = parent.GetTransform().GetChild(i).Owner();
            if (UIList* list = AsDescribedList(child)) {
                AddList(*list, depth);
            } else {
                AddObject(child, child.name, depth);
            }
        }
    }

    void AddList(UIList& list, int depth) {
        AddLine(depth, list.Owner().name.Str() + " = {");
        AddLine(depth + 1, "self = nil,");
        const GameObject* cell = list.CellTemplate();
        // A list inside its own cell template would lead back to itself through AddObject and
        // AddChildren and recurse without end, so such a cell is left out.
        if (cell != nullptr && !list.GetTransform().IsChildOf(cell->GetTransform())) {
            const UIBase* component = BoundComponentOf(*cell);
            AddObject(*cell, component != nullptr && component->AlwaysHasViewTable() ? "grid" : cell->name, depth + 1);
        }
        AddLine(depth, "},");
    }

    void AddObject(const GameObject& object, const String& tableName, int depth) {
        if (object.GetTransform().ChildCount() == 0 || Extension::CustomStartsWith(object.name, "Video"))
            return AddLine(depth, object.name.Str() + " = nil,");
        AddLine(depth, tableName.Str() + " = {");
        AddChildren(object, depth + 1);
        AddLine(depth, "},");
    }

    std::string _text;
};

// The text must have bare \n line ends, since a \r already there would be doubled.
// MergeViewFunctions returns such text even for a module that was read with \r\n.
void WriteModule(const std::string& path, std::string_view text) {
    engine::Files::Write(path, StringUtility::Replace(text, "\n", "\r\n"));
}

}  // namespace

std::vector<String> CollectCallBackNames(const GameObject& panel) {
    std::vector<String> names;
    CollectBelow(panel.GetTransform(), names);
    return names;
}

void GeneratePanelScripts(const GameObject& panel, const std::string& folder) {
    const std::vector<String> names = CollectCallBackNames(panel);
    const std::string script = "UI" + panel.name.Str();
    if (script.find_first_of("/\\") != std::string::npos)
        throw ArgumentException(Format("The panel name {0} can't be a file name", panel.name));
    // A panel named Shop gives the script UIShop, and the suffix View then gives
    // UIShop/UIShopView.lua.
    const auto pathOf = [&](std::string_view suffix) {
        const std::string file = Format("{0}/{0}{1}.lua", script, suffix);
        return folder.empty() ? HotfixSetting::Instance().GetFilePathInEditor(FileType::Lua, file)
                              : folder + "/" + file;
    };
    using std::filesystem::exists;

    if (!exists(pathOf("LuaBehaviour"))) WriteModule(pathOf("LuaBehaviour"), Format(behaviourSkeleton, script));
    WriteModule(pathOf("View"), ViewWriter().Write(panel));
    const std::string handlersPath = pathOf("ViewFunction");
    const std::string handlers =
        exists(handlersPath) ? FileUtility::ReadAllText(handlersPath) : Format(viewFunctionSkeleton, script);
    // The prefix lacks the "UI" of the script name: for Shop it is Shop_. The merge runs before
    // the file is opened for writing, so a FormatException leaves the old handlers as they were.
    WriteModule(handlersPath, MergeViewFunctions(handlers, panel.name.Str() + "_", names));
    if (!exists(pathOf("DataModel"))) WriteModule(pathOf("DataModel"), dataModelSkeleton);
    engine::Log::Info(script + "脚本生成成功");
}

}  // namespace rail::ui
