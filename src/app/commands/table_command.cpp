#include "app/commands/table_command.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <iterator>
#include <span>
#include <vector>

#include "app/commands/guide_check.h"
#include "app/commands/packed_assets.h"
#include "app/commands/row_check.h"
#include "app/commands/story_check.h"
#include "app/commands/translated_texts.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/path.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_rows.h"
#include "data/manager/data_manager.h"
#include "data/manager/table_check.h"
#include "data/manager/table_converter.h"
#include "engine/assets/asset_bundle.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/platform/application.h"

namespace rail {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view translatedTexts = "ConfigLanguage";

// The game's table schemas, both generated and added by scripts.
class KnownTables {
public:
    explicit KnownTables(const fs::path& scriptFolder) {
        CBus& bus = CBus::Instance();
        bus.RegManager(Make<DataManager>());
        for (const DescriptionRows* description : AllDescriptions()) {
            for (const TableRows* table : description->tables) bus.RegFactory(table->factory, Make<FactoryBase>(table));
        }
        bus.luaEnv().AddLoader([scriptFolder](std::string_view module) {
            const auto script = FileTool::Read(Format("{0}/{1}.lua", scriptFolder.string(), module));
            return script ? String(*script) : String();
        });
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

std::vector<fs::path> TablesIn(const fs::path& folder) {
    std::vector<fs::path> files;
    for (const fs::directory_entry& file : fs::directory_iterator(folder)) {
        if (file.path().extension() == ".xml") files.push_back(file.path());
    }
    std::ranges::sort(files);
    return files;
}

// The sources in `folder`, and what an update brings already packed.
TableCheck::AssetPaths FindAssets(const fs::path& folder, const fs::path& bundleFolder) {
    TableCheck::AssetPaths paths;
    const auto add = [&](std::string_view path) {
        path = WithoutExtension(path);
        paths.emplace(ToLowerAscii(path), path);
    };
    if (!fs::is_directory(folder)) return paths;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        add(entry.path().lexically_relative(folder).string());
    }
    if (!fs::is_directory(bundleFolder)) return paths;
    const PackedAssets packed(bundleFolder);
    for (const engine::AssetBundle* bundle : packed.Bundles()) {
        for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) add(entry.path);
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

// The assets' bundles and the scripts are in the package folder. If one of the folders is missing, references to it
// aren't checked. Assets are looked up among their sources and in `updateBundles`, but not in the package's bundles,
// which may still hold deleted ones.
TableCheck::Report CheckTables(const KnownTables& known, const std::vector<fs::path>& files,
                               const fs::path& assetFolder, const fs::path& packageFolder,
                               const fs::path& updateBundles = {}) {
    TableCheck::Report report;
    const std::vector<TableCheck::Table> tables = ReadTables(known, files, report.faults);
    TableCheck check(tables, FindAssets(assetFolder, updateBundles));
    report.Add(check.Run());
    report.Add(CheckRows(tables, check, assetFolder));
    report.Add(CheckStories(tables, check, ShortPath(assetFolder), packageFolder / "Script"));
    report.Add(CheckGuides(tables, packageFolder / "Asset"));
    return report;
}

// Each of the update's tables replaces the packaged one whole. Returns only what that changes: the package's own
// mistakes are named when that is packed.
TableCheck::Report CheckUpdate(const KnownTables& known, const std::vector<fs::path>& files,
                               const fs::path& packageFolder, const fs::path& updateBundles) {
    const fs::path game = fs::path(engine::Application::Get().dataPath) / "GameRes";
    const std::vector<fs::path> packaged = TablesIn(game / "Config");
    std::vector<fs::path> all = files;
    std::ranges::copy_if(packaged, std::back_inserter(all), [&](const fs::path& table) {
        return std::ranges::count(files, table.filename(), &fs::path::filename) == 0;
    });
    TableCheck::Report report = CheckTables(known, all, game / "Res", packageFolder, updateBundles);
    const TableCheck::Report old = CheckTables(known, packaged, game / "Res", packageFolder, updateBundles);
    for (const auto lines : {&TableCheck::Report::faults, &TableCheck::Report::warnings}) {
        std::erase_if(report.*lines, [&](const auto& line) { return std::ranges::count(old.*lines, line) > 0; });
    }
    return report;
}

void ConvertToXml(const fs::path& from, const fs::path& to) {
    const std::string content = ReadFile(from);
    const auto bytes = std::as_bytes(std::span(content));
    FileTool::Write(to.string(), TableConverter::ToXml(*FactoryData::FromBinary({bytes.begin(), bytes.end()})).Text());
}

}  // namespace

void ConvertTables(const std::string& from, const std::string& to, const std::string& updatedPackage) {
    const fs::path source = fs::absolute(from), target = fs::absolute(to);
    if (target.extension() == ".xml") return ConvertToXml(source, target);
    const bool isUpdate = !updatedPackage.empty();
    const fs::path package = isUpdate ? updatedPackage : engine::Application::Get().streamingAssetsPath;
    const KnownTables known(package / "Script");
    if (!fs::is_directory(source)) return ConvertToBinary(known, source, target);
    const std::vector<fs::path> files = TablesIn(source);
    if (files.empty()) throw MissingKeyException(Format("{0} contains no .xml tables", from));
    const TableCheck::Report report =
        isUpdate ? CheckUpdate(known, files, package, target.parent_path() / "Asset")
                 : CheckTables(known, files, source.parent_path() / "Res", target.parent_path());
    for (const std::string& warning : report.warnings) engine::Log::Warning(warning);
    if (!report.faults.empty()) {
        std::string all;
        for (const std::string& fault : report.faults) all += fault + '\n';
        throw FormatException(all + Format("{0} faults in {1}{2}", report.faults.size(), source.string(),
                                           isUpdate ? ", whose tables replace the packaged ones whole" : ""));
    }
    for (const fs::path& file : files) ConvertToBinary(known, file, target / file.stem().concat(".bin"));
}

int RunTableCommand(std::span<char* const> arguments) {
    if (arguments.size() != 2 && arguments.size() != 3) {
        std::fputs(
            "table FROM TO: one of them ends in .xml, the other in .bin; or a folder of .xml tables, and the one for "
            "their .bin form. For those of a hot update, add the package folder as the update changes it\n",
            stderr);
        return 2;
    }
    const engine::Engine engine;
    try {
        ConvertTables(arguments[0], arguments[1], arguments.size() == 3 ? arguments[2] : "");
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
