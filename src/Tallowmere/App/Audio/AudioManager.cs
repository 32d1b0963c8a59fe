using System.Diagnostics.CodeAnalysis;
using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Motion;
using Vessel.Sound;

namespace Tallowmere.App.Audio;

/// <summary>Plays the game's sounds on several sources, and its music, which fades between tracks.</summary>
public class AudioManager : BaseManager
{
    public enum MusicState { Invalid = -1, Stopped, FadingIn, Playing, FadingOut }

    // The preferences that turn sounds and music off: 1 means off, despite the names.
    const string soundKey = "sound_enabled";
    const string musicKey = "music_enabled";
    const float semitone = 1.0594631f;
    const string theme = "e_music_theme", levelMusic = "e_music_evening";
    const float duckedGain = .316f;      // -10 dB
    const float duckingSeconds = .15f;   // the time in which the music becomes quieter
    const float returnSeconds = 1;       // the time in which it becomes louder again

    public SoundSource? MusicAudioSource;
    public SoundSource[] SFXAudioSources = [];

    /// <summary>The notes of a level's stars, in semitones above the first.</summary>
    static readonly int[] starNotes = [0, 3, 8];

    readonly Dictionary<string, SoundClip> loadedClips = new(32);
    SoundClip? activeTrack, nextTrack;
    MusicState musicState = MusicState.Stopped;
    Tween? musicVolumeTween, ducking;
    int sfxSourceIndex;

    static TuningData Tuning => AppManager.singleton.TuningData ?? new();

