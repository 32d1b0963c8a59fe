using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Sound;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Lets the system play what a scene mixes. While there is no sound device the game is silent.</summary>
sealed unsafe class SoundDevice : IDisposable
{
    /// <summary>How long a pause lasts before the device is closed, so that the sound has faded out.</summary>
    static readonly TimeSpan fading = TimeSpan.FromSeconds(.3);

    readonly Mixer mixer;
    readonly float[] samples = new float[2048];
    readonly GCHandle self;
    SDL_AudioStream* stream;
    TimeSpan pausedFor;
    bool shallTry = true;

    public SoundDevice(Mixer mixer)
    {
        this.mixer = mixer;
        self = GCHandle.Alloc(this);
    }

    /// <summary>
    /// Opens the device while the scene plays, and closes it during a pause, since an open one wakes the processor many times a second.
    /// To be called in every frame.
    /// </summary>
    public void Follow(bool isPaused, TimeSpan elapsed)
    {
        pausedFor = isPaused ? pausedFor + elapsed : TimeSpan.Zero;
        if (pausedFor > fading) Close();
        else if (!isPaused && shallTry) Open();
    }

    /// <summary>Notes that a device was plugged in: if nothing plays yet, the next frame tries again.</summary>
    public void TryAgain() => shallTry = stream is null;

    /// <summary>Notes that a device is gone. If it was the one that plays, the next frame looks for another.</summary>
    public void Lose(SDL_AudioDeviceID device)
    {
        if (stream is not null && SDL_GetAudioStreamDevice(stream) == device) Close();
    }

    void Open()
    {
        shallTry = false;
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) != 0 || SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
        {
            SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "512");   // the default of 1024 delays sounds by 11 ms more
            var wanted = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &wanted, &Fill, GCHandle.ToIntPtr(self));
            if (stream is not null && SDL_ResumeAudioStreamDevice(stream)) return;
        }
        EngineLog.Info($"There is no sound: {SDL_GetError()}");
        Close();
        shallTry = false;
    }

    void Close()
    {
        shallTry = true;
        if (stream is not null) SDL_DestroyAudioStream(stream);
        stream = null;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Fill(nint device, SDL_AudioStream* stream, int needed, int total) => ((SoundDevice)GCHandle.FromIntPtr(device).Target!).Fill(stream, needed);

    void Fill(SDL_AudioStream* stream, int bytes)
    {
        for (var left = bytes / sizeof(float); left > 0; left -= samples.Length)
        {
            var piece = samples.AsSpan(0, Math.Min(left + left % 2, samples.Length));
            mixer.Mix(piece);
            fixed (float* start = piece) SDL_PutAudioStreamData(stream, (nint)start, piece.Length * sizeof(float));
        }
    }

    public void Dispose()
    {
        Close();
        self.Free();
    }
}
