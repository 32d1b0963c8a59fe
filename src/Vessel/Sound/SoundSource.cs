namespace Vessel.Sound;

/// <summary>Plays sounds. Without a sound device it behaves in the same way, but nothing is heard.</summary>
public sealed class SoundSource : Component
{
    /// <summary>The clip that <see cref="Play"/> plays; null for none.</summary>
    public SoundClip? Clip;

    /// <summary>Whether the clip begins again at its end.</summary>
    public bool Loops;

    /// <summary>The volume, from 0 to 1. Changes also affect sounds that are playing already.</summary>
    [field: Cloned]
    public float Volume { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>A second factor for the volume, from 0 to 1. It lowers a source for a while without touching <see cref="Volume"/>, which may be fading.</summary>
    [field: Cloned]
    public float Gain { get; set => field = Math.Clamp(value, 0, 1); } = 1;

    /// <summary>The playback speed, which also changes the pitch: 2 is an octave higher. Shots keep the value with which they began.</summary>
    [field: Cloned]
    public float Pitch { get; set => field = Math.Clamp(value, 0, 8); } = 1;

    /// <summary>Whether the clip or a shot is playing.</summary>
    public bool IsPlaying => IsOn && Scene.Sound.IsPlaying(this);

    /// <summary>Plays <see cref="Clip"/> from its beginning. Does nothing while the component is off.</summary>
    public void Play()
    {
        if (!IsOn) return;
        Scene.Sound.Stop(this, shotsToo: false);
        if (Clip is not null) Scene.Sound.Play(new(this, Clip));
    }

    /// <summary>Plays a clip once, in addition to what is playing already.</summary>
    public void PlayShot(SoundClip clip, float volume = 1)
    {
        if (IsOn) Scene.Sound.Play(new(this, clip, volume, Pitch));
    }

    /// <summary>Stops the clip and all shots.</summary>
    public void Stop() => Object.Scene?.Sound.Stop(this, shotsToo: true);

    protected override void OnDisabled() => Stop();
}
