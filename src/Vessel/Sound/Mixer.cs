namespace Vessel.Sound;

/// <summary>
/// Mixes the sounds of a scene. The scene's clock decides which sounds are playing, so the game behaves the same without a sound device. If there is
/// one, it gets its samples from <see cref="Mix"/> on a thread of its own.
/// </summary>
public sealed class Mixer
{
    /// <summary>The number of samples per second in each channel.</summary>
    public const int Rate = 48000;

    /// <summary>How many seconds a sound is kept after its end, since the device plays it a little later than the game.</summary>
    const float DeviceDelay = .5f;

    readonly List<Voice> voices = [];
    readonly Lock gate = new();
    volatile bool isPaused;
    volatile bool isSilent;
    float volume;

    /// <summary>Whether the output is muted. Sounds continue to play, but cannot be heard.</summary>
    public bool IsSilent { get => isSilent; set => isSilent = value; }

    internal bool IsPlaying(SoundSource source)
    {
        foreach (var voice in voices)
            if (voice.Source == source && voice.IsPlaying) return true;
        return false;
    }

    internal void Play(Voice voice)
    {
        lock (gate) voices.Add(voice);
    }

    internal void Stop(SoundSource source, bool shotsToo)
    {
        foreach (var voice in voices)
            if (voice.Source == source && (shotsToo || !voice.IsShot)) voice.Stop();
    }

    internal void Advance(Clock clock)
    {
        isPaused = clock.IsPaused;
        if (isPaused || voices.Count == 0) return;
        foreach (var voice in voices) voice.Advance(clock.UnscaledDelta);
        lock (gate) voices.RemoveAll(static voice => voice.SecondsOver > DeviceDelay);
    }

    /// <summary>Fills a buffer with the next samples, interleaved for the left and the right channel. Callable from any thread.</summary>
    public void Mix(Span<float> stereo)
    {
        stereo.Clear();
        var (before, after) = (volume, isPaused || isSilent ? 0 : 1);
        volume = after;
        if (isPaused && before == 0) return;   // during a pause sounds stop, but while they are only muted they continue

        lock (gate)
            foreach (var voice in voices) voice.MixInto(stereo);
        for (var i = 0; i < stereo.Length; i++)
            stereo[i] = Soften(stereo[i] * (before + (after - before) * i / stereo.Length));
    }

    /// <summary>Reduces samples that are too loud. Cutting them off would crackle.</summary>
    static float Soften(float sample)
    {
        const float loud = .8f, room = 1 - loud;
        var over = Math.Abs(sample) - loud;
        return over <= 0 ? sample : MathF.CopySign(loud + room * MathF.Tanh(over / room), sample);
    }
}

/// <summary>A clip that is being played.</summary>
sealed class Voice(SoundSource source, SoundClip clip)
{
    readonly float shotVolume = 1;
    readonly float shotPitch;
    volatile bool stopped;
    float time;

    /// <summary>Creates a shot: a sound with a volume and pitch of its own, which continues when the source plays another clip.</summary>
    public Voice(SoundSource source, SoundClip clip, float volume, float pitch) : this(source, clip) =>
        (IsShot, shotVolume, shotPitch) = (true, volume, pitch);

    public SoundSource Source => source;

    public bool IsShot { get; }

    float Volume => source.Volume * source.Gain * shotVolume;

    float Pitch => IsShot ? shotPitch : source.Pitch;

    bool Loops => !IsShot && source.Loops;

    // ---- For the game ----

    public bool IsPlaying => !stopped && SecondsOver == 0;

    /// <summary>How many seconds ago the sound has ended; 0 while it plays.</summary>
    public float SecondsOver { get; private set; }

    public void Stop() => stopped = true;

    public void Advance(float seconds)
    {
        time += seconds * Pitch;
        if (stopped || (time >= clip.Seconds && !Loops)) SecondsOver += seconds;
        else if (time >= clip.Seconds) time = clip.Seconds > 0 ? time % clip.Seconds : 0;
    }

    // ---- For the sound device, on its thread ----

    SampleReader? reader;
    ArraySegment<float> piece;   // samples that were read from the clip
    int next;   // the index of the next sample in them
    (float Left, float Right) from;   // a sample of the clip
    (float Left, float Right) to;     // the sample after it
    float between = 1;   // the position between these samples, from 0 to 1
    float gain = -1;   // the volume at the end of the last buffer; negative before the first
    bool ended;

    public void MixInto(Span<float> stereo)
    {
        if (ended) return;
        try
        {
            var (before, after) = (gain < 0 ? Volume : gain, stopped ? 0 : Volume);   // the volume changes gradually, since a jump would click
            var step = Pitch * clip.Rate / Mixer.Rate;
            for (var i = 0; i < stereo.Length; i += 2, between += step)
            {
                for (; between >= 1; between--)
                    if (!TakeSample()) { ended = true; return; }
                var loudness = before + (after - before) * i / stereo.Length;
                stereo[i] += (from.Left + (to.Left - from.Left) * between) * loudness;
                stereo[i + 1] += (from.Right + (to.Right - from.Right) * between) * loudness;
            }
            gain = after;
            ended = stopped;
        }
        catch (Exception failure)
        {
            ended = true;
            EngineLog.Error($"A sound on '{source.Object?.Name}' stops: {failure.Message}");
        }
    }

    bool TakeSample()
    {
        if (next >= piece.Count && !TakePiece()) return false;
        from = to;
        to = (piece[next], piece[next + 1]);
        next += 2;
        return true;
    }

    bool TakePiece()
    {
        reader ??= clip.Open();
        piece = reader.Next();
        if (piece.Count == 0 && Loops)
        {
            reader.Rewind();
            piece = reader.Next();
        }
        next = 0;
        return piece.Count > 0;
    }
}
