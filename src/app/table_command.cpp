/*
 * Converts a table between XML text and its binary form and turns the outcome into an exit code.
 * The command checks the argument count, creates the engine and hands both paths to the
 * conversion, whose errors come back as exceptions and are printed to stderr. Going to binary, the
 * source file's name picks the table layout; going to XML, no layout is looked up here.
 */
#include "app/table_command.h"

#include <cstdio>
#include <cstring>
#include <filesystem>

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "data/framework/factory_base.h"
#include "data/framework/record_rows.h"
#include "data/manager/table_converter.h"
#include "engine/engine.h"
#include "records/tables.h"

namespace rail {

namespace {

std::string ReadFile(const std::string& path) {
    auto content = FileTool::Read(path);
    if (!content) throw Exception("there is no file " + path);
    return std::move(*content);
}

// The file name without its folder and last extension is the key: data/ItemFactory.xml looks for
// ItemFactory, case included. The first match wins.
const TableRows& TableOf(const std::string& path) {
    const std::string name = std::filesystem::path(path).stem().string();
    for (const DescriptionRows* description : AllDescriptions()) {
        for (const TableRows* table : description->tables) {
            if (name == table->factory) return *table;
        }
    }
    throw MissingKeyException("no table is called " + name + ", as the file " + path + " says");
}

void ConvertFile(const std::string& from, const std::string& to) {
    const std::string content = ReadFile(from);
    // The target's ending alone chooses the direction, so a target without .bin takes the XML
    // branch.
    if (to.ends_with(".bin")) {
        const auto factory = Make<FactoryBase>(&TableOf(from));
        factory->InitRegProperty();
        // The conversion finishes before the write starts, so a source that can't be converted
        // leaves the target untouched.
        const std::vector<std::byte> table = TableConverter::ToBinary(*factory, XmlDocument(content, from));
        FileTool::Write(std::filesystem::absolute(to).string(), {reinterpret_cast<const char*>(table.data()), table.size()});
        return;
    }
    std::vector<std::byte> bytes(content.size());
    std::memcpy(bytes.data(), content.data(), content.size());
    const XmlDocument table = TableConverter::ToXml(*FactoryData::FromBinary(std::move(bytes)));
    FileTool::Write(std::filesystem::absolute(to).string(), table.Text());
}

}  // namespace

int RunTableCommand(std::span<char* const> arguments) {
    if (arguments.size() != 2) {
        std::fputs("table FROM TO: one of them ends in .xml, the other in .bin\n", stderr);
        return 2;
    }
    // Lives until the function returns and so spans the whole conversion.
    const engine::Engine engine;
    try {
        ConvertFile(arguments[0], arguments[1]);
        return 0;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
