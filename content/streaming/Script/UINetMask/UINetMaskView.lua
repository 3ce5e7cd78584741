local NetMask = {
    self = nil,
}
return NetMask
