-- The sample's railway line, from Harbour to Summit. Speeds are in the server's units, of which 20 are a metre per second.
require("Train")
local Places = require("Sample/Places")

local Line = {id = 82700001, harbour = 1, summit = 2, cruise = 1200, crate = 82800001, tree = 82800002, boar = 82800003}

-- The route as the server would send it. An event's distance is what remains of its segment.
function Line.Route()
    local route = {
        {name = "Plains", isForward = true, length = 1805,
         box_events = {{id = Line.crate, distance = 1400}}, events = {{id = Line.tree, distance = 700}}},
        {name = "Marsh", isForward = false, length = 1808, events = {{id = Line.boar, distance = 400}}},
        {name = "Hills", isForward = true, length = 2203},
    }
    for _, segment in ipairs(route) do
        segment.lineId, segment.beginId, segment.targetId = Line.id, Line.harbour, Line.summit
    end
    return route
end

Line.length = 0
for _, segment in ipairs(Line.Route()) do Line.length = Line.length + segment.length end

-- The id of the road section at that distance from Harbour.
function Line.SectionAt(distance)
    for _, part in ipairs(HomeUpdateHandler.GetCA(Line.id, "HomeLineFactory").lineMsg) do
        if distance < part.lineMax then return part.id end
    end
end

local bus, State = Game.CBus.Instance, Game.Dravn.TrainState
local departure = "Train/CutScenes/Departure"

-- Shows the train on the route's first segment, of which so much remains, and then calls `onShown`.
function Line.Show(route, remaining, onShown)
    bus:GetManager("TrainManager"):InitBasicEnv(PlayerData.coaches, PlayerData.ram, route, 0, remaining)
    Places.Show("TrainMap", onShown)
end

-- Shows the sky and the weather of the road section that the train is on. Returns its id, or nil while the map loads.
function Line.FollowTrain()
    local train, environment = bus:GetManager("TrainManager"), bus:GetManager("TrainEnvirParamManager")
    local chunks = bus:GetManager("SliceSceneManager", true)
    if not train.IsInTrainMap or (chunks and #chunks.loadedScene == 0) then return end
    local section = Line.SectionAt(Line.length - train.RemainDistance)
    if section and section ~= environment.lastPathID then environment:SetSpline(section) end
    return section
end

-- The player may look at the train from all sides, but neither from under the ground nor upside down.
function Line.KeepCameraUpright()
    local train = bus:GetManager("TrainManager")
    local rig = train.IsInTrainMap and train.InternalTrainManager.FreeCamera
    if not rig then return end
    local pitch = math.max(5, math.min(rig.m_pitch, 75))
    if pitch == rig.m_pitch then return end
    rig:SetCameraAngle(rig.m_yaw, pitch)
    rig:AdjustCamera()
end

-- Shows the train in Harbour, where the guard waves it off.
function Line.Depart()
    Line.isShown, Line.isWavedOff = false, false
    Line.Show(Line.Route(), 1750, function()
        Line.isShown = true
        bus:GetManager("TimelineManager"):AddTimeLine(0, departure, Game.Engine.Vector3(0, 0, 0), function()
            Line.isWavedOff = true
            bus:GetManager("TimelineManager"):CompleteRemoveTimeLine(departure)
            bus:GetManager("TrainManager"):Drive(Line.cruise)
        end)
    end)
end

function Line.IsShown() return bus:GetManager("TrainManager").IsInTrainMap end

-- Whether the train is between two stations. It keeps going while the player is at home.
function Line.IsUnderWay()
    local state = bus:GetManager("TrainManager").CurrTrainState
    return state ~= State.None and state ~= State.Arrive
end

-- Shows the train, which departs if it is at a station. That takes a ticket.
function Line.Open()
    if Line.IsUnderWay() then
        Places.Show("TrainMap")
    elseif PlayerData.hasTicket then
        Line.Depart()
    else
        bus:GetManager("UIManager"):Open("UI/Ticket/Ticket")
    end
end

function Train.on.Box(_, _, index) bus:GetManager("TrainManager"):DeleteBoxByIndex(index) end
function Train.on.Event(_, id) bus:GetManager("UIManager"):Open("UI/Obstacle/Obstacle", tostring(id)) end

-- Fights for the way past what has stopped the train. If that is lost, the obstacle is still there.
function Line.Fight()
    local train = bus:GetManager("TrainManager")
    train:LevelEventMaybeFinish()
    require("Sample/Battle").Open(nil, nil, function(isWon)
        if not isWon then return train:LevelEventNotFinish() end
        train:LevelEventFinish()
        train:Drive(Line.cruise)
    end)
end

-- Shows the station, where a journey is over.
function Line.Leave()
    bus:GetManager("TimelineManager"):CompleteRemoveTimeLine(departure)
    bus:GetManager("TrainManager"):TravelOver()
    Places.Show("Station")
end

return Line
