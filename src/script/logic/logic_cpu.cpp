/*
 * Carries out the script commands that run Lua or apply table rows. Pushed entries pile up until
 * "applyProduction" takes them all and looks up the row. A logic row runs as a node inside the
 * current context, and nodes are kept by row id for reuse. Other rows go to
 * ApplySpecificFactoryProduction, as a changed copy if entries were pushed. Either way the result
 * lands in the context's register.
 */
#include "script/logic/logic_cpu.h"

#include "base/registry/class.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/framework/factory_order.h"
#include "engine/lua/environment.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail::logic {

namespace {

// A name that the record's class lacks is ignored. For a FactoryOrder field, the text is the row
// id as a whole number.
void SetFieldFromText(CABase& record, std::string_view name, const String& text) {
    const Field* field = record.GetClass().FindField(name);
    if (field == nullptr) return;
    if (field->type == &typeOf<FactoryOrder>) {
        return field->Set(&record, Convert<FactoryOrder>::Box(FactoryOrder(Parse<std::int32_t>(text))));
    }
    const ValueKind kind = field->type->kind;
    // The range test relies on the order of ValueKind: kinds from Bool to Double are converted
    // from text, and others receive the text as it is.
    field->Set(&record, kind >= ValueKind::Bool && kind <= ValueKind::Double ? ConvertTo(kind, text) : Value(text));
}

}  // namespace

LogicCpu::LogicCpu() = default;
LogicCpu::~LogicCpu() { LogicCpu::destroy(); }

Value LogicCpu::exec(gs::Arguments args) {
    constexpr std::size_t mostPushed = 64;
    const std::string_view command = args[0].TextView();
    if (command == "clearConsole") return {};
    if (command == "doString") {
        const std::vector<Value> results = CBus::Instance().luaEnv().DoString(TextOf(args[1]), "chunk");
        return results.empty() ? Value() : results.front();
    }
    if (command == "pushParam" || command == "pushProperty") {
        _pushed.push_back(args[1]);
        if (command == "pushProperty") _pushed.push_back(args[2]);
        // The limit counts values, not commands. A property takes two, so 32 properties fit and
        // the 33rd makes 66 and throws. The list is cleared first, so the next command starts
        // empty.
        if (_pushed.size() <= mostPushed) return {};
        _pushed.clear();
        throw OutOfRangeException(Format("a script pushed more than {0} entries", mostPushed));
    }
    if (command != "applyProduction") return CSharpGSCpuBase::exec(args);
    // Emptied before the row runs, so that scripts it starts on this CPU push into a fresh list
    // and a failure leaves nothing behind.
    const std::vector<Value> entries = std::exchange(_pushed, {});
    if (!args[1].Holds<std::int32_t>())
        throw InvalidCastException("applyProduction needs a row id, not " + Describe(args[1]));
    return ApplyProduction(static_cast<std::int32_t>(args[1].Integer()), entries);
}

void LogicCpu::destroy() {
    _pushed.clear();
    for (const auto& [id, node] : std::exchange(_logicBuffer, {})) {
        // A node that has already gone back to the pool must not be recycled again, and none is
        // returned while the bus is missing or clearing.
        if (node && !node->isRecycled && CBus::HasInstance() && !CBus::Instance().IsClearing) node->Recycle();
    }
    CSharpGSCpuBase::destroy();
}

Value LogicCpu::ApplyProduction(std::int32_t id, std::span<const Value> entries) {
    // Holds the run while the row is applied, since `context` may be pointed at another one
    // meanwhile. A context must be set before this call.
    const Shared<LogicContext> run(&*context);
    CABase* record = CBus::Instance().GetCA(id);
    if (record == nullptr) return run->reg;
    if (record->factory->alias == "LogicFactory") return run->reg = ApplyLogic(*record, entries, *run);

    // The entries change a clone, so the table's own row keeps its values for later uses.
    std::unique_ptr<CABase> changed = entries.empty() ? nullptr : record->factory->CloneCA(*record, false);
    // An entry without a partner sets no field: three entries make one pair, and the third is
    // passed on below as the extra value.
    for (std::size_t i = 0; i + 1 < entries.size(); i += 2)
        SetFieldFromText(*changed, TextOf(entries[i]), TextOf(entries[i + 1]));
    CABase& applied = changed == nullptr ? *record : CBus::Instance().Get<LogicManager>().Keep(std::move(changed));
    // Remembered because a nested run may leave the CPU set to another machine.
    const Ref<gs::GSVirtualMachine> machine = getVM();
    run->reg = ApplySpecificFactoryProduction(applied, entries.size() > 2 ? entries[2] : Value());
    // The row may have started another run with this CPU.
    context = run.Get();
    setVM(machine.Get());
    return run->reg;
}

Value LogicCpu::ApplySpecificFactoryProduction(CABase& record, const Value&) {
    throw NotSupportedException(
        Format("当前GSCpu（{0}）没有对类型{1}的处理方式，请切换到正确的Cpu调试，或在派生类中实现逻辑",
               GetClass().ShortName(), record.factory->alias));
}

// The node gets ten parameters however few were pushed: with two entries, slots 2 to 9 keep their
// default String. Entries must be text or null, because they are expressions for the node to
// evaluate.
Value LogicCpu::ApplyLogic(const CABase& record, std::span<const Value> entries, LogicContext& run) {
    constexpr std::size_t parameterCount = 10;
    if (entries.size() > parameterCount) {
        throw OutOfRangeException(
            Format("{0} got {1} parameters, more than {2}", record.DebugName(), entries.size(), parameterCount));
    }
    std::vector<String> parameters(parameterCount);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        if (!entries[i].IsNull() && entries[i].Kind() != ValueKind::Text) {
            throw InvalidCastException(
                Format("parameter {0} of {1} is {2}, not a string", i, record.DebugName(), Describe(entries[i])));
        }
        parameters[i] = TextOf(entries[i]);
    }
    Ref<LogicBase>& cached = _logicBuffer[record.id];
    if (!cached || cached->isRecycled) cached = record.factory->Produce<LogicBase>(record.id);
    // A copy, because the node may apply further rows through this CPU. These add to the buffer,
    // and `cached` refers to an entry inside it.
    const Ref<LogicBase> node = cached;
    return node->ExecuteInner(run, parameters);
}

}  // namespace rail::logic