    /// <summary>Whether the player has turned on all sounds except for the music.</summary>
    public bool SoundEnabled
    {
        get => Preferences.Current.GetInt(soundKey) == 0;
        set
        {
            if (value == SoundEnabled) return;

            Preferences.Current.SetInt(soundKey, value ? 0 : 1);
            if (!value) StopSounds();
            _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnSoundToggled);
        }
    }

    /// <summary>Whether the player has turned on the music.</summary>
    public bool MusicEnabled
    {
        get => Preferences.Current.GetInt(musicKey) == 0;
        set
        {
            if (value == MusicEnabled) return;

            Preferences.Current.SetInt(musicKey, value ? 0 : 1);
            _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnMusicToggled);
            UpdateMusicSource();
        }
    }

    public override void Initialize(AppManager appManager)
    {
        base.Initialize(appManager);
        if (SFXAudioSources.Length == 0)
        {
            Log<AudioManager>.Error("Could not Initialize AudioManager, no SFXAudioSources found.");
            return;
        }
        if (MusicAudioSource is null)
        {
            Log<AudioManager>.Error("Could not Initialize AudioManager, no MusicAudioSource found.");
            return;
        }
        MusicAudioSource.Volume = 0;   // the first track fades in from here
        UIButton.OnButtonPlaySound -= OnButtonSfx;
        UIButton.OnButtonPlaySound += OnButtonSfx;
        appManager.AssetsLoaded -= Decode;
        appManager.AssetsLoaded += Decode;
        ListenToLevels(true);
    }

    /// <summary>Decodes all sounds in the background, and the content caches them. Otherwise the first use of each sound would delay a frame.</summary>
    static void Decode()
    {
        foreach (var data in ModelDatabase.GetAllOfType<AudioData>())
            if (data.AudioClipPath is { Length: > 0 } path) Task.Run(() => Content.Sound(path));
    }

    protected override void OnShutdown()
    {
        _appManager.AssetsLoaded -= Decode;
        ListenToLevels(false);
        EndDucking();
        SetMusicState(MusicState.Stopped);
        KillMusicTweens();
        UIButton.OnButtonPlaySound -= OnButtonSfx;
        StopSounds();
        loadedClips.Clear();
    }

    // ---- Sounds ----

    public virtual bool PlaySFX(string entityTemplateId, float pitch = 1)
    {
        if (!TryGetAudioClip(entityTemplateId, out var clip))
        {
            var complaint = $"Failed to PlaySFX for etid: {entityTemplateId}";
            if (_appManager is { IsLoading: true } or { LoadingError: not null }) Log<AudioManager>.Warn($"Sound/Music error while app is loading: {complaint}");   // the records may not be loaded yet
            else Log<AudioManager>.Error(complaint);
            return false;
        }
        PlayShot(clip, pitch);
        if (SoundEnabled && ModelDatabase.TryGetModel<AudioData>(entityTemplateId, out var data) && data.DucksMusic) DuckMusic(clip.Seconds);
        return true;
    }

    /// <summary>Plays a sound repeatedly while a progress bar fills, each time at the next semitone. The last semitone repeats.</summary>
    public bool PlayProgressBarFillSFX(string entityTemplateId, int numSteps, float duration, int[]? semitoneSet)
    {
        if (TryGetAudioClip(entityTemplateId, out var clip)) return PlayProgressBarFill(clip, numSteps, duration, semitoneSet);

        Log<AudioManager>.Error($"Failed to PlayProgressBarFill for etid: {entityTemplateId}");
        return false;
    }

    public bool PlayProgressBarFill(SoundClip? clip, int numSteps, float duration, int[]? semitoneSet)
    {
        if (numSteps < 1 || duration <= 0 || clip is null || semitoneSet is null) return false;

        for (var i = 0; i < numSteps; i++)
        {
            var pitch = NoteToPitch(.5f, GetSemiToneForIndex(i, semitoneSet));
            if (i == 0) PlayShot(clip, pitch);
            else Tweens.Later(this, i * duration / numSteps, () => PlayShot(clip, pitch)).InRealTime();
        }
        return true;
    }

    /// <summary>Plays the sound of a star. Each further one sounds higher.</summary>
    /// <param name="entityTemplateId">The sound.</param>
    /// <param name="place">The index of the star in its level, from 0.</param>
    public void PlayStar(string entityTemplateId, int place) => PlaySFX(entityTemplateId, NoteToPitch(1, GetSemiToneForIndex(place, starNotes)));

    public static int GetSemiToneForIndex(int index, int[]? semitoneSet) =>
        semitoneSet is not { Length: > 0 } || index < 0 ? 0 : semitoneSet[Math.Min(index, semitoneSet.Length - 1)];

    public static float NoteToPitch(float baseF, int note) => baseF * MathF.Pow(semitone, note);

    public void OnButtonSfx(string sfxEtid, float variation) => PlaySFX(sfxEtid, PickPitch(1, variation));

    /// <summary>Returns a pitch that deviates from the middle by at most the variation. It changes only once per second.</summary>
    internal static float PickPitch(float middle, float variation)
    {
        var (low, high) = (Math.Max(0, middle - variation), Math.Max(0, middle + variation));
        return low + (high - low) * new QRandom((long)TimeStamp.Now.TotalSeconds).NextFloat();
    }

    void PlayShot(SoundClip clip, float pitch)
    {
        if (!SoundEnabled || SFXAudioSources.Length == 0) return;

        var source = NextSource();
        for (var tried = 1; source.IsPlaying && tried < SFXAudioSources.Length; tried++) source = NextSource();
        source.Pitch = pitch;
        source.PlayShot(clip);
    }

    void StopSounds()
    {
        foreach (var source in SFXAudioSources) source.Stop();
    }

    SoundSource NextSource() => SFXAudioSources[sfxSourceIndex = (sfxSourceIndex + 1) % SFXAudioSources.Length];

    bool TryGetAudioClip(string? id, [NotNullWhen(true)] out SoundClip? clip)
    {
        clip = null;
        if (string.IsNullOrEmpty(id)) return false;
        if (loadedClips.TryGetValue(id, out clip)) return true;
        if (!ModelDatabase.TryGetModel<AudioData>(id, out var data)) return false;
        if (string.IsNullOrEmpty(data.AudioClipPath))
        {
            Log<AudioManager>.Error($"Failed to load AudioClip {id} due to null/empty path.");
            return false;
        }
        clip = Content.Sound(data.AudioClipPath);
        if (clip is null)
        {
            Log<AudioManager>.Error($"Failed to load AudioClip {id} from path: {data.AudioClipPath}, no audio clip found");
            return false;
        }
        loadedClips.Add(id, clip);
        return true;
    }

    // ---- Music ----

    public bool PlayMusic(string entityTemplateId)
    {
        if (TryGetAudioClip(entityTemplateId, out var clip)) return PlayMusic(clip);

        Log<AudioManager>.Error($"Failed to PlayMusic for etid: {entityTemplateId}");
        return false;
    }

    /// <summary>Fades out the current track and then starts the given one; null only stops the music. Returns false if the track is already playing.</summary>
    public bool PlayMusic(SoundClip? clip)
    {
        UpdateMusicSource();
        if (musicState is MusicState.FadingIn or MusicState.Playing && clip == activeTrack) return false;

        nextTrack = clip;
        if (musicState is MusicState.FadingIn or MusicState.Playing) SetMusicState(MusicState.FadingOut);
        else if (musicState == MusicState.Stopped && clip is not null) SetMusicState(MusicState.FadingIn);
        return true;
    }

    public void SetMusicVolumePct(float pct)
    {
        if (MusicAudioSource.Exists()) MusicAudioSource.Volume = Tuning.MusicMaxVolume * pct;
    }

    public float GetMusicVolumePct() =>
        MusicAudioSource.Exists() && Tuning.MusicMaxVolume > 0 ? Math.Clamp(MusicAudioSource.Volume / Tuning.MusicMaxVolume, 0, 1) : 0;

    /// <summary>Completes the current fade at once, and also the fade-in of the next track.</summary>
    public void CompleteFades()
    {
        while (musicVolumeTween is { IsRunning: true } fade) fade.Complete();   // completing a fade-out starts the next fade-in
    }

    public void KillMusicTweens() => musicVolumeTween?.Kill();

    /// <summary>Subscribes to the events that switch between the music of levels and the theme, or unsubscribes.</summary>
    void ListenToLevels(bool listens)
    {
        var events = _appManager.SystemEventManager;
        events.Unsubscribe(SystemEventType.OnLevelStarted, OnLevelStarted);
        events.Unsubscribe(SystemEventType.OnLeaveGameScreen, OnLeaveGameScreen);
        if (!listens) return;
        events.Subscribe(SystemEventType.OnLevelStarted, OnLevelStarted);
        events.Subscribe(SystemEventType.OnLeaveGameScreen, OnLeaveGameScreen);
    }

    void OnLevelStarted(SystemEvent systemEvent) => PlayMusic(levelMusic);

    void OnLeaveGameScreen(SystemEvent systemEvent) => PlayMusic(theme);

    /// <summary>Lowers the music for some seconds.</summary>
    void DuckMusic(float seconds)
    {
        if (!MusicAudioSource.Exists()) return;

        ducking?.Kill();
        ducking = new Sequence(this)
            .Append(Tweens.Number(this, MusicAudioSource.Gain, duckedGain, duckingSeconds, SetMusicGain))
            .AppendInterval(Math.Max(0, seconds - duckingSeconds))
            .Append(Tweens.Number(this, duckedGain, 1, returnSeconds, SetMusicGain))
            .InRealTime();
    }

    void EndDucking()
    {
        ducking?.Kill();
        SetMusicGain(1);
    }

    void SetMusicGain(float gain)
    {
        if (MusicAudioSource.Exists()) MusicAudioSource.Gain = gain;
    }

    void SetMusicState(MusicState state)
    {
        if (state == musicState) return;

        musicState = state;
        switch (state)
        {
            case MusicState.FadingOut:
                FadeTo(0, Tuning.MusicFadeOutTime, () => SetMusicState(nextTrack is null ? MusicState.Stopped : MusicState.FadingIn));
                break;
            case MusicState.FadingIn:
                (activeTrack, nextTrack) = (nextTrack, null);
                if (MusicAudioSource.Exists())
                {
                    MusicAudioSource.Clip = activeTrack;
                    MusicAudioSource.Play();
                }
                FadeTo(1, Tuning.MusicFadeInTime, () => SetMusicState(MusicState.Playing));
                break;
            case MusicState.Stopped:
                activeTrack = null;
                MusicAudioSource.OrNull()?.Stop();
                break;
        }
    }

    void FadeTo(float level, float seconds, Action then)
    {
        var state = musicState;
        KillMusicTweens();
        musicVolumeTween = Tweens.Number(this, GetMusicVolumePct(), level, seconds, SetMusicVolumePct).OnComplete(() =>
        {
            if (musicState == state) then();
        });
    }

    void UpdateMusicSource()
    {
        if (!MusicAudioSource.Exists()) return;

        MusicAudioSource.Enabled = MusicEnabled;
        if (MusicEnabled && MusicAudioSource is { Clip: not null, IsPlaying: false }) MusicAudioSource.Play();
    }
}
