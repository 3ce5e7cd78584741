-- Tips that the C++ side shows through Lua.
CommonTips = {}

local texts = {
    ["80600195"] = "The game server doesn't answer. Are you online?",
    ["80600068"] = "Try again",
    ["80600067"] = "Log out",
    ["80601224"] = "That is too far away.",
    ["80601501"] = "The train has no ram.",
    ["80601502"] = "The train is too worn to ram this.",
    ["80601977"] = "It has to stop here.",
    ["80601983"] = "The train is too slow to ram this.",
}

local function Read(text, isText)
    return not isText and texts[text] or text
end

-- Shows a line for a moment.
function CommonTips.OpenTips(text, isText)
    Game.CBus.Instance:GetManager("UIManager"):OpenSpecialUI("UI/Common/Tips", Read(text, isText))
end

-- Says why the train can't ram what is ahead. Once the map has closed for a battle, the ram is only unloaded, and the
-- player isn't told.
function CommonTips.OpenStrikeTip(textId)
    if Game.CBus.Instance:GetManager("TrainManager").IsInTrainMap then CommonTips.OpenTips(tostring(textId)) end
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
