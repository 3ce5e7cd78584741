-- Tips that the C++ side shows through Lua.
CommonTips = {}

local texts = {
    ["80600195"] = "The game server doesn't answer. Are you online?",
    ["80600068"] = "Try again",
    ["80600067"] = "Log out",
    ["80601224"] = "That is too far away.",
}

local function Read(text, isText)
    return not isText and texts[text] or text
end

-- Shows a line for a moment.
function CommonTips.OpenTips(text, isText)
    Game.CBus.Instance:GetManager("UIManager"):OpenSpecialUI("UI/Common/Tips", Read(text, isText))
end

-- Asks the player, who answers with one of two buttons.
function CommonTips.OnPromptMax(content, yesText, noText, yes, no, isText)
    local shown = table.concat({Read(content, isText), Read(yesText, isText), Read(noText, isText)}, "\n")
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
