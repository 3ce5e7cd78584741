-- Plays a paragraph in the dialogue panel. These commands steer its course; those that show something are in
-- StoryStage.lua.
local View = require "UIDialog/UIDialogView"
local Stage = require "UIDialog/StoryStage"
local bus = Game.CBus.Instance
local Record = Stage.Record
local Player, commands = {}, {}
local scene, answer, current

-- Tables leave out the girls' version of what is the same for both.
local function ForPlayer(boys, girls)
    return (PlayerData.IsMale() or not girls or #girls == 0) and boys or girls
end

-- Offers a button for each text, of which any may be missing, or one on the line itself if there is none. Returns the
-- number of the tapped one.
local function Ask(texts)
    local function Show(isAsking)
        View.Btn_Next:SetActive(isAsking and next(texts) == nil)
        for i = 1, 3 do
            local button = View["Btn_Option" .. i]
            button.transform:GetComponent(Game.Engine.Label).text = texts[i] or ""
            button:SetActive(isAsking and texts[i] ~= nil)
        end
    end
    answer = nil
    Show(true)
    repeat coroutine.yield() until answer
    Show(false)
    return answer
end

-- A command may return how many of the next ones are skipped.
local function PlayAll(list)
    local i = 1
    while list[i] do
        local kind = list[i].mod
        local Run = assert(commands[kind] or Stage.commands[kind], "Nothing here plays commands of the kind " .. kind)
        i = i + 1 + (Run(list[i]) or 0)
    end
end

local function PlayRecords(items)
    local list = {}
    for i, item in ipairs(items or {}) do list[i] = Record(item.plotID) end
    PlayAll(list)
end

-- `label` names the section of a script paragraph.
local function Play(paragraphId, label)
    local paragraph = Record(paragraphId)
    if paragraph.mod ~= "段落脚本" then return PlayRecords(ForPlayer(paragraph.plotList, paragraph.plotListGril)) end
    local path = ForPlayer(paragraph.path, paragraph.girlPath)
    local section = label and label ~= "" and label or ForPlayer(paragraph.pattern, paragraph.girlPattern)
    PlayAll(assert(Game.ParseParagraphScript():Parse(path, section)).plotBaseCAs)
end

commands["文本剧情"] = function(command)
    for _, line in ipairs(command.contextList) do
        View.Txt_Name:SetText(line.speakerName)
        View.Txt_Line:SetText(line.content)
        Ask({})
    end
end

commands["复选框"] = function(command)
    local texts = {}
    for i = 1, 3 do
        local text = ForPlayer(command["text_" .. i], command["girlText_" .. i])
        if text ~= "" then texts[i] = text end
    end
    if next(texts) == nil then return end
    local option = Ask(texts)
    bus:GetManager("PlotManager"):SetSelection(command.id, command.name, option)
    PlayRecords(command["plotList_" .. option])
    if command["paragraph_" .. option] > 0 then Play(command["paragraph_" .. option], command["parg_" .. option]) end
end

commands["性别选择"] = function(command)
    PlayerData.isMale = Ask({command.boyText, command.girlText}) == 1
end

commands["主角立绘"] = function(command)
    PlayRecords({{plotID = PlayerData.IsMale() and command.BoyID or command.GirlID}})
end

commands["跳跃命令"] = function(command)
    if command.insertParagraph > 0 then Play(command.insertParagraph, command.insertLabel) end
    return command.indexInList
end

commands["剧情树"] = function(command) PlayRecords(command.plotIdList) end

-- It begins at the next update, since "this" in a script means the paragraph only once the panel is open. A mistake in
-- the story ends it early, or the player would be stuck in a panel without buttons.
function Player.Start(paragraphId, label)
    current = {paragraphId, label}
    View.Txt_Line:SetText("")
    View.Txt_Name:SetText("")
    View.Btn_Next:SetActive(false)
    for i = 1, 3 do View["Btn_Option" .. i]:SetActive(false) end
    Stage.Clear()
    scene = coroutine.wrap(function()
        local isPlayed, fault = xpcall(Play, debug.traceback, paragraphId, label)
        if not isPlayed then Game.Engine.Log.Error(fault) end
        scene, current = nil, nil
        Stage.Clear()
        View.self:CloseUI()
        View.self:Confirm()
        bus:GetManager("PlotManager"):SetPlotStatus(true)
    end)
end

-- The panel is new, and shows nothing of a scene that had begun in another one.
function Player.Reset()
    scene = nil
    Stage.Reset()
end

-- Goes on with the scene, or begins it again if the panel had to be unloaded meanwhile. Closes the panel if the scene
-- has ended behind another one, which it had opened.
function Player.Resume()
    if scene then return end
    if current then return Player.Start(table.unpack(current)) end
    scene = function()
        scene = nil
        View.self:CloseUI()
    end
end

function Player.Update()
    if scene then scene() end
    -- Their boxes go with the texts.
    for _, name in ipairs({"Txt_Line", "Txt_Name"}) do
        View[name].transform:GetComponent(Game.Engine.Image).enabled = View.Txt_Line.Txt.text ~= ""
    end
end

function Player.Answer(option)
    answer = option
end

return Player
