local BattlePause = {
    self = nil,
    Btn_Resume = nil,
}
return BattlePause
