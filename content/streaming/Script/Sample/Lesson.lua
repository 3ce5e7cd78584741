-- A battle with a tutorial, and checks that each of the tutorial's orders has its effect.
local SampleBattle = require("Sample/Battle")
local bus, Engine = Game.CBus.Instance, Game.Engine
local Input, FindAll = Engine.Input, Engine.GameObject.FindAll

local Lesson = {
    shown = {}, -- the classes of the orders and conditions that any lesson has shown
}

local control, guidances, units, panels, screen, team
local waiting, startedBuffs, dealtCard, pickedCard

function Lesson.Node(path) return screen.main.transform:Find(path) end
function Lesson.IsShown(path) return Lesson.Node(path).gameObject.activeInHierarchy end
function Lesson.Tip() return Lesson.Node("Guildance/GuildanceTips/Tip/context"):GetComponent(Engine.Label).text end
function Lesson.Operations() return #bus:GetManager("ReplayManager").replay.operationLogList end
local Node, IsShown = Lesson.Node, Lesson.IsShown

-- A record's list starts at 0.
local function All(rows, test)
    for index = 0, #rows - 1 do
        if not test(rows[index], index) then return false end
    end
    return true
end

local function CardOf(skillId) return bus:GetFactory("SkillFactory"):GetCA(skillId).cardID.id end
local function IsCard(card, id) return card ~= nil and card.card.ca.id == id end

local function IsLit(ca)
    local window = Node("Guildance/GuildanceMask"):GetComponent(Engine.RectTransform).sizeDelta
    return IsShown("Guildance/GuildanceMask") and window.x == 2 * ca.width_half and window.y == 2 * ca.height_half
end

local function IsPlaying(soundId)
    local name = bus:GetFactory("SoundFactory"):GetCA(soundId).resUrl:match("[^/]*$")
    for _, source in ipairs(FindAll(Engine.AudioSource)) do
        if source.isPlaying and source.clip.name == name then return true end
    end
end

