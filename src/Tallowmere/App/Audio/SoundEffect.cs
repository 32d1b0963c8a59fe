using Vessel;

namespace Tallowmere.App.Audio;

/// <summary>Plays a sound for its object, with a varying pitch and a minimum distance in frames between repetitions.</summary>
public class SoundEffect : Component
{
    static readonly Dictionary<string, (Clock Clock, int Frame)> framesPerSound = [];   // with the clock, because frame numbers of different scenes cannot be compared

    [Cloned] internal string? _soundETID;
    [Cloned] internal float _basePitch = 1, _pitchVariation;

    /// <summary>The number of frames for which no component may repeat the sound; 0 for no limit.</summary>
    [Cloned] internal int _frameDelayBeforeNext;
    [Cloned] internal bool _playOnEnable = true;

    public void SetupFromData(SoundEffectData data) => (_soundETID, _pitchVariation) = (data.SoundEffectEtid, data.PitchVariation);

    public bool GetCanPlaySoundEffect()
    {
        if (string.IsNullOrEmpty(_soundETID)) return false;

        return _frameDelayBeforeNext <= 0 || !framesPerSound.TryGetValue(_soundETID, out var last)
            || last.Clock != Scene.Clock || Scene.Clock.Frame - last.Frame > _frameDelayBeforeNext;
    }

    public void TrackSoundEffect()
    {
        if (_frameDelayBeforeNext > 0) framesPerSound[_soundETID!] = (Scene.Clock, Scene.Clock.Frame);
    }

    /// <summary>Plays the sound and returns true, unless it was just played or the game is not running.</summary>
    public virtual bool TryPlaySoundEffect()
    {
        if (!GetCanPlaySoundEffect() || !AppManager.singleton.IsValid) return false;

        AppManager.singleton.AudioManager.PlaySFX(_soundETID!, AudioManager.PickPitch(_basePitch, _pitchVariation));
        TrackSoundEffect();
        return true;
    }

    protected override void OnEnabled()
    {
        if (_playOnEnable) TryPlaySoundEffect();
    }
}
