local Furnish = {
    self = nil,
    Btn_Crate = nil,
    Btn_Bench = nil,
    Btn_Table = nil,
    Btn_Remove = nil,
    Btn_Done = nil,
}
return Furnish
