local Login = {
    self = nil,
    Txt_Player = nil,
    Btn_Enter = nil,
}
return Login
