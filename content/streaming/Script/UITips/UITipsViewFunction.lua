local ViewFunction = {}
return ViewFunction
