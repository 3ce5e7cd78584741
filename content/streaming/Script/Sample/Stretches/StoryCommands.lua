-- Plays Story/EveryKind.txt, and looks at the stage whenever a line waits for the player.
local bus, Engine = Game.CBus.Instance, Game.Engine
local panels = bus:GetManager("UIManager")
local view = require("UIDialog/UIDialogView")

local function IsShown(part) return part.gameObject.activeInHierarchy end

local function AwaitPart(name)
    Tour.WaitUntil(name, function() return view[name] and IsShown(view[name]) end)
    Tour.Wait(2)
    return view[name]
end

-- The actor in one of the stage's seven places, by its horizontal position.
local function ActorAt(place)
    local stage = view.Group_Stage.self.transform
    for i = 0, stage.childCount - 1 do
        local actor = stage:GetChild(i)
        local isThere = math.abs(actor.localPosition.x - (place - 3) * 240) < 1
        if actor.name == "Group_Actor(Clone)" and isThere then return actor end
    end
end

local function Part(place, name, class) return ActorAt(place):Find(name):GetComponent(class) end

-- What must be on the stage at each line, in the story's order.
local scenes = {
    function()
        return view.Group_Stage.Img_Bg.Img.sprite and not IsShown(view.Img_Curtain) and
            not panels:GetPanel("UI/MainUI/MainUI").gameObject.activeSelf
    end,
    function()
        return Part(2, "Img_Portrait", Engine.Image).color.r < 0.6 and Part(2, "Img_Face", Engine.Image).sprite
    end,
    function() return Part(4, "Spine_Figure", Engine.SkeletonGraphic).skeletonData end,
    function()
        return view.Group_Stage.self.transform.localScale.x == 1.5 and view.Img_Mask.Img.color.r == 1 and
            not PlayerData.IsMale() and bus:GetManager("PlotManager").selectionDictionary:getInt("platform") == 3
    end,
    function() return IsShown(view.Txt_Subtitle) and Engine.GameObject.Find("videoImage(Clone)") end,
    function() return view.Txt_Tips.Txt.text:find("Regulator") end,
    function() return not IsShown(view.Img_Item) end,
}

-- What the player taps before some of the lines.
local tapsBefore = {
    [4] = {"Btn_Option2", "Btn_Option3"}, -- "A girl", then "Platform 3"
    [6] = {"Img_Item"}, -- the clue on the coin
}

return function()
    print("-- A story scene with every kind of command")
    Tour.GoTo("Main")
    Tour.Wait(10)
    local paragraph, isOver = bus:GetFactory("ParagraphFactory"):Produce("every kind")
    paragraph:OnApply(nil, nil, function() isOver = true end)
    for i, IsRight in ipairs(scenes) do
        for _, name in ipairs(tapsBefore[i] or {}) do Tour.Tap(AwaitPart(name)) end
        local button = AwaitPart("Btn_Next")
        print(("  %s: %s"):format(view.Txt_Name.Txt.text, view.Txt_Line.Txt.text))
        assert(IsRight(), "The stage doesn't show that")
        Tour.Tap(button)
    end
    Tour.WaitUntil("The scene's end", function() return isOver end)
    assert(panels:GetCurrentPanelURL() == "UI/Bag/Bag", "The bag isn't open")
    Tour.Wait(10)
    Tour.Tap(require("UIBag/UIBagView").Btn_Back)
    Tour.Wait(10)
    assert(panels:GetCurrentPanelURL() == "UI/MainUI/MainUI", "The story begins again behind the bag")
    paragraph:Recycle()
end
