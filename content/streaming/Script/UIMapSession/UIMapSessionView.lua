local MapSession = {
    self = nil,
    Btn_Back = nil,
}
return MapSession
