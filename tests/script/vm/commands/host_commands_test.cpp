/*
 * Runs short scripts against script objects and a described C++ class and compares what each
 * leaves behind. In a row, "|" parts the commands, and the expectation gives the type and text of
 * the result, or "!" and an exception. Values pass from command to command through a register,
 * which "get" fills and many commands use when an operand is left out. The rows of one Check share
 * the coach given as $this, so a field written by one row is still changed for the rows after it.
 */
#include "base/registry/class_builder.h"
#include "tests/script/vm/script_test.h"

// Commands that reach the members of script objects and host objects, and the built-ins of the CPU.
namespace rail::gs {
namespace {

// Holds the one inherited field, so that reading wheels from a coach has to reach the description
// of the base class.
class HostVehicle : public Object {
public:
    std::int32_t wheels = 8;
};

class HostCoach : public HostVehicle {
public:
    explicit HostCoach(std::int32_t givenSeats = 40) : seats(givenSeats) {}

    // Eight different digits make a lost or swapped argument visible: 1 to 8 must come back as
    // 12345678 from each form of call.
    std::string Join(int a, int b, int c, int d, int e, int f, int g, int h) const {
        return Format("{0}{1}{2}{3}{4}{5}{6}{7}", a, b, c, d, e, f, g, h);
    }
    // Takes a double and an int32, so that integer arguments from a script have to be converted
    // for the first parameter: 2 and 3 give double 6.
    double Scale(double value, std::int32_t by) const { return value * by; }
    std::string PickOne(std::int32_t) const { return "one"; }
    std::string PickTwo(std::int32_t, const String&) const { return "two"; }
    static std::int32_t Twice(std::int32_t value) { return 2 * value; }
    static void Remember(std::int32_t value) { remembered = value; }

    std::int32_t seats;
    Value tag;
    // Points back to the coach itself, so a path through next of whatever length ends at the same
    // object, and a write to $this.next.tag shows in $this.tag. A copied coach would still point
    // to the one it was copied from.
    HostCoach* next = this;
    // Static, so the value outlives a test; the row that reads it calls Remember first.
    static inline std::int32_t remembered = 0;
};

void DescribeHostCoach(ClassRegistry& classes) {
    classes.Add<HostVehicle>("Test.HostVehicle").Field("wheels", &HostVehicle::wheels);
    // Default arguments are not part of a C++ function's type, so 40 for the constructor and 10
    // for Scale are given again here. The two functions under the name Pick are told apart by
    // their number of parameters.
    classes.Add<HostCoach, HostVehicle>("Test.HostCoach")
        .Constructor<std::int32_t>({40})
        .Field("seats", &HostCoach::seats)
        .Field("tag", &HostCoach::tag)
        .Field("next", &HostCoach::next)
        .StaticField("remembered", &HostCoach::remembered)
        .Method("Join", &HostCoach::Join)
        .Method("Scale", &HostCoach::Scale, {10})
        .Method("Pick", &HostCoach::PickOne)
        .Method("Pick", &HostCoach::PickTwo)
        .Static("Twice", &HostCoach::Twice)
        .Static("Remember", &HostCoach::Remember);
}

class HostCommands : public ScriptTest {
protected:
    // The fixture is built anew for each test, so Include receives the same function repeatedly
    // and has to accept that.
    HostCommands() { ClassRegistry::Get().Include(DescribeHostCoach); }

