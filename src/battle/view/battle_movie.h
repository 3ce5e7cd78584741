#pragma once

namespace rail {
class FrameEventPlayMovieCA;
}

namespace rail::battle {

// Plays a skill's full-screen video. Does nothing without a video manager.
void PlayMovie(const FrameEventPlayMovieCA& movie);

}  // namespace rail::battle
