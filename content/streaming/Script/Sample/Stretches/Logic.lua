local bus = Game.CBus.Instance

return function()
    print("-- A rule from the logic table")
    local fare = bus:GetFactory("LogicFactory"):Produce("票价")
    local short, long = fare:ExecuteAsRootLogic(nil, {"40"}), fare:ExecuteAsRootLogic(nil, {"250"})
    fare:Recycle()
    print(string.format("A ticket for 40 km costs %d coins, one for 250 km %d with its discount", short, long))
    assert(short == 120 and long == 600, "the fares are wrong")
end
