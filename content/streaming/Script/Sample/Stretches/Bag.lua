local bus, engine = Game.CBus.Instance, Game.Engine
local panels, sounds = bus:GetManager("UIManager"), bus:GetManager("SoundManager")

-- Drags upwards, in units of the canvas, and a little sideways. Rests before letting go so that the list doesn't coast.
local function Drag(component, distance)
    local input, from = engine.Input, component.transform.position
    distance = distance * component.transform.lossyScale.y
    input.MovePointer({x = from.x, y = from.y})
    input.SetButton(0, true)
    for step = 0, 40 do
        local way = distance * math.min(step / 10, 1)
        input.MovePointer({x = from.x + way / 10, y = from.y + way})
        Tour.Wait(1)
    end
    input.SetButton(0, false)
    Tour.Wait(2)
end

local function TapAndReach(button, url)
    Tour.Tap(button)
    Tour.WaitUntil(url, function() return panels:GetCurrentPanelURL(true) == url end)
    Tour.Wait(10)
end

-- The text of the cell in the middle of the three that are in view.
local function MiddleName(grid)
    return grid:GetChildByIndex(grid:GetBeginIndex() + 1):Find("Txt_Name"):GetComponent(Game.UITxt).Txt.text
end

return function()
    print("-- A bag of 1,000 items")
    Tour.GoTo("Main")
    Tour.Wait(10)
    local bag, item = require("UIBag/UIBagView"), require("UIBagItem/UIBagItemView")
    local hint = require("UIBagHint/UIBagHintView")

    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Bag)
    local music = sounds:GetBgmSource()
    assert(engine.GameObject.Find("Click") and music.isPlaying, "The click or the music is silent")
    local intro = music.clip.name
    Tour.WaitUntil("The music's loop", function() return music.clip.name ~= intro end)
    assert(not engine.GameObject.Find("Click"), "The click keeps its source")
    print("A tap opens the bag with a click, and an intro leads into its music")

    local list, grid = bag.ScrollGrid_Items.self, bag.ScrollGrid_Items.grid.self
    local first = MiddleName(grid)
    Drag(list, 2050)
    local content = list.transform:Find("Viewport/Grid")
    assert(content.anchoredPosition.x == 0, "The list was pulled sideways")
    local name, cells = MiddleName(grid), content.childCount
    assert(name ~= first and cells < 10, "The grid didn't recycle its cells")
    print(("A drag scrolls from %s to %s, with %d cells for all the items"):format(first, name, cells))

    local function AskWhatItIs(story)
        local shown = MiddleName(grid)
        TapAndReach(list, "UI/Bag/BagItem")
        assert(item.Txt_Name.Txt.text == shown, "The tap opened another item")
        TapAndReach(item.Btn_Help, "UI/Bag/BagHint")
        print(story .. hint.Txt_Hint.Txt.text)
        TapAndReach(hint.Btn_Close, "UI/Bag/BagItem")
        TapAndReach(item.Btn_Back, "UI/Bag/Bag")
    end
    AskWhatItIs("A tap on it opens its panel, and another a tip above that: ")

    local texts = Game.FileTool.Read(Game.Engine.Application.dataPath .. "/patch/Translate/en/Config/ConfigLanguage.xml")
    if not texts or not texts:find('"' .. name:match("(.*)  #") .. '"', 1, true) then -- the item has no English name
        Tour.Wait(20) -- a quick second tap at the same place is ignored
        return TapAndReach(bag.Btn_Back, "UI/MainUI/MainUI")
    end
    local function Shown() return MiddleName(grid), bag.Img_Title.Img.sprite.rect.width end
    local chinese, chineseWidth = Shown()
    assert(chinese == name, "The bag lost its place")
    TapAndReach(bag.Btn_Language, "UI/Bag/Bag")
    local english, englishWidth = Shown()
    assert(english ~= chinese and englishWidth ~= chineseWidth, "The language didn't change")
    print(("Back in the bag, a switch to English turns %s into %s, and the title picture from %d to %d pixels wide")
        :format(chinese, english, chineseWidth, englishWidth))
    AskWhatItIs("Its tip is in English, too: ")

    TapAndReach(bag.Btn_Language, "UI/Bag/Bag")
    assert(Shown() == chinese, "The language didn't change back")
    TapAndReach(bag.Btn_Back, "UI/MainUI/MainUI")
end
