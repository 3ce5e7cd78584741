local CardYard = {
    self = nil,
    Btn_Close = nil,
    Txt_Deck = nil,
    Txt_Played = nil,
}
return CardYard
