namespace Vessel.Sound;

/// <summary>A place where sounds come from. It plays, and says that it plays, also where nobody can hear it.</summary>
public sealed class SoundSource : Component
{
    /// <summary>What <see cref="Play"/> plays.</summary>
    public SoundClip? Clip;

    /// <summary>Whether the clip begins again at its end.</summary>
    public bool Loops;

    /// <summary>From 0 to 1; heard at once, also by what plays already.</summary>
    [field: Cloned]
    public float Volume { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>A second factor for the volume, from 0 to 1. It lowers a source for a while without touching <see cref="Volume"/>, which may be fading.</summary>
    [field: Cloned]
    public float Gain { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>How much faster than recorded, and so how much higher: 2 is an octave up. Shots keep the pitch they began with.</summary>
    [field: Cloned]
    public float Pitch { get; set => field = Math.Clamp(value, 0, 8); } = 1;

    /// <summary>Whether the clip or a shot is still going on.</summary>
    public bool IsPlaying => IsOn && Scene.Sound.IsPlaying(this);

    /// <summary>Plays the clip from its beginning. A source that is off stays silent.</summary>
    public void Play()
    {
        if (!IsOn) return;
        Scene.Sound.Stop(this, shotsToo: false);
        if (Clip is not null) Scene.Sound.Play(new(this, Clip));
    }

    /// <summary>Plays a clip once, over whatever plays already.</summary>
    public void PlayShot(SoundClip clip, float volume = 1)
    {
        if (IsOn) Scene.Sound.Play(new(this, clip, volume, Pitch));
    }

    /// <summary>Silences the clip and all shots.</summary>
    public void Stop() => Object.Scene?.Sound.Stop(this, shotsToo: true);

    protected override void OnDisabled() => Stop();
}
