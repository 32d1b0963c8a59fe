using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Sound;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Lets the system play what a scene mixes. Where there is no sound device the game is silent.</summary>
sealed unsafe class SoundDevice : IDisposable
{
    readonly Mixer mixer;
    readonly float[] samples = new float[2048];
    readonly SDL_AudioStream* stream;
    GCHandle self;

    SoundDevice(Mixer mixer)
    {
        this.mixer = mixer;
        self = GCHandle.Alloc(this);
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "512");   // the default of 1024 delays sounds by 11 ms more
        var wanted = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &wanted, &Fill, GCHandle.ToIntPtr(self));
    }

    public static SoundDevice? Open(Mixer mixer)
    {
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
        {
            var device = new SoundDevice(mixer);
            if (device.stream is not null && SDL_ResumeAudioStreamDevice(device.stream)) return device;
            device.Dispose();
        }
        EngineLog.Info($"There is no sound: {SDL_GetError()}");
        return null;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Fill(nint device, SDL_AudioStream* stream, int needed, int total) => ((SoundDevice)GCHandle.FromIntPtr(device).Target!).Fill(needed);

    void Fill(int bytes)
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
        if (stream is not null) SDL_DestroyAudioStream(stream);
        self.Free();
    }
}
