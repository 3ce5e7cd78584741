local DataModel = {}
return DataModel
