#pragma once

#include "data/framework/product.h"

namespace rail {
class ParagraphCA;
}

namespace rail::story {

class PlotManager;

// One story scene. Applying it opens the dialogue panel, whose Lua code plays the commands and then confirms or
// cancels.
class Paragraph : public ProductOf<ParagraphCA> {
public:
    static constexpr const char* UI_DIALOG_PATH = "UI/Dialog/Dialog";

    // `args`, unless null, is the label to start at. Returns the player's last choice so far, while the callbacks
    // receive this paragraph and the last choice at the scene's end. Without `onError`, a failure to open is thrown.
    Value OnApply(const Value& context, const Value& args, const OnEnd& onEnd, const OnCancel& onCancel,
                  const OnError& onError) override;
    void OnConfirmShell();  // a `MapSessionManager` as the context first gets the choices as session flags
    void OnCancelShell();   // falls back to `onEnd`

    void RecyclePrivate() override;
    void Destroy() override;

private:
    PlotManager& Plots() const;
    void ForgetCaller();

    Value _context;
    OnEnd _onEnd;
    OnCancel _onCancel;
};

// Its commands come from a section of a text file; see `ParseParagraphScript`.
class ParagraphScript : public Paragraph {};

}  // namespace rail::story
