/*
 * Gives scripts the C++ guards that open a GUI scope in their constructor and end it in their
 * destructor. `DescribeGuiScopes` registers each guard wrapped in a `ScriptGuiScope`, whose
 * heap-allocated guard can end before the script object is collected. Scripts construct the
 * wrapper, may read or change the few registered properties while the scope is open, and end it by
 * `Dispose` or by leaving the block of a `<close>` variable. Lua closes such variables in reverse
 * order of declaration, so nested scopes end from the inside out.
 */
#include "ui/imgui/gui_scope_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "ui/imgui/gui_scopes.h"

namespace rail::ui {

namespace {

using engine::GuiOptions;
using engine::Margins;
using engine::Rect;
using engine::Vector2;
using Style = Shared<engine::GuiStyle>;

// A scope that a script opens. It ends with the script's block, or by `Dispose`:
//
//     local row <close> = Game.AutoBeginHorizontal()
//
// One that the script forgets ends whenever its memory is collected.
template <class Scope>
class ScriptGuiScope final : public Object {
public:
    // Creates the guard at once, so the scope is open as soon as the script has the object. The
    // constraint rejects a registered signature that the guard has no constructor for.
    template <class... A>
        requires std::is_constructible_v<Scope, A...>
    explicit ScriptGuiScope(A... arguments) : _scope(std::make_unique<Scope>(std::move(arguments)...)) {}

    // Can be called again without effect, which matters when a script disposes of a `<close>`
    // variable itself and Lua then closes it too.
    void Dispose() { _scope = nullptr; }

    // The member is a template argument, so each property gets its own accessor that can be
    // registered as a plain method pointer. `Get` returns a copy; changing that copy doesn't
    // change the scope.
    template <auto member>
    auto Get() const {
        return Open().*member;
    }
    template <auto member, class V>
    void Set(V value) {
        Open().*member = value;
    }

private:
    Scope& Open() const {
        // A script can keep the object after its scope has ended, so property access must fail
        // with an error here and not follow a null pointer.
        if (!_scope) throw InvalidOperationException("the GUI scope has ended");
        return *_scope;
    }

    std::unique_ptr<Scope> _scope;
};

// Registers what all scopes share, the ways to end them, and returns the builder so that the
// caller can add constructors and properties.
template <class Scope>
ClassBuilder<ScriptGuiScope<Scope>> AddScope(ClassRegistry& classes, std::string_view name) {
    using S = ScriptGuiScope<Scope>;
    auto scope = classes.Add<S>(name);
    // Lua passes the error, if there is one, as the second argument of `__close`. It is ignored,
    // so the scope ends the same way whether the block finishes or fails.
    scope.Method("Dispose", &S::Dispose)
        .Static(
            "__close", +[](S& self, const Value& /*error*/) { self.Dispose(); });
    return scope;
}

template <class Scope>
void AddLayoutScope(ClassRegistry& classes, std::string_view name) {
    AddScope<Scope>(classes, name)
        .template Constructor<>()
        .template Constructor<GuiOptions>()
        .template Constructor<Style, GuiOptions>();
}

// `Scope` must have a `PreviousColor` member. Scripts can reach it only until the scope ends, as
// `Open` throws after that.
template <class Scope>
void AddColorScope(ClassRegistry& classes, std::string_view name) {
    using S = ScriptGuiScope<Scope>;
    constexpr auto previous = &Scope::PreviousColor;
    AddScope<Scope>(classes, name)
        .template Constructor<engine::Color>()
        .Property("PreviousColor", &S::template Get<previous>, &S::template Set<previous, engine::Color>);
}

}  // namespace

void DescribeGuiScopes(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    AddLayoutScope<AutoBeginHorizontal>(classes, "AutoBeginHorizontal");
    AddLayoutScope<AutoBeginVertical>(classes, "AutoBeginVertical");
    AddScope<AutoBeginArea>(classes, "AutoBeginArea").Constructor<Rect, String, String>({nullptr, nullptr});
    using ScrollView = ScriptGuiScope<AutoBeginScrollView>;
    // An immediate-mode scroll view needs its position passed in each time, so a script reads
    // `Scroll` back for its next pass, and must do so before the scope ends.
    constexpr auto scroll = &AutoBeginScrollView::Scroll;
    AddScope<AutoBeginScrollView>(classes, "AutoBeginScrollView")
        .Constructor<Vector2>()
        .Constructor<Vector2, GuiOptions>()
        .Constructor<Vector2, Style>()
        .Constructor<Vector2, Style, GuiOptions>()
        .Constructor<Vector2, Style, Style>()
        .Constructor<Vector2, Style, Style, GuiOptions>()
        .Constructor<Vector2, bool, bool, GuiOptions>()
        .Property("Scroll", &ScrollView::Get<scroll>, &ScrollView::Set<scroll, Vector2>);
    AddScope<AutoBeginZoomGroup>(classes, "AutoBeginZoomGroup").Constructor<Rect, float>();
    AddScope<AutoContent>(classes, "AutoContent").Constructor<>();

    AddColorScope<AutoChangeColor>(classes, "AutoChangeColor");
    AddColorScope<AutoChangeBkColor>(classes, "AutoChangeBkColor");
    AddColorScope<AutoChangeContentColor>(classes, "AutoChangeContentColor");
    AddScope<AutoFontSize>(classes, "AutoFontSize").Constructor<float, std::vector<Style>>({nullptr});
    AddScope<AutoLabelAlign>(classes, "AutoLabelAlign").Constructor<engine::Alignment>();
    AddScope<AutoStyleMargin>(classes, "AutoStyleMargin")
        .Constructor<Style, Margins>()
        .Constructor<Style, Margins, Margins>()
        .Constructor<Style, Margins, Margins, Margins>();

    AddScope<AutoEditorTipButton>(classes, "AutoEditorTipButton").Constructor<String, bool>();
    AddScope<AutoBeginHandles>(classes, "AutoBeginHandles").Constructor<>();
    AddScope<AutoEditorDisabledGroup>(classes, "AutoEditorDisabledGroup").Constructor<bool>();
    AddScope<AutoEditorIndentLevel>(classes, "AutoEditorIndentLevel").Constructor<int>();
    AddScope<AutoEditorToggleGroup>(classes, "AutoEditorToggleGroup").Constructor<bool, String>();
    AddScope<AutoLabelWidth>(classes, "AutoLabelWidth").Constructor<float>();
}

}  // namespace rail::ui
