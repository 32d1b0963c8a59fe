/*
 * Plays music and sound effects through AudioManager, steps frames and reads the clip, gain,
 * volume and playing state that result. The constructor registers the tuning and audio models by
 * id, creates one looping music source and two effect sources, and hands them to the manager
 * before Initialize. With both fades set to one second and 60 frames to a second, a change of
 * track takes about 120 frames, and the frame counts below are built on that.
 */
using Tallowmere.App.Audio;
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Config;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Sound;

namespace Tallowmere.Tests.App;

public class AudioManagerTests : GameTest
{
    readonly AudioManager audio;
    readonly SoundSource music;
    readonly SoundSource[] sources;

    public AudioManagerTests()
    {
        // The sound and music switches are kept here, so fresh preferences start a test with both
        // of them on.
        Preferences.Current = new();
        ModelDatabase.AddModel(new TuningData { ModelId = TuningData.ModelKey, MusicFadeInTime = 1, MusicFadeOutTime = 1, MusicMaxVolume = 1 });
        // LevelWon alone ducks the music; Tick is the sound that must leave it as it is.
        foreach (var sound in new[] { "Theme", "Fanfare", "LevelWon", "Tick" }) ModelDatabase.AddModel(new AudioData { ModelId = sound, AudioClipPath = "Sounds/" + sound, DucksMusic = sound == "LevelWon" });
        music = Scene.Create("Music").Add<SoundSource>(source => source.Loops = true);
        sources = [Scene.Create("Sound").Add<SoundSource>(), Scene.Create("Sound").Add<SoundSource>()];
        audio = App.AudioManager = App.Object.Add<AudioManager>(it => (it.MusicAudioSource, it.SFXAudioSources) = (music, sources));
        audio.Initialize(App);
    }

    [Fact]
    public void A_track_fades_out_before_the_last_requested_one_fades_in()
    {
        Assert.True(audio.PlayMusic("Theme"));
        Assert.False(audio.PlayMusic("Theme"));
        Frames(10);
        // Ten of 60 frames have passed, so the volume has left zero but is below one half.
        Assert.InRange(audio.GetMusicVolumePct(), .01f, .5f);
        // 10 + 51 = 61 frames, one more than the fade-in takes.
        Frames(51);
        Assert.Equal(1, audio.GetMusicVolumePct());
        var theme = music.Clip;

        Assert.True(audio.PlayMusic("Fanfare"));
        // Requests made during a fade-out are accepted, but each replaces the one before it, so
        // Tick is not heard and LevelWon comes next.
        Assert.True(audio.PlayMusic("Tick"));
        Assert.True(audio.PlayMusic("LevelWon"));
        Frames(30);
        // Halfway through the fade-out the source still holds the old clip; it is exchanged once
        // the old track is silent.
        Assert.Same(theme, music.Clip);
        Assert.InRange(audio.GetMusicVolumePct(), .1f, .9f);
        // 30 + 92 = 122 frames, just over the 120 of both fades. The clip is then recognised by
        // its length, the 3.6 seconds of LevelWon.
        Frames(92);
        Assert.Equal(3.6, music.Clip!.Seconds, .1);
        Assert.Equal(1, audio.GetMusicVolumePct());

        // The cast picks the overload that takes a clip. Null means silence: the track fades out
        // and the source stops.
        audio.PlayMusic((SoundClip?)null);
        Frames(62);
        Assert.False(music.IsPlaying);
    }

    [Fact]
    public void Stopping_all_tweens_completes_a_change_of_music_at_once()
    {
        audio.PlayMusic("Theme");
        Frames(70);
        audio.PlayMusic("Fanfare");
        Frames(30);
        var theme = music.Clip;
        // Thirty frames in, Theme is still fading out. Ending the tweens here must carry the
        // change through to the new clip at full volume, not leave the music half faded.
        App.flip(false);
        Assert.NotSame(theme, music.Clip);
        Assert.Equal(1, audio.GetMusicVolumePct());
        // Theme is accepted again, so the manager counts Fanfare as the current track after the
        // cut.
        Assert.True(audio.PlayMusic("Theme"));
    }

    [Fact]
    public void Sound_effects_alternate_between_the_sources()
    {
        Assert.True(audio.PlaySFX("Fanfare", 1));
        // The turn starts at the second source, so the first effect leaves sources[0] free for the
        // next one.
        Assert.True(sources[1].IsPlaying && !sources[0].IsPlaying);
        Assert.True(audio.PlaySFX("Fanfare", 2));
        Assert.Equal(2, sources[0].Pitch);
        Assert.False(audio.PlaySFX("unknown"));
    }

