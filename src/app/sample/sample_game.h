#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "app/sample/content_server.h"
#include "app/sample/game_server.h"
#include "app/sample/new_player.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/testing/temp_folder.h"
#include "engine/time/routine_host.h"

namespace rail {

struct SamplePhone {
    int width = 1920, height = 1080;
    int gigabytes = 8;  // little memory lowers the graphics settings
};

// A new installation of the sample game with its servers, run as fast as it can. What the player does is in
// Script/Sample/Tour.lua, which reports it to `tell`, line by line.
class SampleGame {
public:
    using Tell = std::function<void(std::string_view line)>;

    // `errorCount` counts the logged errors, including those of shutting down. A given folder is emptied, and gets a
    // picture of the screen for each line that is told.
    SampleGame(Tell tell, int& errorCount, const std::string& pictureFolder = "", const SamplePhone& phone = {});

    // Plays one stretch, "all", or the first hour if `name` is empty, and ends logged out. The first call also starts
    // and updates the game. Returns false for an unknown name, after telling the known ones.
    bool Play(std::string_view name);

private:
    using Time = std::chrono::steady_clock;

    struct Installation {
        Installation(const std::string& pictureFolder, const SamplePhone& phone);
        engine::TempFolder device;
        engine::Engine engine;
    };

    void TakePicture(std::string_view line);
    bool RunUntil(const std::function<bool()>& isDone);  // logs an error and returns false if the game is stuck

    Time::time_point _lastOutput = Time::now();  // when something was told or logged
    const Tell _tell;
    int& _errorCount;
    const bool _takesPictures;
    std::string _heading = "Start";             // the last one told, for the pictures' names
    std::map<std::string, int> _pictureCounts;  // by heading
    const engine::LogSubscription _log;
    Installation _installation;
    engine::RoutineHost _photographer;
    SampleGameServer _gameServer;
    SampleContentServer _contentServer;
    NewPlayer _player;
};

}  // namespace rail
