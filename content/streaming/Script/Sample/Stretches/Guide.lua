local bus = Game.CBus.Instance
local panels, guides = bus:GetManager("UIManager"), bus:GetManager("GuideManager")

local function AwaitServer(guideNO)
    Tour.WaitUntil("The guide number " .. guideNO, function() return PlayerData.guideNO == guideNO end)
    Tour.Wait(10)
end

return function()
    print("-- A guide through the panels")
    Tour.Await("The player", require("Sample/Account").SignIn)
    Net.SendGuideNO("guide.step", 0, 0) -- asks how far the player has come
    AwaitServer(0)
    Tour.GoTo("Main")
    AwaitServer(10)
    print("The main panel starts guide 10, which the server confirms; it waits for a tap on the bag")

    Tour.Tap(require("UIMainUI/UIMainUIView").Btn_Bag)
    AwaitServer(20)
    local bag = require("UIBag/UIBagView")
    Tour.Tap(bag.ScrollGrid_Items.self)
    assert(panels:GetCurrentPanelURL() == "UI/Bag/Bag", "An item could be opened during the guide")
    print("The bag starts guide 20: a tap on an item does nothing, and only the way back is open")

    Tour.Tap(bag.Btn_Back)
    assert(panels:GetCurrentPanelURL() == "UI/MainUI/MainUI", "The guided button didn't work")
    assert(not bag.self.IsGuide and not guides:ForceTryExecuteGuide(), "The guide isn't over")

    guides:SetPanelTriggerGuideInfo({1}, {"UI/Bag/BagItem"}, {20900003})
    panels:Open("UI/Bag/BagItem", "1")
    assert(not GuideOrderController.IsCurrentOrderFinish(), "The item's guide hasn't started")
    Tour.WaitUntil("The key frame", GuideOrderController.IsCurrentOrderFinish)
    guides:CompletePanelTriggerGuideId(1)
    print("An item's panel starts a guide that only the phone knows, and which waits for the panel's animation")
end
