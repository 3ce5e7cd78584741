return {firstTrain = "6:30"}
