-- Tips that the C++ side shows through Lua.
CommonTips = {}

function CommonTips.OpenLoadingCB(done)
    Game.CBus.Instance:GetManager("UIManager"):OpenLoading("", "", done)
end

function CommonTips.OnPromptConfirmOnly(content, yesText, yes)
    print("Prompt: " .. content)
    yes()
end

-- The sample's tour reports the arrival itself.
function CommonTips.OpenArriveTip() end
