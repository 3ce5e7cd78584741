local Ticket = {
    self = nil,
    Btn_Back = nil,
    Btn_Signed = nil,
    Btn_Again = nil,
    Btn_Board = nil,
}
return Ticket
