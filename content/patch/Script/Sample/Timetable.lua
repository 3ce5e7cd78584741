-- The hot update replaces the packaged script with this one.
return {firstTrain = "5:45"}
