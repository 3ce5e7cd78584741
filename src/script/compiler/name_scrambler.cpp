#include "script/compiler/name_scrambler.h"

#include <algorithm>

#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "core/util/one_instance.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_error.h"

namespace rail::gs {

namespace {

enum class NameRule : std::uint8_t {
    Name,
    ClassPath,       // parts that the dictionary lacks stay
    NameOrClass,     // a class path if it has a dot
    NameOrVariable,  // as `NameOrClass` if it starts with a variable, such as "$v.a", else a name
    MemberPath,      // every part must be in the dictionary
};

// Maps the string operands from position `first` to `last` of the commands from `from` to `to`.
struct OperandRule {
    Command from, to;
    NameRule rule;
    int first;
    int last = first;  // negative: counted from the end, -1 being the last operand
    int step = 1;
};

using enum Enum_GSCmd;
using enum NameRule;
constexpr OperandRule operandRules[] = {
    {getAndSet3, getAndSetN, NameOrClass, 2},
    {getAndSet3, getAndSetN, Name, 3, -1},
    {setN, setN, NameOrVariable, 1, -2},
    {set3, set3, NameOrVariable, 1, -2},
    {selfaddN, selfmodN, NameOrVariable, 1, -2},
    {get2, get2, NameOrClass, 1},
    {get3, getN, Name, 1, -1},
    {getCAndSet2, getCAndSetN, NameOrClass, 1},
    {getCAndSet2, getCAndSetN, Name, 2, -1},
    {instanceOf2, instanceOf2, NameOrClass, 1},
    {as2, as2, NameOrClass, 1},
    {as1, as1, NameOrClass, 0},
    {instanceOf1, instanceOf1, NameOrClass, 0},
    {getp2, getcN, NameOrClass, 0},
    {getp2, getcN, Name, 1, -1},
    {getField1, getFieldN, NameOrClass, 0},
    {getField1, getFieldN, Name, 1, -1},
    {setField0, setFieldN, NameOrClass, 0},
    {setField0, setFieldN, Name, 1, -2},
    {setpN, setpN, NameOrClass, 0},
    {setpN, setpN, Name, 2, -1, 2},
    {setp2, setp2, MemberPath, 0},
    {cgf1, setGameValue2, MemberPath, 0},
    {callField1, callFieldN, MemberPath, 0},
    {callWith2, callWithN, MemberPath, 1},
    {getc1, getc1, ClassPath, 0},
    {callGlobalFunction1, callGlobalFunctionN, ClassPath, 0},
    {new1, new9, ClassPath, 0},
    {callStaticFunctionN, callStaticFunctionN, ClassPath, 0},
    {callStaticFunctionN, callStaticFunctionN, Name, 1},
    {callWithField2, callWithFieldN, Name, 0, 1},
};

bool IsListed(const std::vector<String>& names, std::string_view name) {
    return std::ranges::any_of(names, [&](const String& listed) { return listed == name; });
}

String MapDottedParts(const GSEncrypter& names, const String& path, bool allowMissing) {
    std::string mapped;
    for (const std::string_view part : Split(path.View(), "."))
        mapped += "." + names.encryptString(part, allowMissing).Str();
    return mapped.substr(1);
}

class LineScrambler {
public:
    LineScrambler(const GSEncrypter& names, Line& line) : _names(names), _line(line) {}

    void Run() {
        for (Operand& operand : _line.operands) MapKeysOf(operand);
        for (const OperandRule& row : operandRules) {
            if (_line.code < row.from || _line.code > row.to) continue;
            const int last = row.last < 0 ? static_cast<int>(_line.operands.size()) + row.last : row.last;
            for (int position = row.first; position <= last; position += row.step) Map(position, row.rule);
        }
        if (_line.code == getp1) MapRegisterMember();
        if (_line.code == cpuExec0) MapCpuLine();
        if (_line.code == intN && (StringAt(0) == "callNativeMethod" || StringAt(0) == "callProtoMethod")) {
            Map(1, Name);
            Map(2, Name);
        }
    }

private:
    String StringAt(int position) const {  // null for anything but a string constant
        const Value* constant = _line.ConstantAt(static_cast<std::size_t>(position));
        return constant != nullptr && constant->Kind() == ValueKind::Text ? constant->Text() : String();
    }

