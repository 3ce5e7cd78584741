local Waiting = {
    self = nil,
}
return Waiting
