/*
 * Checks the tutorials' tables row by row and collects the mistakes in one report. Run picks the
 * tables it knows, finds the row's kind, and walks the kind's layout for missing arguments. If the
 * asset folder exists, it then looks up the panels, handlers, widgets, keys and objects that the
 * row names. What isn't found in the bundles is reported together with a similar name. The table
 * and the kind of the current row are kept in members that the helpers read.
 */
#include "app/commands/guide_check.h"

#include <algorithm>
#include <filesystem>
#include <optional>
#include <set>

#include "app/commands/packed_assets.h"
#include "app/commands/silent_console.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/path.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "base/value/collection.h"
#include "data/framework/factory_base.h"
#include "data/framework/kind_layout.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"
#include "engine/assets/asset_formats.h"
#include "engine/assets/object_reader.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "ui/panels/script_generator.h"

namespace rail {

namespace {

using engine::GameObject;
using engine::Transform;

constexpr std::string_view battleScreen = "UI/Battle/UI", templateSuffix = ".prefab", copySuffix = "(Clone)";

// Orders and conditions need each of their references and assets, except for these.
constexpr std::pair<std::string_view, std::string_view> optionalArguments[] = {
    {"禁卡牌", "targetId"},
    {"选指定卡", "targetId"},
    {"显示提示框", "soundId"},
    {"设置场景对象", "setAnimationName"},
};

// An asset's path with a default isn't needed, since the default stands in for it. A reference is
// needed whatever its default.
bool IsArgument(const KindLayout::Column& column) {
    const PropertyType type = column.property->type;
    return type == PropertyType::Factory || (type == PropertyType::Path && TextOf(column.defaultValue).IsNullOrEmpty());
}

// Lists all objects below the node, each parent before its children, without the node's own name:
// Top, then Top/Close.
void CollectPaths(const Transform& node, const std::string& before, std::vector<std::string>& paths) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        const Transform& child = node.GetChild(i);
        paths.push_back(before + child.Owner().name.Str());
        // The joined text is a new string, so it stays valid while the calls below grow the
        // vector.
        CollectPaths(child, paths.back() + "/", paths);
    }
}

// The names in all templates, scenes and animations.
struct PackedNames {
    // Goes down through every nested collection, so a name counts wherever it stands. The key of a
    // TriggerGuide call is the text beside its method.
    void Add(const Value& tree) {
        const Collection* members = tree.GetCollection();
        if (members == nullptr) return;
        objects.insert(engine::TextIn(tree, "name"));
        if (engine::TextIn(tree, "method") == "TriggerGuide") animationKeys.insert(engine::TextIn(tree, "text"));
        members->Each([&](const Value&, const Value& member) { Add(member); });
    }

    std::set<std::string, std::less<>> objects, animationKeys;
};

class GuideCheck {
public:
    // Without the folder `_assets` stays empty, and Run skips each check that reads it.
    explicit GuideCheck(const std::string& assetFolder) {
        if (std::filesystem::is_directory(assetFolder)) _assets.emplace(assetFolder);
    }

    void Run(const TableCheck::Table& table) {
        const std::string_view name = table.factory->alias;
        // Only the rows of these two tables must fill in their own arguments. In the other tables
        // only the items of lists must.
        const bool isStep = name == "GuildanceOrderFactory" || name == "GuildanceConditionFactory";
        if (!isStep && name != "GuildanceFactory" && name != "GuideFactory" && name != "GuideOrderFactory") return;
        _table = &table;
        for (XmlElement row = table.FirstRow(); row; row = row.Next()) {
            _kind = table.factory->GetMod(row.Child("mod").InnerText());
            if (_kind == nullptr) continue;  // another check names it
            CheckArguments(row, 0, static_cast<std::int32_t>(_kind->Layout().Columns().size()), isStep);
            // The helpers below use `_assets` without asking, so this line has to stay before
            // them.
            if (!_assets) continue;
            CheckTriggers(row.Child("triggerPanelName"));
            CheckHandler(row.Child("panel"), row.Child("handler"));
            CheckWidget(row.Child("panelName"), row.Child("nodeName"));
            if (_kind->name == "等待动画") CheckKey(row.Child("key"));
            if (_kind->name != "设置场景对象") continue;
            CheckObject(row.Child("parentName"));
            CheckObject(row.Child("name"));
        }
    }

    TableCheck::Report report;

private:
    // An item of a list always needs its references.
    void CheckArguments(XmlElement element, std::int32_t first, std::int32_t end, bool isNeeded) {
        const KindLayout& layout = _kind->Layout();
        // The columns of a list's items follow the list's own, up to its end. A list at 4 with end
        // 7 has its items checked against 5 and 6 by the inner call.
        for (std::int32_t number = first; number < end; number = layout.NextAfter(number)) {
            const KindLayout::Column& column = layout.Columns()[static_cast<std::size_t>(number)];
            const ModPropertyVO& property = *column.property;
            const XmlElement cell = element.Child(property.name);
            if (property.IsList()) {
                for (XmlElement item = cell ? cell.FirstChild() : cell; item; item = item.Next()) {
                    CheckArguments(item, number + 1, column.end, true);
                }
            } else if (isNeeded && IsArgument(column) && (!cell || cell.InnerText().empty()) &&
                       std::ranges::count(optionalArguments, std::pair(_kind->name.View(), property.name.View())) ==
                           0) {
                const std::string target = property.arg0.IsNull() ? "" : " of " + TextOf(property.arg0).Str();
                report.faults.push_back(
                    Format("{0}: {1} has no {2}, expected {3}", _table->Place(element), _kind->name, property.name,
                           property.type == PropertyType::Factory ? "the id of a row" + target : "an asset's path"));
            }
        }
    }

