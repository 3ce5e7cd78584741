local Bag = {
    self = nil,
    Img_BG = nil,
    Img_Title = nil,
    ScrollGrid_Items = {
        self = nil,
        grid = {
            self = nil,
            Btn_Open = nil,
            Img_Icon = nil,
            Txt_Name = nil,
        },
    },
    Btn_Language = nil,
    Btn_Back = nil,
}
return Bag
