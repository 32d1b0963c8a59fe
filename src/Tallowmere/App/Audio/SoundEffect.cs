using Vessel;

namespace Tallowmere.App.Audio;

/// <summary>Gives its object a sound, at a pitch that strays a little, and no more than once within some frames.</summary>
public class SoundEffect : Component
{
    static readonly Dictionary<string, (Clock Clock, int Frame)> framesPerSound = [];   // of another scene's clock a frame means nothing

    [Cloned] internal string? _soundETID;
    [Cloned] internal float _basePitch = 1, _pitchVariation;

    /// <summary>How many frames must pass before anyone plays the same sound again; 0 for any number of times.</summary>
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

    /// <summary>Whether it was played; not while the game is not ready for it.</summary>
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
