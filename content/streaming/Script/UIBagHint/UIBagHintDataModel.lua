local DataModel = {}
return DataModel
