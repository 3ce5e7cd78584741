local MainUI = {
    self = nil,
    Txt_Player = nil,
}
return MainUI