    [Fact]
    public void Music_is_quieter_during_sounds_that_duck_it()
    {
        audio.PlayMusic("Theme");
        audio.PlaySFX("Tick");
        Frames(30);
        Assert.Equal(1, music.Gain);
        audio.PlaySFX("LevelWon");
        Frames(10);
        Assert.Equal(.316f, music.Gain, 1e-3);
        Frames(60);
        // Ducking lowers the gain of the source, while the volume percentage follows the fades
        // alone and has reached 1.
        Assert.Equal((.316f, 1), (music.Gain, audio.GetMusicVolumePct()));
        // 216 frames of sound minus the 70 already stepped leaves 146, which ends where the sound
        // does.
        Frames((int)(3.6 * 60) - 70);
        audio.PlaySFX("LevelWon");   // once more, while the music returns
        Frames(30);
        Assert.Equal(.316f, music.Gain, 1e-3);
        // 30 + 282 = 312 frames after the second start, 96 more than the sound lasts, so the gain
        // has had time to return to exactly 1.
        Frames((int)(4.7 * 60));
        Assert.Equal(1, music.Gain);
    }

    [Fact]
    public void Levels_have_their_own_music()
    {
        // The events below carry no id, so the manager itself has to choose between these two
        // tracks.
        ModelDatabase.AddModel(new AudioData { ModelId = "e_music_theme", AudioClipPath = "Sounds/Theme" });
        ModelDatabase.AddModel(new AudioData { ModelId = "e_music_evening", AudioClipPath = "Sounds/Evening" });
        audio.PlayMusic("e_music_theme");
        Frames(70);
        foreach (var (what, seconds) in new[] { (SystemEventType.OnLevelStarted, 64), (SystemEventType.OnLeaveGameScreen, 128) })
        {
            App.SystemEventManager.RaiseEvent(what, null);
            // Covers a fade-out and a fade-in of 60 frames, with ten to spare.
            Frames(130);
            Assert.Equal((seconds, 1), (music.Clip!.Seconds, audio.GetMusicVolumePct()));
        }
    }

    [Fact]
    public void The_sound_and_music_switches_are_saved_and_take_effect_at_once()
    {
        Assert.True(audio.SoundEnabled && audio.MusicEnabled);
        audio.PlayMusic("Theme");
        audio.PlaySFX("Fanfare");
        (audio.SoundEnabled, audio.MusicEnabled) = (false, false);
        // The stored number is the reverse of the switch: 1 means off.
        Assert.Equal((1, 1), (Preferences.Current.GetInt("sound_enabled"), Preferences.Current.GetInt("music_enabled")));
        Assert.False(music.IsPlaying);
        Assert.DoesNotContain(sources, source => source.IsPlaying);   // sounds that were playing stop
        audio.PlaySFX("Fanfare");
        Assert.DoesNotContain(sources, source => source.IsPlaying);
        // Switching the music on again resumes it without a new call of PlayMusic.
        audio.MusicEnabled = true;
        Assert.True(music.IsPlaying);
    }

    /// <summary>
    /// The step is held within the list of notes: in [0, 2, 4], step 9 takes the last note, 4, and
    /// step -1 the first, 0.
    /// </summary>
    [Theory]
    [InlineData(0, 0), InlineData(2, 4), InlineData(9, 4), InlineData(-1, 0)]
    public void The_pitch_rises_with_each_step_up_to_the_last_note(int step, int note) => Assert.Equal(note, AudioManager.GetSemiToneForIndex(step, [0, 2, 4]));

    [Fact]
    public void A_sound_effect_is_not_repeated_before_its_minimum_number_of_frames()
    {
        var effect = Scene.Create("Effect").Add<SoundEffect>(it => (it._soundETID, it._frameDelayBeforeNext) = ("Tick", 3));
        Assert.False(effect.TryPlaySoundEffect());   // it was played when the object was added
        Frames(3);
        Assert.False(effect.TryPlaySoundEffect());
        // With a delay of 3, the third frame after the last play is still too early and the fourth
        // is accepted.
        Frames(1);
        Assert.True(effect.TryPlaySoundEffect());
    }

    [Fact]
    public void Releasing_a_button_plays_its_sound()
    {
        var button = Scene.Create("Button").Add<UIButton>(it => it.SfxEtid = "Tick");
        button.OnPointerUp(new());
        Assert.Contains(sources, source => source.IsPlaying);
    }
}
