local MainUI = {
    self = nil,
    Txt_Player = nil,
    Btn_Bag = nil,
}
return MainUI
