// The spectrum of what an audio source is playing.

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "engine/media/audio.h"

namespace rail::engine {

namespace {

constexpr double fullTurn = 2 * std::numbers::pi;

// `part` runs from 0 to 1 across the window.
double BlackmanHarris(double part) {
    const double angle = fullTurn * part;
    return 0.35875 - 0.48829 * std::cos(angle) + 0.14128 * std::cos(2 * angle) - 0.01168 * std::cos(3 * angle);
}

}  // namespace

float AudioClip::SampleAt(double seconds) const {
    double sample = 0;
    for (const Vector2& tone : tones) sample += tone.y * std::sin(fullTurn * tone.x * seconds);
    return static_cast<float>(sample);
}

void AudioSource::GetSpectrumData(std::span<float> bands) const {
    std::ranges::fill(bands, 0.0f);
    if (!IsPlaying() || !clip || clip->frequency <= 0 || mute) return;

    std::vector<double> samples(2 * bands.size());
    const auto count = static_cast<double>(samples.size());
    double windowSum = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const auto position = static_cast<double>(i);
        const double weight = BlackmanHarris(position / count);
        samples[i] = weight * volume * clip->SampleAt(_time + position * pitch / clip->frequency);
        windowSum += weight;
    }
    // A direct transform: callers ask for a few dozen bands, a few times a second.
    for (std::size_t band = 0; band < bands.size(); ++band) {
        const std::complex<double> step = std::polar(1.0, -fullTurn * static_cast<double>(band) / count);
        std::complex<double> phase = 1, sum = 0;
        for (const double sample : samples) {
            sum += sample * phase;
            phase *= step;
        }
        bands[band] = static_cast<float>(2 * std::abs(sum) / windowSum);
    }
}

}  // namespace rail::engine
