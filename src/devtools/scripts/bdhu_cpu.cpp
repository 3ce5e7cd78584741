#include "devtools/scripts/bdhu_cpu.h"

#include <algorithm>

#include "base/registry/class_registry.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "devtools/dump/type_gc_tree_dump_command.h"
#include "devtools/simulator/zelt_air_manager_for_simulator.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/scene/transform.h"
#include "script/dynamic/wide_cast.h"

namespace rail {

namespace {

Value Logged(const std::string& text) {
    engine::Log::Info(text);
    return text;
}

Value _setBreakFlag(gs::Arguments) {
    BDHUManager::Instance()->SetBreakFlag();
    return {};
}

std::vector<Value> DumpRoots(gs::Arguments args) {
    if (args.Count() < 3) return {&CBus::Instance(), &OEF::Instance(), &GameSetting::Instance()};
    const Collection* list = args[1].GetCollection();
    if (list == nullptr) throw InvalidCastException("dump needs a list of roots, not " + Describe(args[1]));
    std::vector<Value> roots;
    list->EachItem([&](const Value& root) { roots.push_back(root); });
    return roots;
}

std::vector<std::string> TypeSummary(const TypeGCTreeDumpCommand& dump) {
    struct CalStruct {
        std::int32_t quotes, num;
        std::string_view typeName;
    };
    std::vector<CalStruct> rows;
    for (const auto& [type, quotes] : dump.quoteCalculator) {
        const std::int32_t* count = dump.instanceCalculator.Find(type);
        rows.push_back({.quotes = quotes, .num = count == nullptr ? 0 : *count, .typeName = type});
    }
    std::ranges::stable_sort(rows, std::greater(), &CalStruct::num);
    std::vector<std::string> lines;
    for (const CalStruct& row : rows) lines.push_back(Format("{0}\t{1}引\t{2}", row.num, row.quotes, row.typeName));
    return lines;
}

Value _dump(gs::Arguments args) {
    const Value& focus = args[args.Count() < 3 ? 1 : 2];
    TypeGCTreeDumpCommand dump;
    std::vector<std::string> lines = focus.Kind() == ValueKind::Text ? dump.Execute(DumpRoots(args), focus.TextView())
                                                                     : dump.Execute(DumpRoots(args), focus.GetClass());
    if (args.Count() == 1) lines = TypeSummary(dump);
    std::string text = dump.error;
    for (const std::string& line : lines) text += "\n" + line;
    return Logged(lines.empty() ? text + "\n" : text);
}

Value _dumpToFile(gs::Arguments args) {
    Value text = _dump(args);
    const std::string path = engine::Files::DesktopFolder() + "/log.txt";
    engine::Files::Write(path, text.TextView(), engine::Files::Flush::Later);
    engine::Files::OpenWithDefaultProgram(path);
    return text;
}

void ListChildren(const engine::GameObject& object, std::size_t depth, std::string& text) {
    if (!object.IsActiveSelf()) return;
    const engine::Transform& transform = object.GetTransform();
    for (int i = 0; i < transform.ChildCount(); ++i) {
        const engine::GameObject& child = transform.GetChild(i).Owner();
        text.append(depth, '\t').append(child.name.View()) += '\n';
        ListChildren(child, depth + 1, text);
    }
}

Value _logDisplayTree(gs::Arguments args) {
    std::string text;
    for (const auto& scene : engine::SceneManager::Get().Scenes()) {
        for (const auto& root : scene->Roots()) {
            if (!root->IsActiveSelf()) continue;
            text.append(root->name.View()) += '\n';
            if (as3r::WideCast::ToBoolean(args[1])) ListChildren(*root, 1, text);
        }
    }
    return Logged(text);
}

Value _connectZelt(gs::Arguments args) {
    if (args.Count() == 4) {
        const String devices = TextOf(args[3]);
        if (std::ranges::count(Split(devices, "|"), GameSetting::Instance().RandomUID().View()) == 0) return {};
    }
    auto& bridge = ZeltAirManagerForSimulator::Register();
    bridge.passLogLevel = 5;
    bridge.Connect(TextOf(args[1]), args.Count() > 2 ? TextOf(args[2]) : String());
    return &bridge;
}

constexpr std::pair<const char*, Value (*)(gs::Arguments)> patchCommands[] = {
    {"connectZelt", _connectZelt},     {"setBreakFlag", _setBreakFlag},
    {"override", _setBreakFlag},       {"dump", _dump},
    {"dumpToFile", _dumpToFile},       {"logDisplayTree", _logDisplayTree},
    {"logHierarchy", _logDisplayTree},
};

}  // namespace

BDHUCpu::BDHUCpu() {
    for (const auto& [word, command] : patchCommands) extensionDic.Set(word, command);
}

}  // namespace rail