    void CheckTriggers(XmlElement cell) {
        if (!cell) return;
        const std::string urls = cell.InnerText();
        // A#B names two panels. The results are dropped, since FindPanel itself reports what it
        // can't find.
        for (const std::string_view url : Split(urls, "#")) FindPanel(cell, url);
    }

    void CheckHandler(XmlElement panelCell, XmlElement handlerCell) {
        const GameObject* panel = panelCell ? FindPanel(panelCell, panelCell.InnerText()) : nullptr;
        // FindPanel has reported a missing panel by now, so its handler doesn't get a second
        // fault.
        if (panel == nullptr || !handlerCell) return;
        // The views in the call below are made from these strings, so the vector has to outlive
        // it.
        const std::vector<String> handlers = ui::CollectCallBackNames(*panel);
        ExpectOneOf(handlerCell, handlerCell.InnerText(), "a handler that the panel's buttons call",
                    {handlers.begin(), handlers.end()});
    }

    // `panelCell` has the name of the panel's object. Without one, the widget is on the battle's screen.
    void CheckWidget(XmlElement panelCell, XmlElement nodeCell) {
        if (!nodeCell) return;
        const std::string name = panelCell ? panelCell.InnerText() : "";
        const std::vector<std::string_view> urls = Templates();
        // The cell has only the object's name, so it's compared with the last part of each
        // template's path: UIShop finds UI/Shop/UIShop, and the first match wins. A name without a
        // match is tried as it is, so that FindPanel reports it.
        const auto url = std::ranges::find(urls, name, FileNameOf);
        const GameObject* panel = name.empty()        ? FindPanel(nodeCell, battleScreen)
                                  : url != urls.end() ? FindPanel(panelCell, *url)
                                                      : FindPanel(panelCell, name);
        if (panel == nullptr) return;
        std::vector<std::string> paths;
        CollectPaths(panel->GetTransform(), "", paths);
        ExpectOneOf(nodeCell, nodeCell.InnerText(), "the path of an object in the panel", {paths.begin(), paths.end()});
    }

    void CheckKey(XmlElement cell) {
        if (!cell) return;
        const auto& keys = Names().animationKeys;
        ExpectOneOf(cell, cell.InnerText(), "a key that an animation triggers", {keys.begin(), keys.end()});
    }

    // The cell has an object's name or path.
    void CheckObject(XmlElement cell) {
        const std::string path = cell ? cell.InnerText() : "";
        const auto& objects = Names().objects;
        // Each part of a path is looked up by itself, so Root/Item(Clone) needs a Root and an Item
        // somewhere, not one inside the other. Empty parts, as from a leading slash, are passed
        // over.
        for (std::string_view name : Split(path, "/")) {
            if (name.ends_with(copySuffix)) name.remove_suffix(copySuffix.size());
            if (name.empty() || objects.contains(name)) continue;
            report.warnings.push_back(
                Format("{0}: no scene or template has an object \"{1}\"{2}", _table->Place(cell), name,
                       DidYouMean(name, std::vector<std::string_view>(objects.begin(), objects.end()))));
        }
    }

    const PackedNames& Names() {
        // Reading every JSON asset of the bundles happens once, and only if a row needs the names.
        if (_names) return *_names;
        _names.emplace();
        for (const engine::AssetBundle* bundle : _assets->Bundles()) {
            for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) {
                if (engine::AssetFormats::Get().IsJson(entry.path)) _names->Add(ReadJson(bundle->File().Read(entry)));
            }
        }
        return *_names;
    }

    std::vector<std::string_view> Templates() const {
        std::vector<std::string_view> urls;
        for (const engine::AssetBundle* bundle : _assets->Bundles()) {
            for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) {
                // The extension is cut off because the tables write panels without it, and
                // FindPanel appends it again.
                if (entry.path.starts_with("UI/") && entry.path.ends_with(templateSuffix))
                    urls.push_back(WithoutExtension(entry.path));
            }
        }
        return urls;
    }

    // Reports a missing panel and returns null.
    const GameObject* FindPanel(XmlElement cell, std::string_view url) {
        // The cast relies on the lookup asking for a GameObject.
        const auto* panel = static_cast<const GameObject*>(
            _assets->Find(std::string(url).append(templateSuffix), ClassIn(slotOf<GameObject>)));
        if (panel == nullptr) ExpectOneOf(cell, url, "a panel's template", Templates());
        return panel;
    }

    void ExpectOneOf(XmlElement cell, std::string_view written, std::string_view expected,
                     const std::vector<std::string_view>& names) {
        if (std::ranges::count(names, written) > 0) return;
        report.faults.push_back(Format("{0}: \"{1}\" stands there, expected {2}{3}", _table->Place(cell), written,
                                       expected, DidYouMean(written, names)));
    }

    // Packing has already reported the mistakes in templates.
    const SilentConsole _silence;
    // Declared after `_silence`, so the bundles are closed while it still holds.
    std::optional<PackedAssets> _assets;
    std::optional<PackedNames> _names;  // read on first use
    // Run sets this and `_kind` before it calls a helper. They point at the current table and the
    // kind of its current row.
    const TableCheck::Table* _table = nullptr;
    const ModVO* _kind = nullptr;
};

}  // namespace

TableCheck::Report CheckGuides(std::span<const TableCheck::Table> tables, const std::string& assetFolder) {
    // One object serves all tables, so the bundles are opened once and the names are read at most
    // once.
    GuideCheck check(assetFolder);
    for (const TableCheck::Table& table : tables) check.Run(table);
    // A member of a local object isn't moved by itself, so without std::move the report would be
    // copied.
    return std::move(check.report);
}

}  // namespace rail
