local bus, Engine = Game.CBus.Instance, Game.Engine
local view = require("UIDialog/UIDialogView")

local function AwaitButton(name)
    Tour.WaitUntil(name, function() return view[name] and view[name].gameObject.activeInHierarchy end)
    Tour.Wait(2)
    return view[name]
end

local function ReadLine()
    local button = AwaitButton("Btn_Next")
    local line = view.Txt_Line.Txt.text
    print(("  %s: %s"):format(view.Txt_Name.Txt.text, line))
    Tour.Tap(button)
    return line
end

local function TextOf(object) return object:GetComponent(Engine.Label).text end

return function()
    print("-- A story scene, read from a text file")
    local paragraph, choice = bus:GetFactory("ParagraphFactory"):Produce("first day")
    paragraph:OnApply(nil, nil, function(_, option) choice = option end)
    ReadLine()
    local apples = AwaitButton("Btn_Option2")
    print(('  The player may answer "%s", and answers "%s"'):format(TextOf(view.Btn_Option1), TextOf(apples)))
    Tour.Tap(apples)
    assert(ReadLine():find("Good"), "The story took the other branch")

    local subtitles = {}
    Tour.WaitUntil("The scene's end", function()
        local label = Engine.GameObject.Find("Text")
        if label and TextOf(label) ~= subtitles[#subtitles] then
            subtitles[#subtitles + 1] = TextOf(label)
            assert(Engine.GameObject.Find("Lens(Clone)"), "The cut scene's camera is off")
            print("  In a cut scene with its own camera, a speech bubble says: " .. TextOf(label))
        end
        return choice
    end)
    assert(#subtitles == 2, "A subtitle is missing")
    assert(choice == 2 and bus:GetManager("PlotManager").selectionDictionary:getInt("cargo") == 2, "The choice is lost")
    paragraph:Recycle()
end
