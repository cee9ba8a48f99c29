#pragma once

#include "runtime/base/Signal.h"
#include "runtime/files/Files.h"

#include <memory>
#include <string>

namespace Runtime
{

struct SoundFile;
class SoundReader;

/// One playback of a sound. It keeps playing even if nothing holds a `Ref` to it.
class Channel : public Object
{
public:
    /// Returns the position within the current loop, in milliseconds. It never decreases within a loop,
    /// equals the sound's length at the end, and can still be read after the end and after `Stop`.
    double Position() const;
    bool IsPlaying() const { return voice >= 0; }
    double Volume() const { return volume; }
    void SetVolume(double volume); // 0 to 1, at once
    void Stop();                   // doesn't raise `on_complete`

    /// Raised when the last loop has ended.
    Signal<> on_complete;

private:
    friend class Audio;
    friend class Sound;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    Channel(int voice, int64_t start, int64_t pass, int64_t frames, double volume);
    void Leave();

    int voice = -1; // the mixer's voice while it plays
    int64_t start = 0;
    int64_t pass = 0;   // the length of one loop, in frames
    int64_t frames = 0; // the total over all loops, from `start` on
    mutable double played = 0;
    double volume = 1;
};

/// A sound from MP3 or WAV bytes. Opening it reads only the header. It is decoded piece by piece while it
/// plays, or when `Samples` is called.
class Sound : public Object
{
public:
    static constexpr int ENDLESS = 2147483647;

    /// Throws if the bytes are not a valid sound file.
    static Ref<Sound> Read(const Bytes& bytes);
    /// Returns a sound from the application folder by name, such as "SoundClick", or null if there is none.
    /// The same name returns the same object.
    static Ref<Sound> Named(const std::string& name);

    /// Plays the sound `count` times (0 also means once). The first loop starts at `position` milliseconds.
    /// Returns null if all channels are in use. For a fade-in, pass the starting volume here, since the sound
    /// may be audible before the call returns.
    Ref<Channel> Play(double position = 0, int count = 0, double volume = 1);

    double Length() const; // milliseconds
    /// Decodes to interleaved stereo samples of -1 to 1 at 44,100 frames a second, whatever the file's
    /// format. Returns the number of frames written, which is less than `count` at the end.
    int Samples(int64_t first_frame, int count, float* out);

protected:
    ~Sound() override;

private:
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    explicit Sound(std::shared_ptr<const SoundFile> file);

    std::shared_ptr<const SoundFile> file;
    std::unique_ptr<SoundReader> samples; // created on first use
};

/// The program's sound output. Without a device, and under the simulated clock, sounds still advance and end
/// by the clock.
class Audio
{
public:
    static void Open(bool silent);
    static void Close();                  // stops every channel without raising `on_complete`
    static void Update();                 // raises `on_complete` of ended channels; the main loop calls it
    static void SetVolume(double volume); // the master volume, 0 to 1
    static double Volume();
    /// Pauses or resumes all channels.
    static void Pause(bool paused);
    static int Playing(); // the number of channels in use
};

} // namespace Runtime
