-- Tips that the C++ side shows through Lua.
CommonTips = {}

local texts = {
    ["80600195"] = "The game server doesn't answer.",
    ["80600068"] = "Try again",
    ["80600067"] = "Log out",
}

-- Asks the player, who answers with one of two buttons.
function CommonTips.OnPromptMax(content, yesText, noText, yes, no, isText)
    local function Read(text) return not isText and texts[text] or text end
    local shown = table.concat({Read(content), Read(yesText), Read(noText)}, "\n")
    Game.CBus.Instance:GetManager("UIManager"):OpenSpecialUI("UI/Common/Prompt", shown, yes, no)
end

function CommonTips.OpenLoadingCB(done)
    Game.CBus.Instance:GetManager("UIManager"):OpenLoading("", "", done)
end

function CommonTips.OnPromptConfirmOnly(content, yesText, yes)
    print("Prompt: " .. content)
    yes()
end

-- The sample's tour reports the arrival itself.
function CommonTips.OpenArriveTip() end
