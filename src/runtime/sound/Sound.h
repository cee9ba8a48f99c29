#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <memory>
#include <string>

namespace Runtime
{

struct SoundFile;
class SoundReader;

/// One playing of a sound. It plays on when nobody holds it.
class Channel : public Object
{
public:
    /// Milliseconds within the current pass. It never falls within a pass, is the sound's length at the end,
    /// and stays readable after the end and after `Stop`.
    double Position() const;
    bool IsPlaying() const { return voice >= 0; }
    double Volume() const { return volume; }
    void SetVolume(double volume); // 0 to 1, at once
    void Stop();                   // without a report to `on_complete`

    /// The last pass has ended.
    Signal<> on_complete;

private:
    friend class Audio;
    friend class Sound;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    Channel(int voice, int64_t start, int64_t pass, int64_t frames, double volume);
    void Leave();

    int voice = -1; // of the mixer, while it plays
    int64_t start = 0;
    int64_t pass = 0;   // frames of the sound
    int64_t frames = 0; // of all passes, from `start` on
    mutable double played = 0;
    double volume = 1;
};

/// A sound from MP3 or WAV bytes. Opening it reads its header alone; it is decoded piece by piece while it
/// plays, or when it is asked for samples.
class Sound : public Object
{
public:
    static constexpr int ENDLESS = 2147483647;

    /// Throws at once for bytes that are no sound.
    static Ref<Sound> Read(const Bytes& bytes);
    /// A sound of the application folder by its name, as "SoundClick"; none when there is no such sound. The
    /// same name gives the same object.
    static Ref<Sound> Named(const std::string& name);

    /// Starts at a position in milliseconds. Only the first pass starts there; a count of 0 or 1 plays once,
    /// n plays n times. None when all channels are taken. A fade-in passes its first volume here, since the
    /// sound may be heard before the call returns.
    Ref<Channel> Play(double position = 0, int count = 0, double volume = 1);

    double Length() const; // milliseconds
    /// Decoded stereo frames at 44,100 a second, whatever the file has: plain amplitudes of -1 to 1, left and
    /// right in turn. Gives the number of frames written, fewer at the end.
    int Samples(int64_t first_frame, int count, float* out);

protected:
    ~Sound() override;

private:
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    explicit Sound(std::shared_ptr<const SoundFile> file);

    std::shared_ptr<const SoundFile> file;
    std::unique_ptr<SoundReader> samples; // made when first asked for
};

/// The mixer over the device's sound output. Without a device, and under the simulated clock, sounds run out
/// by the clock all the same.
class Audio
{
public:
    static void Open(bool silent);
    static void Close();                  // ends every channel without a report
    static void Update();                 // reports ends; the beat calls it
    static void SetVolume(double volume); // of everything, 0 to 1
    static double Volume();
    /// Freezes every channel where it stands, and lets them go on.
    static void Pause(bool paused);
    static int Playing(); // channels in use
};

} // namespace Runtime
