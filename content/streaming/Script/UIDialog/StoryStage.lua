-- What the commands of a story scene show and play: scenery, a cast in seven places, effects and media.
local View = require "UIDialog/UIDialogView"
local bus, Engine, Tween = Game.CBus.Instance, Game.Engine, Game.TweenTools
local Stage = {commands = {}}
local commands, cast = Stage.commands, {} -- the cast by place, from 0 at the left to 6
local haste = 1
local tweens = {} -- of this scene; those that nobody awaited may still run at its end
local EndFilm -- takes back the light and the camera of a cut scene while one plays

local function Record(id) return bus:GetCA(id):GenerateLuaTableNotCache(id) end
Stage.Record = Record

-- Calls `Start(done, seconds)`, which may return tweens, and waits until it has called `done` if the command says so.
local function Await(command, Start)
    local isOver = false
    for _, tween in ipairs({Start(function() isOver = true end, (command.duration or 0) / haste)}) do
        tweens[#tweens + 1] = tween
    end
    while command.isWaitFinish and not isOver do coroutine.yield() end
end

local function XOf(place) return (place - 3) * 240 end

local function ActorIn(place) return assert(cast[place], "Nobody is on the stage in place " .. place) end

local function Leave(place)
    local actor = cast[place]
    if not actor then return end
    cast[place] = nil
    Game.LuaBehaviour.ReleaseResSub(actor.self.transform)
    Engine.GameObject.Destroy(actor.self.gameObject)
end

local function Walk(command, actor, place, x, y)
    Await(command, function(done, seconds)
        Tween.DOLocalMoveCallback(actor.self.transform, XOf(place) + x, y, 0, seconds, done, command.easeInt)
    end)
end

-- `Dress` gives the new actor a picture or a figure.
local function Enter(command, Dress)
    Leave(command.toIndex)
    if command.onlySetFadeOut then return end
    local stage = View.Group_Stage
    local object = Engine.GameObject.Instantiate(stage.Group_Actor.self.gameObject, stage.self.transform)
    local x = XOf(command.fromIndex) + command.fromOffsetX
    object.transform.localPosition = Engine.Vector3(x, command.fromOffsetY, 0)
    object.transform.localScale = Engine.Vector3(command.scaleX, command.scaleY, 1)
    object:SetActive(true)
    local actor = View.self:SetLuaView(object:GetComponent(Game.UIGroup))
    cast[command.toIndex] = actor
    Dress(actor):SetColor(command.colorStr)
    if command.exchangeEffect == "Fadein" then
        object:GetComponent(Engine.CanvasGroup).alpha = 0
        Tween.DOFade(object.transform, 1, command.fadeDuration / haste)
    end
    Walk(command, actor, command.toIndex, command.toOffsetX, command.toOffsetY)
end

-- Scenery

commands["背景"] = function(command)
    View.Group_Stage.Img_Bg:SetSprite(command.bgResUrl)
    View.Group_Stage.Spine_Bg:SetData(command.spineUrl, command.animName)
end

commands["设置遮罩与背景"] = function(command)
    View.Img_Mask:SetActive(command.isActiveMask)
    View.Group_Stage.Img_Bg:SetActive(command.isActiveBg)
end

commands["幕布开关"] = function(command) View.Img_Curtain:SetActive(not command.isOpenMask) end

commands["全屏遮罩"] = function(command)
    View.Img_Mask:SetActive(true)
    View.Img_Mask:SetSprite(command.resPath)
    Await(command, function(done, seconds)
        return Tween.ImageDOFadeCallback(View.Img_Mask.transform, command.r / 255, command.g / 255, command.b / 255,
            command.aStart, command.aEnd, seconds, done, command.easeInt)
    end)
end

commands["震动"] = function(command)
    local shaken = command.isView and View.self or View.Group_Stage.self
    Await(command, function(done, seconds)
        return Tween.DOShakePosition(shaken.transform, seconds, command.x, command.y, 0, command.easeInt, done,
            command.vibrato)
    end)
end

commands["聚焦"] = function(command)
    local stage, zoom = View.Group_Stage.self.transform, command.zoomRate
    Await(command, function(done, seconds)
        return Tween.DOLocalMove(stage, -XOf(command.index) * zoom + command.offsetX, command.offsetY, 0, seconds),
            Tween.DOScaleCallback(stage, zoom, seconds, done, command.easeInt)
    end)
end

-- The cast

commands["角色"] = function(command)
    Enter(command, function(actor)
        local view = Record(Record(command.unitID).viewId)
        actor.faces = command.faces
        actor.Img_Portrait:SetActive(true)
        actor.Img_Portrait:SetSprite(view.plotResList[command.portraitIndex].plotResUrl)
        return actor.Img_Portrait
    end)
end

commands["角色动画"] = function(command)
    Enter(command, function(actor)
        actor.Img_Portrait:SetActive(false)
        actor.Spine_Figure:SetData(Record(command.unitViewID).resDir, command.aniName)
        return actor.Spine_Figure
    end)
end

commands["切换动画"] = function(command)
    ActorIn(command.posIndex).Spine_Figure:SetData(Record(command.unitViewID).resDir, command.aniName)
end

commands["切换表情"] = function(command)
    local actor = ActorIn(command.portraitIndex)
    actor.Img_Face:SetActive(command.faceIndex > 0)
    if command.faceIndex > 0 then actor.Img_Face:SetSprite(actor.faces[command.faceIndex].face) end
end

commands["立绘移动"] = function(command)
    local actor, place = ActorIn(command.portraitIndex), command.targetPortraitIndex
    cast[command.portraitIndex] = nil -- first, since an actor may also move within its place
    Leave(place)
    cast[place] = actor
    Walk(command, actor, place, command.offsetX, command.offsetY)
end

commands["立绘状态"] = function(command)
    local actor = ActorIn(command.index)
    local body = command.isSpine and actor.Spine_Figure or actor.Img_Portrait
    if command.status == "Darken" then return body:SetColor("#808080") end
    if command.status == "Brighten" then return body:SetColor("#FFFFFF") end
    local x, y = 20, 0
    if command.status == "ShakeUpDown" then x, y = y, x end
    Await(command, function(done, seconds)
        Tween.DOShakePosition(body.transform, seconds, x, y, 0, Engine.Ease.Unset, done)
    end)
end

-- Texts and things

commands["基础剧情"] = function() end
local function ShowLine(isShown)
    View.Txt_Line:SetActive(isShown)
    View.Txt_Name:SetActive(isShown)
end

commands["显示文本"] = function() ShowLine(true) end
commands["隐藏文本"] = function() ShowLine(false) end
commands["隐藏字幕"] = function() View.Txt_Subtitle:SetActive(false) end

commands["字幕"] = function(command)
    View.Txt_Subtitle:SetActive(true)
    View.Txt_Subtitle:SetAnchoredPosition({x = command.X, y = command.Y})
    View.Txt_Subtitle:SetText(command.content)
end

commands["词条提示"] = function(command)
    local texts = {}
    for i, id in ipairs({command.tip01, command.tip02}) do texts[i] = id > 0 and Record(id).text or "" end
    View.Txt_Tips:SetText(table.concat(texts, "\n"))
end

-- The player has to find the first clue, if there is one, by a tap on the item.
commands["道具展示"] = function(command)
    local item, plots = View.Img_Item, bus:GetManager("PlotManager")
    local clue = command.list and command.list[1]
    Tween.Kill(item.transform) -- the last item may still be closing
    item:SetActive(true)
    item:SetSprite(command.itemPath)
    item:SetAnchoredPosition({x = command.offsetX, y = command.offsetY})
    item:SetLocalScale(command.scaleX, command.scaleY, 1)
    local function IsFound()
        local input = Engine.Input
        return input.GetMouseButtonDown(0) and plots:GetRaycastHitObj(input.mousePosition) == item.gameObject
    end
    while clue and command.isWaitFinish and not IsFound() do coroutine.yield() end
    View.Txt_Tips:SetText(clue and clue.clue or "")
end

commands["关闭道具"] = function(command)
    Await(command, function(done, seconds)
        local function Hide()
            View.Img_Item:SetActive(false)
            done()
        end
        return Tween.DOScaleCallback(View.Img_Item.transform, 0, seconds, Hide, command.easeInt)
    end)
end

-- Media

commands["声音"] = function(command)
    local sound = bus:GetManager("SoundManager"):CreateSound(command.soundId, command.path)
    if sound then sound:Play() end
end

-- Films run behind this panel, so the stage makes way for them.
local function ShowStage(isShown)
    View.Group_Stage.self:SetActive(isShown)
    View.Img_Mask.transform:GetComponent(Engine.Image).enabled = isShown
end

commands["视屏播放"] = function(command)
    ShowStage(false)
    command.isWaitFinish = command.isWaitFinish and not command.isLoop
    Await(command, function(done)
        bus:GetManager("VideoManager"):Play(command.path, done, command.isLoop, command.isPauseBGM)
    end)
end

commands["关闭视屏"] = function()
    bus:GetManager("VideoManager"):Stop()
    ShowStage(true)
end

-- The timeline's record says how it is filmed.
commands["播放TimeLine"] = function(command)
    local timelines, lens = bus:GetManager("TimelineManager"), bus:GetManager("TimeLineCameraManager")
    local shot = Record(command.TimeLine)
    local function Film(isOn)
        lens:SetActive(isOn, shot.profile, 0, shot.height, -shot.distance, shot.angle, shot.fov, shot.sky, "", "",
            "Story/Lens", "", false)
    end
    View.Txt_Line:SetText("")
    View.Txt_Name:SetText("")
    View.Group_Stage.self:SetActive(false)
    Film(true)
    EndFilm = function()
        EndFilm = nil
        Film(false)
        timelines:CompleteRemoveTimeLine(shot.path)
    end
    Await(command, function(done) timelines:AddTimeLine(command.TimeLine, shot.path, Engine.Vector3(0, 0, 0), done) end)
    EndFilm()
    View.Group_Stage.self:SetActive(true)
end

-- Panels

commands["设置UI"] = function(command)
    local panel = bus:GetManager("UIManager"):GetPanel(command.path)
    if panel then panel:SetActive(command.isActive) end
end

-- Does what a button of another panel does. That panel's scripts are named like "UIBag".
commands["复选框按钮回调"] = function(command)
    require(("%s/%sViewFunction"):format(command.prefabName, command.prefabName))[command.callBackName]()
end

commands["加速回顾"] = function(command) haste = command.isAddSpeed and command.accelerateSpeed or 1 end

-- For a new panel. The last one may have gone with its scene, in the middle of a story.
function Stage.Reset()
    cast = {}
    if not bus:GetManager("BattleUIManager", true) then return end
    for _, name in ipairs({"Txt_Line", "Txt_Name", "Btn_Next"}) do -- clear of the cards, the energy and the fighters
        local rect = View[name].transform
        local place = rect.anchoredPosition
        rect.anchorMin, rect.anchorMax = Engine.Vector2(0.5, 0.55), Engine.Vector2(0.5, 0.55)
        rect.anchoredPosition = place
    end
end

function Stage.Clear()
    if EndFilm then EndFilm() end
    for _, tween in ipairs(tweens) do Tween.KillTween(tween) end
    tweens = {}
    for place = 0, 6 do Leave(place) end
    haste = 1
    ShowLine(true)
    View.Txt_Tips:SetText("")
    for _, name in ipairs({"Txt_Subtitle", "Img_Item", "Img_Mask", "Img_Curtain"}) do View[name]:SetActive(false) end
    commands["背景"]({bgResUrl = "", spineUrl = "", animName = ""})
    View.Group_Stage.Img_Bg:SetActive(false)
    ShowStage(true)
    View.Group_Stage.self.transform.localScale = Engine.Vector3(1, 1, 1)
    View.Group_Stage.self.transform.localPosition = Engine.Vector3(0, 0, 0)
end

return Stage
