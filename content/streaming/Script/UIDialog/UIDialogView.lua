local Dialog = {
    self = nil,
    Txt_Line = nil,
    Btn_Next = nil,
    Btn_Option1 = nil,
    Btn_Option2 = nil,
}
return Dialog