    Shared<HostCoach> coach = MakeShared<HostCoach>();
};

// A missing member throws on a host instance, but gives undefined on a script object or a class;
// getpBetween goes on to its next name instead. Count reads the number of entries, 3, even where
// an entry of that name holds 5. In the array row, element 1 is 6 and the length 3, hence 9. The
// loop swaps $p and $q after each pass, so $p.b reads 2, 3, 2.
TEST_F(HostCommands, MembersAreReadFromEveryKindOfStart) {
    Check(
        {
            {"get $this.seats", "int32 40"},
            {"get $this next next wheels", "int32 8"},
            {"getField next seats => $x|ret $x", "int32 40"},
            {"get $this|getp next seats", "int32 40"},
            {"get $this|getpBetween missing wheels", "int32 8"},
            {"get $this.missing", "!MissingKeyException"},
            {"createObj a 1|getp b", "undefined"},
            {"createObj Count 5 a 1 b => $o|ret $o.Count", "int32 3"},
            {"createArray 5 6 7 => $a|set $i 1|get $a $i|add $a.length", "int32 9"},
            {"getc No.Such", "null"},
            {"getc No.Such x", "!NullReferenceException"},
            {"getc Test.HostCoach missing => $x", "undefined"},
            // One line meets objects whose entries stand in different places.
            {"createObj a 1 b 2 => $p|createObj b 3 => $q|set $s \"\"|loop 3|selfAdd $s $p.b|mset $p $q $q "
             "$p|endLoop|ret $s",
             "text 232"},
        },
        coach);
}

// The add at the end of a row joins the register to the stored tag, which shows whether the write
// replaced the register. A path of one key does so ("vv"), as does setField with a value; separate
// keys and longer paths keep the old "r". Without a value, setField stores the register. In the
// decp row, n goes from 7 to 8 and back, and register plus field make 14. Deleting an absent key
// from a script object passes quietly.
TEST_F(HostCommands, WritesDifferInWhatTheyLeaveInTheRegister) {
    Check(
        {
            {"get r|set $this tag v|add $this.tag", "text rv"},
            {"get r|set $this next tag w|add $this.tag", "text rw"},
            {"get r|set $this.tag v|add $this.tag", "text vv"},
            {"get r|set $this.next.tag w|add $this.tag", "text rw"},
            {"get r|set $this.next.tag $reg|add $this.tag", "text rr"},
            {"set $k tag|get k|set $this $k $reg|add $this.tag", "text kk"},
            {"get r|setField tag|add $this.tag", "text rr"},
            {"get r|setField next tag v|add $this.tag", "text vv"},
            {"createObj|setp a 1 b", "object (a, 1) | (b, null)"},
            {"createObj n \"7\" => $o|selfAdd $o n 10", "text 710"},
            {"createObj n 7 => $o|selfMod $o n 4", "object (n, 3)"},
            {"createObj n 7 => $o|inc $o n|get $o|decp n|add $o.n", "int32 14"},
            {"createObj a 1 b 2 c 3 => $i|createObj i $i => $o|delete $o i a|delete $o.i.b|get $i|delete x",
             "object (c, 3)"},
            {"delete $this seats", "!InvalidCastException"},
        },
        coach);
}

// A lone number given to createArray is its element, not its length. For createVector the first
// number is the length and the rest fill from the front, the remainder staying zero: 3 and 7 give
// 7,0,0, while a value for length 0 is out of range. An int32 is not converted for a vector of
// Number.
TEST_F(HostCommands, ObjectsAreConstructed) {
    Check({
        {"new Test.HostCoach|getp seats", "int32 40"},
        {"getc Test.HostCoach|construct 7|getp seats", "int32 7"},
        {"new No.Such", "!MissingKeyException"},
        {"get 5|construct", "!InvalidCastException"},
        {"createArray 5", "object 5"},
        {"createVector int 3 7 => $v|$v.join \",\"", "text 7,0,0"},
        {"createVector int 0 7", "!OutOfRangeException"},
        {"createVector Number 1 7", "!InvalidCastException"},
        {"createVector Test.HostCoach 2|getp length", "int32 2"},
        {"createRegExp a g => $r|$r.Replace banana o", "text bonono"},
    });
}

// Scale with 2 alone uses the described default: 2 * 10 = 20. A null for its double parameter
// becomes NaN, but surplus arguments throw. Pick is chosen by argument count, 1 for "one" and 2
// for "two". With ten arguments csf raises no error and leaves the register as it was. The row for
// a null target also fixes the wording of the message.
TEST_F(HostCommands, MethodsAreCalledOnEveryKindOfTarget) {
    Check(
        {
            {"get $this|.Scale 2", "double 20"},
            {"get $this|.Scale 2 3 4", "!ParameterCountException"},
            {"$this.next.Pick 1 b", "text two"},
            {"callField Scale $null 3", "double NaN"},
            {"callWithField next Pick 1", "text one"},
            {"get $this|.Join 1 2 3 4 5 6 7 8", "text 12345678"},
            {"$this.Join 1 2 3 4 5 6 7 8", "text 12345678"},
            {"callField Join 1 2 3 4 5 6 7 8", "text 12345678"},
            {"callWithField next Join 1 2 3 4 5 6 7 8", "text 12345678"},
            {"$null.Scale 1", "!NullReferenceException: 无法访问空对象的方法Scale"},
            {"csf Test.HostCoach Twice 4", "int32 8"},
            {"get kept|csf Test.HostCoach Twice 1 2 3 4 5 6 7 8 9 10", "text kept"},
            {"callWith \"a,b\" split \",\"|indexOf b", "int32 1"},
            {"callGlobalFunction isFinite 1", "bool True"},
            {"callGlobalFunction missing", "!MissingKeyException"},
        },
        coach);
}

// A method read as a value keeps its object, so apply needs arguments only. Given a name instead
// of a closure, cgf looks it up on the object in the register. The array forms spread the elements
// as arguments: 2 and 3 give 2 * 3 = 6.
TEST_F(HostCommands, ClosuresAreCalledAndApplied) {
    Check(
        {
            {"get $this.Scale|apply 2.0 3", "double 6"},
            {"set $f $this.Scale|cgf $f 2.0 3", "double 6"},
            {"set $name Scale|get $this|cgf $name 2", "double 20"},
            {"createArray 2 3 => $args|get $this.Scale|applyWithArrayParams $args", "double 6"},
            {"createArray 2 3 => $args|get $this|cgfWithArrayParams Scale $null $args", "double 6"},
            {"get 5|apply", "!InvalidCastException"},
            {"cgf $none", "!NullReferenceException"},
        },
        coach);
}

TEST_F(HostCommands, TheCpuRunsUnknownCommandsAndCanWriteBack) {
    cpu->AddExtension("halve", [&](Arguments args) {
        // Index 1 is the first operand, for reading and for writing back: $x goes from 5 to 2.5.
        // With the literal 8 there is no variable to write to, and $x stays 5.
        cpu->setMemWithCpuOgArgs(1, args[1].Integer() / 2.0);
        // A call with one operand has nothing at index 5, which reads as null; the sum then shows
        // this result ahead of the new $x, "null2.5".
        return args[5];
    });
    // A taken name is refused and the first function stays in force, which the halve rows below
    // depend on.
    EXPECT_THROW(cpu->AddExtension("halve", {}), DuplicateKeyException);
    Check({
        {"set $x 5|halve $x|add $x", "text null2.5"},
        {"set $x 5|halve 8|ret $x", "int32 5"},
        {"Select", "!as3R.Error: GSVM无法解释的命令Select"},
        {"parseFloat \"1.5\"", "float 1.5"},
        {"parseLong 2.5", "int64 2"},
        {"get $null|ToString", "text null"},
    });
}

// Static members are found from the class, not from an instance, hence the null for Twice on
// $this. A parameter count, then type names, narrow the search for an overload; -1 accepts any
// count. Three described methods take one parameter: the shorter Pick, Twice and Remember. A
// method is called on the target given first, and one of the wrong type is refused. The action
// made from Remember is proved by reading the static field afterwards.
TEST_F(HostCommands, TheCpuReflectsOnDescribedClasses) {
    Check(
        {
            {"get $this|setpPrivate wheels 4|getpPrivate wheels", "int32 4"},
            {"get $this|getpPrivate remembered", "!Exception: _getPPrivate无法获得Test.HostCoach的属性remembered"},
            {"get $this|getBaseType", "class Test.HostVehicle"},
            {"get $this|getMethodInfo Pick 2|callMethodInfo $this 1 b", "text two"},
            {"get $this|getMethodInfo Pick 3", "null"},
            {"get $this|getMethodInfo Pick 1 System.Int32|callMethodInfo $this 1", "text one"},
            {"get $this|getMethodInfo Pick 1 System.String", "null"},
            {"get $this|getMethodInfo Twice", "null"},
            {"get $this|getMethodInfo Scale|callMethodInfo wrong 1 2", "!ArgumentException"},
            {"getc Test.HostCoach|getMethodInfo Twice => $m|convertArguments $m \"4\" => $a|callWithMethodInfo $m "
             "$null $a.0",
             "int32 8"},
            {"getc Test.HostCoach|getMethodInfo Remember|createAction System.Int32|apply 6|getc Test.HostCoach "
             "remembered",
             "int32 6"},
            {"findMethods Test.HostCoach Pick -1|getp length", "int32 2"},
            {"get $this|getType => $t|findMethods $t $null 1|getp length", "int32 3"},
            {"getc as3R.Seq|makeGeneric System.Int32", "class as3R.Seq<Int32>"},
            {"getFRQGenericType Seq System.String", "class as3R.Seq<String>"},
            {"getFRQGenericType Func System.String", "!Exception: 如果能触发到这里"},
        },
        coach);
}

// The array is filled from the front and padded with zeros, and more values than its length throw.
// The 4 given to the list adds no elements, since after "a" the added "b" stands at index 1. A
// dictionary key without a value gets null and still counts; a repeated key throws.
TEST_F(HostCommands, NativeContainersCheckTheirElements) {
    Check({
        {"createNativeArray double 3 7 => $a|add $a.0 x $a.2 x $a.Length", "text 7x0x3"},
        {"createNativeArray int 1 7 8", "!OutOfRangeException"},
        {"createNativeArray 5 1", "null"},
        {"getc System.String => $s|createNativeList $s 4 a => $l|$l.Add b|ret $l.1", "text b"},
        {"getc System.String => $s|createNativeList $s 4 1", "!InvalidCastException"},
        {"getc System.String => $s|createNativeDictionary $s $s a x b => $d|add $d.a $d.b $d.Count", "text xnull2"},
        {"getc System.String => $s|createNativeDictionary $s $s a x a y", "!DuplicateKeyException"},
    });
}

// select keeps the elements whose body leaves a true value, in a new array; assigning $__it
// changes what is collected. sort orders by the value its body leaves and rearranges the given
// array itself, while min and max return the element, not its key. A sort can also close an open
// select and take its result: 4,1,3,2 becomes 4,3,2, then 2,3,4. For null, empty or unsortable
// input the body is skipped.
TEST_F(HostCommands, SelectAndSortBlocksRunTheirBodyForEachElement) {
    Check({
        {"createArray 1 2 3 4 => $a|select from $a|gt $__it 2|endSelect|add \";\" $a $reg", "text ;1,2,3,43,4"},
        {"select $null|throw never|selectEnd|getp length", "int32 0"},
        {"createObj a 2 b 1|select|set $__it $__it+0.5|endSelect", "object 2.5,1.5"},
        {"createArray 2 1 3 => $a|sort $a|get $__it|endSort|ret $a", "object 1,2,3"},
        {"createArray 2 1 3|sort DESC|get $__it|endSort", "object 3,2,1"},
        {"createArray aa bb c|sort|get $__it.Length|endSort", "object c,bb,aa"},  // an exchange sort is not stable
        {"createArray ccc a b|sort min|get $__it.Length|endSort", "text a"},
        {"createArray|sort max|nop|endSort", "undefined"},
        {"createArray 4 1 3 2|select|gt $__it 1|sort|get $__it|endSort", "object 2,3,4"},
        {"get 5|sort|throw never|endSort", "int32 5"},
    });
}

// jeq runs the next line when its sides are equal and skips it otherwise, so "search" takes the
// jump and "rank" goes on to the sort.
TEST_F(HostCommands, ASelectLeftByAReturnEndsWithItsRun) {
    const Shared<Script> script = Compile(
        "jeq $this search|jmp search|createArray 3 1 2|sort|get $__it|endSort|ret|"
        "search:|createArray 1 2|select|ret found|endSelect");
    // This run must come first and on the same machine: it returns from inside an open select, and
    // the sort in the second run would show anything left over.
    EXPECT_EQ(Shown(vm->runScript(script, {.thisObj = "search"})), "text found");
    EXPECT_EQ(Shown(vm->runScript(script, {.thisObj = "rank"})), "object 1,2,3");
}

}  // namespace
}  // namespace rail::gs
