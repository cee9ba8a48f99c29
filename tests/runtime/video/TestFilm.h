#pragma once

#include "runtime/files/Files.h"
#include "runtime/sound/SoundSource.h"
#include "runtime/video/VideoCodec.h"

#include <cmath>

/// A video that tells its own time: it is red, green and blue for a second each, and in the green seconds a
/// tone sounds.
struct TestFilm
{
    static constexpr uint32_t COLOURS[] = {0xFFFF0000, 0xFF00FF00, 0xFF0000FF};

    double seconds = 3;
    bool is_mp4 = false;
    int width = 64;
    int height = 36;
    int sound_rate = Runtime::SOUND_RATE; // 0 for a video without sound

    std::shared_ptr<const Runtime::Bytes> Encode() const
    {
        Runtime::Film film;
        film.is_mp4 = is_mp4;
        film.width = width;
        film.height = height;
        film.frames = int(std::ceil(seconds * film.frame_rate));
        film.sound_rate = sound_rate;
        for (int i = 0; i < seconds * sound_rate; i++)
            film.samples.insert(film.samples.end(), 2,
                                i / sound_rate % 3 == 1 ? 0.5f * std::sin(0.1f * float(i % sound_rate)) : 0);
        std::vector<uint32_t> pixels(size_t(width * height + 64));
        film.draw = [&](int frame) {
            std::fill(pixels.begin(), pixels.end(), COLOURS[frame / film.frame_rate % 3]);
            return pixels.data();
        };
        const Runtime::VideoCodec* codec = Runtime::VideoCodec::Load();
        if (!codec)
            throw Runtime::Error("the video library was not built; see packages-check.txt");
        return std::make_shared<Runtime::Bytes>(codec->Encode(film));
    }
};
