local bus = Game.CBus.Instance

local function Describe(draw)
    local from = draw.source and (draw.source.name or "the image") or "nothing"
    local to = draw.target and (draw.target.name or "an image") or "the screen"
    local by = draw.material and draw.material.name .. (draw.pass < 0 and "" or ", pass " .. draw.pass) or "a copy"
    return "  " .. from .. " to " .. to .. " by " .. by
end

return function()
    print("-- How one frame gets its effects: each line draws one image to another")
    Tour.GoTo("Main")
    local Engine, resources = Game.Engine, bus:GetManager("ResManager")
    local object = Engine.GameObject("Effects camera")
    local camera, view = object:AddComponent(Engine.Camera), bus:GetManager("MainManager").cam
    camera.fieldOfView = view:GetComponent(Engine.Camera).fieldOfView
    object.transform.position, object.transform.rotation = view.transform.position, view.transform.rotation
    object:AddComponent(Game.VJUBer).profile = resources:GetRes("Look/Evening", Engine.PostProfile, object)
    local blur = object:AddComponent(Game.RadialBlur)
    blur:Init()
    blur:SetPropertyFloat("_Strength", 0.3)
    blur:Enable(true)

    Engine.Recorder.Start()
    Tour.Wait(2)
    Engine.Recorder.Stop()
    local isOurs, isOver, lines = false, false, {}
    for _, draw in ipairs(Engine.Recorder.Take()) do
        if draw.kind == Engine.DrawKind.Camera then
            isOver = isOver or isOurs
            isOurs = draw.name == object.name
        elseif draw.kind == Engine.DrawKind.Blit and isOurs and not isOver then
            lines[#lines + 1] = Describe(draw)
        end
    end
    print(table.concat(lines, "\n"))
    blur:Destroy()
    Engine.GameObject.Destroy(object)
end
