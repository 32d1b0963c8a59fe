using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Sound;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Plays the output of a scene's mixer on the system's sound device. Without a device, the game is silent.</summary>
sealed unsafe class SoundDevice : IDisposable
{
    /// <summary>How long a pause lasts before the device is closed, so that the sound has faded out.</summary>
    static readonly TimeSpan fading = TimeSpan.FromSeconds(.3);

    readonly Mixer mixer;
    readonly float[] samples = new float[2048];
    readonly GCHandle self;
    SDL_AudioStream* stream;
    TimeSpan pausedFor;
    bool shouldOpen = true;

    public SoundDevice(Mixer mixer)
    {
        this.mixer = mixer;
        self = GCHandle.Alloc(this);
    }

    /// <summary>
    /// Opens the device while the scene plays, and closes it during a pause, since an open one wakes the processor many times a second. Called in
    /// every frame.
    /// </summary>
    public void Update(bool isPaused, TimeSpan elapsed)
    {
        pausedFor = isPaused ? pausedFor + elapsed : TimeSpan.Zero;
        if (pausedFor > fading) Close();
        else if (!isPaused && shouldOpen) Open();
    }

    /// <summary>Called when a device was plugged in: if none is open, the next frame tries to open one.</summary>
    public void OnDeviceAdded() => shouldOpen = stream is null;

    /// <summary>Called when a device was removed: if it was the open one, the next frame tries to open another.</summary>
    public void OnDeviceRemoved(SDL_AudioDeviceID device)
    {
        if (stream is not null && SDL_GetAudioStreamDevice(stream) == device) Close();
    }

    void Open()
    {
        shouldOpen = false;
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) != 0 || SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
        {
            SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "512");   // the default of 1024 delays sounds by 11 ms more
            var wanted = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &wanted, &Fill, GCHandle.ToIntPtr(self));
            if (stream is not null && SDL_ResumeAudioStreamDevice(stream)) return;
        }
        EngineLog.Info($"There is no sound: {SDL_GetError()}");
        Close();
        shouldOpen = false;
    }

    void Close()
    {
        shouldOpen = true;
        if (stream is not null) SDL_DestroyAudioStream(stream);
        stream = null;
    }

    /// <summary>Called by SDL on a thread of its own when the device needs more samples.</summary>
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