-- Whether an order has done its work, by its class and from its record. Checked in the step after its start.
local effects = {
    OrderPauseGame = function() return Game.OEF.Instance.isSysPause end,
    OrderCancelPause = function() return not Game.OEF.Instance.isSysPause end,
    OrderGameOver = function() return bus:GetManager("LevelManager").IsGameOver end,
    OrderRemoveGuildanceExceptSelf = function() return #guidances.lastGuildanceList == 1 end,
    OrderCreateGuildance = function(ca)
        for _, guidance in ipairs(guidances.lastGuildanceList) do
            if guidance.ca.id == ca.guildanceID.id then return true end
        end
    end,
    OrderParagraph = function() return panels:IsPanelOpened("UI/Dialog/Dialog") end,
    OrderTutorial = function() return panels:IsPanelOpened("UI/Battle/Tutorial/Battle_tutorial") end,
    OrderPlayVideo = function() return #FindAll(Engine.VideoPlayer) > 0 end,
    OrderPlaySound = function(ca) return IsPlaying(ca.soundId.id) end,
    OrderWeather = function(ca)
        local row = bus:GetManager("WeatherManager").curWeather.ca.fogLevel[ca.level - 1]
        return Engine.GameObject.Find("Drift"):GetComponent(Engine.ParticleSystem).rateOverTime == row.rateOverTime
    end,

    OrderScreenDark = IsLit,
    OrderScreenDarkWithCard = IsLit,
    OrderSelectUIByName = IsLit,
    OrderScreenNormal = function() return not IsShown("Guildance/GuildanceMask") end,
    OrderShowTips = function() return IsShown("Guildance/GuildanceTips/Tip") end,
    OrderHideTips = function() return not IsShown("Guildance/GuildanceTips/Tip") end,
    OrderFingerShow = function() return IsShown("Guildance/GuildaceFingers/Finger") end,
    OrderFingerHide = function() return not IsShown("Guildance/GuildaceFingers/Finger") end,
    OrderDragFinger = function(ca) return IsShown("Guildance/Group_Drag") == ca.isActiveSelf end,
    OrderClickTip = function(ca) return IsShown("Guildance/Spine_ClickTip") == ca.isActive end,
    OrderSetObject = function(ca) return Engine.GameObject.Find(ca.name) == nil end,
    OrderClickForbid = function() return bus:GetManager("GuideManager"):GetForbidBtnClick() end,
    OrderClickRelease = function() return not bus:GetManager("GuideManager"):GetForbidBtnClick() end,
    OrderPauseBtn = function(ca) return IsShown("Other/BtnConfig") == ca.isActivePauseBtn end,

    OrderCardDisable = function(ca)
        for number = 1, #team.cardSystem.hand do
            if screen:IsBanCardView(screen:GetCard(number - 1)) == (number == ca.cardIndex) then return false end
        end
        return true
    end,
    OrderCardEnable = function() return not screen:IsBanCardView(screen:GetCard(0)) end,
    OrderExchangeCard = function(ca)
        return IsCard(team.cardSystem:GetCardPropertyByHandIndex(ca.cardIndex - 1), CardOf(ca.skillID.id))
    end,
    OrderDrawCard = function(ca)
        dealtCard = team.cardSystem.hand[#team.cardSystem.hand]
        return IsCard(dealtCard, CardOf(ca.list[0].skill.id))
    end,
    OrderRemoveDrawCard = function()
        return team.cardSystem:GetCardPropertyByCardUniqueId(dealtCard.cardUniqueId) == nil
    end,
    OrderChangeCardRank = function(ca)
        return All(ca.cardList, function(row, index)
            return IsCard(team.cardSystem.deck[index + 1], CardOf(row.skillID.id))
        end)
    end,
    OrderChangeDeckCard = function(ca)
        return All(ca.cardList, function(row, index) return IsCard(team.cardSystem.deck[index + 1], row.card.id) end)
    end,
    OrderControlDrawCard = function(ca) return team.cardSystem.isBanDrawCard == ca.isBan end,

    OrderAddCost = function() return team.Cost_SN == team.CostMax_SN end,
    OrderBeFullOfDiscardBtn = function() return team:IsDiscardBtnReady() end,
    OrderForceHideDiscardTip = function() return control:GetForceDiscardTip() end,
    OrderClearSkillCD = function()
        for _, unit in ipairs(units:GetUnitList(1)) do
            if unit.controller.CardCDFrame ~= 0 then return false end
        end
        return true
    end,
}

-- The same for orders whose work takes time. It must be done by the end of the lesson.
local laterEffects = {
    OrderSetAudioMixer = function(ca)
        return All(ca.list, function(row)
            local mixer = bus:GetManager("SoundManager"):GetAudioMixer(row.audioMixerPath)
            return math.abs(mixer:GetFloat(row.param) - row.value) < 0.01
        end)
    end,
    OrderShowHandCard = function(ca)
        local widget = screen:GetCard(ca.handIndex % #team.cardSystem.hand) -- makes way for an enlarged copy
        return widget and not widget.transform:Find("Group_Front").gameObject.activeSelf
    end,
    OrderSetChooseCard = function(ca) return pickedCard == ca.targetId.id end,
    OrderFullLeaderPower = function() return team.cardSystem.isLeaderCardEnable end,
    OrderAddTeamBuff = function(ca) return startedBuffs[ca.buff.id] end,
    OrderExcuteAction = function(ca) return units:GetUnit(1, ca.unitId.id).currentAction.ca.id == ca.actionId.id end,
    OrderSkillAction = function(ca) return units:GetUnit(1, ca.unitId.id).currentAction:GetIsSkill() end,
}

local function ClassOf(record) return getmetatable(record.factory:GetMod(record.mod).classType) end

local function Check(order)
    local class = ClassOf(order)
    Lesson.shown[class] = true
    if class == "OrderList" then
        for index = 0, #order.orderList - 1 do Check(order.orderList[index].orderID:GetCA()) end
    elseif laterEffects[class] then
        waiting[#waiting + 1] = order
    else
        assert(effects[class](order), "The order has no effect: " .. order.idCN)
    end
end

local checkedOrders -- by guidance, their number

local function CheckOrders()
    for index = #waiting, 1, -1 do
        if laterEffects[ClassOf(waiting[index])](waiting[index]) then table.remove(waiting, index) end
    end
    for _, guidance in ipairs(guidances.lastGuildanceList) do
        local first, last = checkedOrders[guidance.uniqueId] or 0, guidance.curOrder and guidance.curOrderIndex or -1
        checkedOrders[guidance.uniqueId] = last + 1
        for index = first, last do Check(guidance.ca.orderList[index].orderID:GetCA()) end
    end
end

local listeners = {
    [Game.Enum_Event.GuildanceCondition_TimeCantPause] = CheckOrders,
    [Game.Enum_Event.OnBuffTrigger] = function(buff) startedBuffs[buff.ca.id] = true end,
    [Game.Enum_Event.OnChooseCard] = function(cardId) pickedCard = cardId end,
}

-- Enters the battle of that level. Checks its orders until the returned value is closed.
function Lesson.Enter(level)
    SampleBattle.Enter(level)
    control, guidances = bus:GetManager("BattleControlManager"), bus:GetManager("GuildanceManager")
    units, panels = bus:GetManager("UnitManager"), bus:GetManager("UIManager")
    screen, team = bus:GetManager("BattleUIManager").battleUI, control:GetTeamData(1)
    waiting, checkedOrders, startedBuffs = {}, {}, {}
    local events = bus:GetManager("EventManager")
    for event, listener in pairs(listeners) do events:AddListener(event, listener) end
    return setmetatable({}, {__close = function()
        for event, listener in pairs(listeners) do events:RemoveListener(event, listener) end
    end})
end

function Lesson.Await(what, isTrue)
    for _ = 1, 5 * 60 * 60 do
        if isTrue() then return end
        coroutine.yield()
    end
    error(what .. " doesn't come")
end

function Lesson.IsDone(name)
    local wanted = bus:GetFactory("GuildanceFactory"):GetCA(name).id
    for _, id in ipairs(guidances.excutedGuildanceID) do
        if id == wanted then return true end
    end
    return false
end

function Lesson.AwaitGuidance(name) Lesson.Await(name, function() return Lesson.IsDone(name) end) end

-- Drags a card to the ground, `x` pixels from the middle of the screen. `whileHeld` may look at it before it is dropped.
function Lesson.Drag(widget, x, whileHeld)
    local from = widget.transform.position
    local to = {x = Engine.Screen.width / 2 + x * Engine.Screen.height / 1080, y = Engine.Screen.height / 2 - 70}
    for _, move in ipairs({{from, true}, {to, true}, {to, false}}) do
        if whileHeld and not move[2] then whileHeld() end
        Input.MovePointer({x = move[1].x, y = move[1].y})
        Input.SetButton(0, move[2])
        Tour.Wait(2)
    end
    Tour.Wait(30)
end

-- Call at the end of the lesson.
function Lesson.Finish()
    for _, order in ipairs(waiting) do error("The order has had no effect: " .. order.idCN) end
    for _, id in ipairs(guidances.excutedGuildanceID) do
        local conditions = bus:GetCA(id).conditionList
        for index = 0, #conditions - 1 do Lesson.shown[ClassOf(conditions[index].conditionID:GetCA())] = true end
    end
end

return Lesson