    void Map(int position, NameRule rule) {
        const String name = StringAt(position);
        if (name.IsNull()) return;
        if (rule == NameOrVariable) rule = name.View().starts_with('$') ? NameOrClass : Name;
        if (rule == NameOrClass) rule = name.View().find('.') == std::string_view::npos ? Name : ClassPath;
        _line.operands[static_cast<std::size_t>(position)] =
            Value(rule == Name        ? _names.encryptString(name)
                  : rule == ClassPath ? _names.encryptClass(name)
                                      : MapDottedParts(_names, name, false));
    }

    void MapKeysOf(Operand& operand) const {
        if (auto* path = std::get_if<Path>(&operand)) MapKeys(*path);
        if (auto* formula = std::get_if<Formula>(&operand)) {
            for (FormulaStep& step : *formula) MapKeys(step.path);
        }
    }

    void MapKeys(Path& path) const {
        for (Value& key : path.keys) {
            if (key.Kind() == ValueKind::Text) key = _names.encryptString(key.Text());
        }
    }

    // The register may hold an object with scrambled names or plain data, so the line keeps both names.
    void MapRegisterMember() {
        const String name = StringAt(0);
        if (name.IsNull() || name.View().starts_with('$')) return;
        _line.code = getpbetween2;
        _line.operands = {Value(_names.encryptString(name)), Value(name)};
    }

    void MapCpuLine() {
        if (EqualsIgnoringCase(StringAt(0), "getcfrom")) return Map(2, ClassPath);
        const Value* list = EqualsIgnoringCase(StringAt(0), "enc") ? _line.ConstantAt(1) : nullptr;
        const Collection* parts = list == nullptr ? nullptr : list->GetCollection();
        if (parts == nullptr) return;
        std::string joined;
        for (std::size_t i = 0; i < parts->Count(); ++i) {
            joined += (i == 0 ? "" : ".") + _names.encryptString(TextOf(parts->At(i))).Str();
        }
        _line.code = get1;
        _line.operands = {Value(joined)};
    }

    const GSEncrypter& _names;
    Line& _line;
};

}  // namespace

GSEncrypter& GSEncrypter::getInstance() { return OneInstance<GSEncrypter>::Get(); }

void GSEncrypter::setStrategy(std::vector<String> packages, std::vector<String> classes, std::vector<String> strings) {
    globalNoEncryptPackages = std::move(packages);
    globalNoEncryptClasses = std::move(classes);
    globalNoEncryptStrings = std::move(strings);
}

Shared<Script> GSEncrypter::encryptScript(const Shared<Script>& script, const Shared<as3r::AS3DynamicObject>& newEncDic,
                                          bool encryptLabels) {
    if (script->encrypted) {
        as3r::TZKRLogDebugger::CLog(script->name.Str() + "已被加密过");
        return script;
    }
    as3r::TZKRLogDebugger::CLog("正在对" + script->name.Str() + "进行变量加密");
    if (newEncDic != nullptr) {
        as3r::TZKRLogDebugger::CLog("有新的newEncDic赋值给encDic");
        encDic = newEncDic;
    }

    NameTable labels;
    for (const auto& [name, line] : script->labels) labels.Set(encryptLabels ? encryptString(name) : name, line);
    std::vector<Line> lines = script->Lines();
    for (Line& line : lines) {
        if (!IsListed(line.comment, "[noEncrypt]")) LineScrambler(*this, line).Run();
    }
    script->labels = std::move(labels);
    script->SetLines(std::move(lines));
    script->encrypted = true;
    return script;
}

String GSEncrypter::encryptString(const String& name, bool allowMissing) const {
    const bool isReserved = name == "hasOwnProperty" || name == "prototype" || name == "toString";
    if (isReserved || name.View().starts_with('$') || TryParse<double>(name).has_value()) return name;
    const Value mapped = encDic == nullptr ? Value() : encDic->Find(Value(name));
    if (!mapped.IsNull() && !mapped.IsUndefined()) return TextOf(mapped);
    if (allowMissing || IsListed(globalNoEncryptStrings, name)) return name;
    throw as3r::Error("无法加密字符串" + name.Str() + "，字典中尚不存在此字符串对应值，推荐先运行加密程序再试");
}

String GSEncrypter::encryptClass(const String& path) const {
    const std::string_view package = path.View().substr(0, path.View().find('.'));
    if (IsListed(globalNoEncryptClasses, path) || IsListed(globalNoEncryptPackages, package)) return path;
    return MapDottedParts(*this, path, true);
}

}  // namespace rail::gs
