local gs = Game.as3R.tarnwick.execLogic.generalScript

-- Runs for a locomotive: couples three coaches to it and adds up their seats.
local makeUpTrain = [[
main:
    try $error couple couple
    ret $seats

couple:
    set $seats 0
    for $number 1 4
        new Engine.GameObject "Coach "+$number => $coach
        $coach.transform.SetParent $this.transform $false
        call seatsOfCoach $number
        selfAdd $seats
    endFor
    trace $this.name+" now pulls "+$this.transform.childCount+" coaches"
    ret

seatsOfCoach:$position:
    if $position == 1
        ret 24 // first class
    endIf
    ret 36+$position*4
]]

local function RunForNewLocomotive(script)
    local locomotive = Game.Engine.GameObject("The night express")
    local seats = gs.GSVirtualMachine(gs.CSharpGSCpuBase()):runScript(script, "main", locomotive)
    Game.Engine.GameObject.Destroy(locomotive)
    assert(seats == 116, "the script miscounted the seats")
    return seats
end

return function()
    print("-- A general script, compiled from text")
    local assembler = gs.GSAssemblerLite()
    local script = assembler:assemble(makeUpTrain, nil, "MakeUpTrain")
    print(string.format("The script counted %d seats", RunForNewLocomotive(script)))

    local container = script:ToContainerText()
    local seats = RunForNewLocomotive(assembler:assemble(container))
    print(string.format("Read back from a binary container of %d characters, it counts %d again", #container, seats))

    print("The tracing machine runs one of its functions:")
    local tracer = gs.GSVirtualMachineTheDebugger()
    tracer:setMem("$position", 3)
    tracer:runScript(script, "seatsOfCoach")
end
