namespace Vessel.Sound;

/// <summary>
/// All that sounds in a scene. The scene's clock decides what still plays, so that the game behaves the same without a
/// sound device; where there is one, it takes its samples from here, on a thread of its own.
/// </summary>
public sealed class Mixer
{
    /// <summary>Samples a second, for each ear.</summary>
    public const int Rate = 48000;

    // The device hears a sound a little later than the game plays it.
    const float Reverberation = .5f;

    readonly List<Voice> voices = [];
    readonly Lock gate = new();
    volatile bool isPaused, isSilent;
    float volume;

    /// <summary>Whether nothing is heard for now. All that plays goes on, as if it were.</summary>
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
        lock (gate) voices.RemoveAll(static voice => voice.SecondsOver > Reverberation);
    }

    /// <summary>Fills in what is to be heard next, for the left and the right ear in turn. Callable from any thread.</summary>
    public void Mix(Span<float> stereo)
    {
        stereo.Clear();
        var (before, after) = (volume, isPaused || isSilent ? 0 : 1);
        volume = after;
        if (isPaused && before == 0) return;   // what is only silent goes on

        lock (gate)
            foreach (var voice in voices) voice.MixInto(stereo);
        for (var i = 0; i < stereo.Length; i++)
            stereo[i] = Soften(stereo[i] * (before + (after - before) * i / stereo.Length));
    }

    /// <summary>Bends what is too loud, since cutting it off would crackle.</summary>
    static float Soften(float sample)
    {
        const float loud = .8f, room = 1 - loud;
        var over = Math.Abs(sample) - loud;
        return over <= 0 ? sample : MathF.CopySign(loud + room * MathF.Tanh(over / room), sample);
    }
}

/// <summary>One clip while it plays.</summary>
sealed class Voice(SoundSource source, SoundClip clip)
{
    readonly float shotVolume = 1, shotPitch;
    volatile bool stopped;
    float time;

    /// <summary>A shot, which goes its own way whatever else the source does.</summary>
    public Voice(SoundSource source, SoundClip clip, float volume, float pitch) : this(source, clip) =>
        (IsShot, shotVolume, shotPitch) = (true, volume, pitch);

    public SoundSource Source => source;

    public bool IsShot { get; }

    float Volume => source.Volume * source.Gain * shotVolume;

    float Pitch => IsShot ? shotPitch : source.Pitch;

    bool Loops => !IsShot && source.Loops;

    // ---- For the game ----

    public bool IsPlaying => !stopped && SecondsOver == 0;

    /// <summary>How long ago it ended.</summary>
    public float SecondsOver { get; private set; }

    public void Stop() => stopped = true;

    public void Advance(float seconds)
    {
        time += seconds * Pitch;
        if (stopped || (time >= clip.Seconds && !Loops)) SecondsOver += seconds;
        else if (time >= clip.Seconds) time = clip.Seconds > 0 ? time % clip.Seconds : 0;
    }

    // ---- For the ear ----

    SampleReader? reader;
    ArraySegment<float> piece;
    int next;
    (float Left, float Right) from, to;
    float between = 1, gain = -1;
    bool ended;

    public void MixInto(Span<float> stereo)
    {
        if (ended) return;
        try
        {
            var (before, after) = (gain < 0 ? Volume : gain, stopped ? 0 : Volume);   // changes glide, or they would click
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
            EngineLog.Error($"A sound on '{source.Object?.Name}' breaks off: {failure.Message}");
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
