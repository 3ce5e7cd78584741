local MainUI = {
    self = nil,
    Txt_Player = nil,
    Btn_Shop = nil,
    Txt_Gems = nil,
    Btn_Journey = nil,
    Btn_Home = nil,
    Btn_Battle = nil,
    Btn_Bag = nil,
    Btn_Furnish = nil,
    Btn_Station = nil,
}
return MainUI
