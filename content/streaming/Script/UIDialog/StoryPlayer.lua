-- Plays a paragraph in the dialogue panel. The sample knows three kinds of commands, and choices of two options.
local View = require "UIDialog/UIDialogView"
local bus = Game.CBus.Instance
local Player, commands = {}, {}
local scene, answer

local function Record(id) return bus:GetCA(id):GenerateLuaTableNotCache(id) end

local function ShowButtons(next, options)
    View.Btn_Next:SetActive(next)
    View.Btn_Option1:SetActive(options)
    View.Btn_Option2:SetActive(options)
end

local function AwaitAnswer()
    answer = nil
    repeat coroutine.yield() until answer
    ShowButtons(false, false)
    return answer
end

-- `label` names the section of a script paragraph.
local function Play(paragraphId, label)
    local paragraph, list = Record(paragraphId), {}
    if paragraph.mod == "段落脚本" then
        list = assert(Game.ParseParagraphScript():Parse(paragraph.path, label or paragraph.pattern)).plotBaseCAs
    else
        for i, item in ipairs(paragraph.plotList) do list[i] = Record(item.plotID) end
    end
    for _, command in ipairs(list) do commands[command.mod](command) end
end

commands["文本剧情"] = function(command)
    for _, line in ipairs(command.contextList) do
        View.Txt_Line:SetText(line.speakerName .. ": " .. line.content)
        ShowButtons(true, false)
        AwaitAnswer()
    end
end

commands["复选框"] = function(command)
    for i = 1, 2 do View["Btn_Option" .. i].transform:GetComponent(Game.Engine.Label).text = command["text_" .. i] end
    ShowButtons(false, true)
    local option = AwaitAnswer()
    bus:GetManager("PlotManager"):SetSelection(command.id, command.name, option)
    if command["paragraph_" .. option] > 0 then Play(command["paragraph_" .. option], command["parg_" .. option]) end
end

commands["播放TimeLine"] = function(command)
    local timelines, path = bus:GetManager("TimelineManager"), Record(command.TimeLine).path
    View.Txt_Line:SetText("")
    timelines:AddTimeLine(command.TimeLine, path, Game.Engine.Vector3(0, 0, 0), function() Player.Answer(0) end)
    AwaitAnswer()
    timelines:CompleteRemoveTimeLine(path)
end

-- It begins at the next update, since "this" in a script means the paragraph only once the panel is open.
function Player.Start(paragraphId, label)
    ShowButtons(false, false)
    scene = coroutine.wrap(function()
        Play(paragraphId, label)
        scene = nil
        View.self:CloseUI()
        View.self:Confirm()
        bus:GetManager("PlotManager"):SetPlotStatus(true)
    end)
end

function Player.Update()
    if scene then scene() end
end

function Player.Answer(option)
    answer = option
end

return Player
