/*
 * Turns a movie record into play options and hands them to the video manager found on the bus.
 * Timing, layer and offset come from the record, while stopping the background music is fixed here
 * for every movie.
 */
#include "battle/view/battle_movie.h"

#include "core/bus/cbus.h"
#include "records/frame_event_play_movie_ca.h"
#include "ui/media/video_manager.h"

namespace rail::battle {

void PlayMovie(const FrameEventPlayMovieCA& movie) {
    auto* videos = CBus::Instance().Find<ui::VideoManager>();
    if (videos == nullptr) return;
    const ui::VideoManager::PlayOptions options{
        .isStopBGM = true,
        .fadeInFrame = movie.fadeInFrame,
        .fadeOutFrame = movie.fadeOutFrame,
        .duration = movie.duration,
        .pauseFrame = movie.pauseFrame,
        .pauseStartFrame = movie.pauseStartFrame,
        .layer = movie.layerType.Text(),
        .yOffset = static_cast<float>(movie.yOffset),
    };
    videos->Play(movie.moviePath, options);
}

}  // namespace rail::battle
