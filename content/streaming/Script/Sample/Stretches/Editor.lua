-- This process plays both sides: an editor sends requests about a game object, and the game replies.
return function()
    print("-- An editor looks into the game, over the network")
    local as3R, GameObject = Game.as3R, Game.Engine.GameObject
    local Object, Array, FRef = as3R.FlashCore.createObject, as3R.AS3Array, as3R.FRef
    local Pair = as3R.tarnwick.net.PackedSocketPair
    local function Ignore() end

    local coach = GameObject("Dining coach")
    local game
    local function Answer(request)
        print("The game is asked: " .. request:ToString())
        local object = GameObject.Find(request:getString("object"))
        local call, read = request:getObject("call"), request:getObject("read")
        local before, after = Object(), Object()
        for i = 0, read.Length - 1 do before:Add(read:getString(i), FRef.getProperty(object, read:getString(i))) end
        FRef.callProperty(object, call:getString("method"), {call:getObject("argument")})
        for i = 0, read.Length - 1 do after:Add(read:getString(i), FRef.getProperty(object, read:getString(i))) end
        game:sendObject(Object("before", before, "after", after), true)
    end
    local port = 6661
    repeat  -- until a free port is found
        port = port + 1
        game = Pair("127.0.0.1", port, nil, 0, Ignore, Answer, "tzq", "littleEndian", Ignore)
    until game.serverSocket.serverSocket.listening

    local answer, editor
    local function Ask()
        local call = Object("method", "SetActive", "argument", false)
        editor:sendObject(Object("object", "Dining coach", "read", Array("name", "activeSelf"), "call", call), true)
    end
    local function Note(value) answer = value end
    editor = Pair("127.0.0.1:0", 0, "127.0.0.1", port, Ask, Note, "tzq", "littleEndian", Ignore)
    while answer == nil do coroutine.yield() end
    print("The editor saw before the call: " .. answer:getObject("before"):ToString())
    print("and after it: " .. answer:getObject("after"):ToString())
    editor:destroy()
    game:destroy()
    GameObject.Destroy(coach)
end
