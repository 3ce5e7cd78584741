#include "app/commands/table_command.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <span>
#include <vector>

#include "app/commands/guide_check.h"
#include "app/commands/story_check.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_rows.h"
#include "data/manager/data_manager.h"
#include "data/manager/table_check.h"
#include "data/manager/table_converter.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"

namespace rail {

namespace {

namespace fs = std::filesystem;

// The game's table schemas, both generated and added by scripts.
class KnownTables {
public:
    KnownTables() {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<DataManager>());
        for (const DescriptionRows* description : AllDescriptions()) {
            for (const TableRows* table : description->tables) bus.RegFactory(table->factory, Make<FactoryBase>(table));
        }
        bus.luaEnv().AddLoader(LuaManager::ReadScript);
        bus.Get<DataManager>().RegFactoryProperty();
    }
    ~KnownTables() { CBus::Instance().Destroy(); }
    KnownTables(const KnownTables&) = delete;
    KnownTables& operator=(const KnownTables&) = delete;

    const FactoryBase& Find(const fs::path& file) const {
        const FactoryBase* factory = CBus::Instance().FindFactory(file.stem().string());
        if (factory == nullptr) throw MissingKeyException("no table matches the file name " + file.string());
        return *factory;
    }
};

std::string ReadFile(const fs::path& path) {
    auto content = FileTool::Read(path.string());
    if (!content) throw Exception("there is no file " + path.string());
    return std::move(*content);
}

// Relative to the current folder if it lies there.
std::string ShortPath(const fs::path& path) {
    const std::string near = path.lexically_proximate(fs::current_path()).string();
    return near.starts_with("..") ? path.string() : near;
}

void ConvertToBinary(const KnownTables& known, const fs::path& from, const fs::path& to) {
    const XmlDocument table(ReadFile(from), from.string());
    const std::vector<std::byte> bytes = TableConverter::ToBinary(known.Find(from), table);
    FileTool::Write(to.string(), {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

TableCheck::AssetPaths FindAssets(const fs::path& folder) {
    TableCheck::AssetPaths paths;
    if (!fs::is_directory(folder)) return paths;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        std::string path(WithoutExtension(entry.path().lexically_relative(folder).string()));
        paths.emplace(ToLowerAscii(path), path);
    }
    return paths;
}

// The scripts that the table of paragraphs names.
std::vector<std::string> CheckStories(std::span<const TableCheck::Table> tables, const TableCheck& check,
                                      const fs::path& assets, const fs::path& scripts) {
    const auto find = [&](std::string_view name) {
        return std::ranges::find_if(tables, [&](const auto& table) { return table.factory->alias == name; });
    };
    const auto paragraphs = find("ParagraphFactory"), plots = find("PlotFactory");
    std::vector<std::string> faults;
    if (paragraphs == tables.end() || plots == tables.end()) return faults;
    for (XmlElement row = paragraphs->FirstRow(); row; row = row.Next()) {
        const std::string path = row.Child("path").InnerText();
        const fs::path file = assets / (path + ".txt");
        if (path.empty() || !fs::exists(file)) continue;  // another check names what is missing
        std::ranges::move(CheckStory(ShortPath(file), ReadFile(file), *plots, check, scripts.string()),
                          std::back_inserter(faults));
    }
    return faults;
}

// Throws one exception that lists all files that can't be read as tables.
std::vector<TableCheck::Table> ReadTables(const KnownTables& known, const std::vector<fs::path>& files) {
    std::vector<TableCheck::Table> tables;
    std::string faults;
    for (const fs::path& path : files) {
        try {
            std::string file = ShortPath(path), text = ReadFile(path);
            XmlDocument content(text, file);
            tables.push_back({.file = std::move(file),
                              .factory = &known.Find(path),
                              .content = std::move(content),
                              .text = std::move(text)});
        } catch (const Exception& error) {
            faults += (faults.empty() ? "" : "\n") + error.Message();
        }
    }
    if (!faults.empty()) throw FormatException(faults);
    return tables;
}

// Throws one exception that lists all faults. The assets are beside the folder of tables, their bundles and the scripts
// in the package folder. If one of these folders is missing, references to it aren't checked.
void CheckTables(const KnownTables& known, const std::vector<fs::path>& files, const fs::path& folder,
                 const fs::path& packageFolder) {
    const std::vector<TableCheck::Table> tables = ReadTables(known, files);
    const fs::path assetFolder = folder.parent_path() / "Res";
    TableCheck check(tables, FindAssets(assetFolder));
    TableCheck::Report report = check.Run();
    std::ranges::move(CheckStories(tables, check, assetFolder, packageFolder / "Script"),
                      std::back_inserter(report.faults));
    TableCheck::Report guides = CheckGuides(tables, packageFolder / "Asset");
    std::ranges::move(guides.faults, std::back_inserter(report.faults));
    std::ranges::move(guides.warnings, std::back_inserter(report.warnings));
    for (const std::string& warning : report.warnings) engine::Log::Warning(warning);
    if (report.faults.empty()) return;
    std::string all;
    for (const std::string& fault : report.faults) all += fault + '\n';
    throw FormatException(all + Format("{0} faults in {1}", report.faults.size(), folder.string()));
}

void ConvertToXml(const fs::path& from, const fs::path& to) {
    const std::string content = ReadFile(from);
    const auto bytes = std::as_bytes(std::span(content));
    FileTool::Write(to.string(), TableConverter::ToXml(*FactoryData::FromBinary({bytes.begin(), bytes.end()})).Text());
}

}  // namespace

void ConvertTables(const std::string& from, const std::string& to) {
    const fs::path source = fs::absolute(from), target = fs::absolute(to);
    if (target.extension() == ".xml") return ConvertToXml(source, target);
    const KnownTables known;
    if (!fs::is_directory(source)) return ConvertToBinary(known, source, target);
    std::vector<fs::path> files;
    for (const fs::directory_entry& file : fs::directory_iterator(source)) {
        if (file.path().extension() == ".xml") files.push_back(file.path());
    }
    std::ranges::sort(files);
    CheckTables(known, files, source, target.parent_path());
    for (const fs::path& file : files) ConvertToBinary(known, file, target / file.stem().concat(".bin"));
}

int RunTableCommand(std::span<char* const> arguments) {
    if (arguments.size() != 2) {
        std::fputs(
            "table FROM TO: one of them ends in .xml, the other in .bin; or a folder of .xml tables, and the one for "
            "their .bin form\n",
            stderr);
        return 2;
    }
    const engine::Engine engine;
    try {
        ConvertTables(arguments[0], arguments[1]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
