local BattlePause = {
    self = nil,
    Btn_Resume = nil,
    Btn_Leave = nil,
}
return BattlePause
