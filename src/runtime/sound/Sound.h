#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <string>

namespace Runtime
{

class Sound;
class AudioDevice;

/// One playing of a sound. It plays on when nobody holds it.
class Channel : public Object
{
public:
    /// Milliseconds within the current pass; it stays readable after the end and after `Stop`.
    double Position() const;
    bool IsPlaying() const;
    double Volume() const { return volume; }
    void SetVolume(double volume); // 0 to 1, at once
    void Stop();                   // without a report to `on_complete`

    /// The last pass has ended.
    Signal<> on_complete;

private:
    friend class Audio;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    Channel(const Ref<Sound>& sound, double start, int passes, double volume);

    Ref<Sound> sound;
    double volume = 1;
    double start = 0;
    int passes = 1;
    uint64_t id = 0;
};

/// A sound from MP3 or WAV bytes. It is decoded when it is first asked for samples or played.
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
    /// n plays n times. None when all channels are taken.
    Ref<Channel> Play(double position = 0, int count = 0, double volume = 1);

    double Length() const; // milliseconds
    /// Decoded stereo frames at 44,100 a second, whatever the file has: plain amplitudes of -1 to 1, left and
    /// right in turn. Gives the number of frames written, fewer at the end.
    int Samples(int64_t first_frame, int count, float* out);

protected:
    ~Sound() override;

private:
    friend class Audio;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    struct Data;
    explicit Sound(std::shared_ptr<Data> data);

    std::shared_ptr<Data> data;
};

/// The mixer over the device's sound output. Without a device, and under the simulated clock, sounds run out
/// by the clock all the same.
class Audio
{
public:
    static void Open(bool silent);
    static void Close();
    static void Update();                 // reports ends; the beat calls it
    static void SetVolume(double volume); // of everything, 0 to 1
    static double Volume();
    /// Freezes every channel where it stands, and lets them go on.
    static void Pause(bool paused);
    static int Playing(); // channels in use

private:
    friend class Channel;
    friend class Sound;
};

} // namespace Runtime
