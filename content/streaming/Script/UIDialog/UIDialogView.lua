local Dialog = {
    self = nil,
    Group_Stage = {
        self = nil,
        Img_Bg = nil,
        Spine_Bg = nil,
        Group_Actor = nil,
    },
    Img_Mask = nil,
    Img_Curtain = nil,
    Img_Item = nil,
    Txt_Tips = nil,
    Txt_Subtitle = nil,
    Txt_Line = nil,
    Txt_Name = nil,
    Btn_Next = nil,
    Btn_Option1 = nil,
    Btn_Option2 = nil,
    Btn_Option3 = nil,
}
return Dialog
