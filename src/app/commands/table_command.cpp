#include "app/commands/table_command.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <span>
#include <vector>

#include "app/commands/guide_check.h"
#include "app/commands/row_check.h"
#include "app/commands/story_check.h"
#include "app/commands/translated_texts.h"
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

constexpr std::string_view translatedTexts = "ConfigLanguage";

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
    const XmlSource table(ReadFile(from), ShortPath(from));
    const std::vector<std::byte> bytes = from.stem() == translatedTexts
                                             ? CompileTranslatedTexts(table)
                                             : TableConverter::ToBinary(known.Find(from), table.content);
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

// A file that can't be read is a fault, and its table stays empty, so that the mistakes in the others are found too.
std::vector<TableCheck::Table> ReadTables(const KnownTables& known, const std::vector<fs::path>& files,
                                          std::vector<std::string>& faults) {
    std::vector<TableCheck::Table> tables;
    for (const fs::path& path : files) {
        try {
            const FactoryBase& factory = known.Find(path);
            TableCheck::Table& table = tables.emplace_back();
            table.factory = &factory;
            static_cast<XmlSource&>(table) = XmlSource(ReadFile(path), ShortPath(path));
        } catch (const Exception& error) {
            faults.push_back(error.Message());
        }
    }
    return tables;
}

// Throws one exception that lists all faults. The assets are beside the folder of tables, their bundles and the scripts
// in the package folder. If one of these folders is missing, references to it aren't checked.
void CheckTables(const KnownTables& known, const std::vector<fs::path>& files, const fs::path& folder,
                 const fs::path& packageFolder) {
    TableCheck::Report report;
    const std::vector<TableCheck::Table> tables = ReadTables(known, files, report.faults);
    const fs::path assetFolder = folder.parent_path() / "Res";
    TableCheck check(tables, FindAssets(assetFolder));
    report.Add(check.Run());
    report.Add(CheckRows(tables, check, assetFolder));
    report.Add(CheckStories(tables, check, ShortPath(assetFolder), packageFolder / "Script"));
    report.Add(CheckGuides(tables, packageFolder / "Asset"));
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
    if (files.empty()) throw MissingKeyException(Format("{0} contains no .xml tables", from));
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
