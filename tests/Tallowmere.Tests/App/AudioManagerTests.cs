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
        Preferences.Current = new();
        ModelDatabase.AddModel(new TuningData { ModelId = TuningData.ModelKey, MusicFadeInTime = 1, MusicFadeOutTime = 1, MusicMaxVolume = 1 });
        foreach (var sound in new[] { "Theme", "Fanfare", "LevelWon", "Tick" }) ModelDatabase.AddModel(new AudioData { ModelId = sound, AudioClipPath = "Sounds/" + sound, DucksMusic = sound == "LevelWon" });
        music = Scene.Create("Music").Add<SoundSource>(source => source.Loops = true);
        sources = [Scene.Create("Sound").Add<SoundSource>(), Scene.Create("Sound").Add<SoundSource>()];
        audio = App.AudioManager = App.Object.Add<AudioManager>(it => (it.MusicAudioSource, it.SFXAudioSources) = (music, sources));
        audio.Initialize(App);
    }

    [Fact]
    public void One_track_fades_out_before_the_newest_wish_fades_in()
    {
        Assert.True(audio.PlayMusic("Theme"));
        Assert.False(audio.PlayMusic("Theme"));
        Frames(10);
        Assert.InRange(audio.GetMusicVolumePct(), .01f, .5f);
        Frames(51);
        Assert.Equal(1, audio.GetMusicVolumePct());
        var theme = music.Clip;

        Assert.True(audio.PlayMusic("Fanfare"));
        Assert.True(audio.PlayMusic("Tick"));
        Assert.True(audio.PlayMusic("LevelWon"));
        Frames(30);
        Assert.Same(theme, music.Clip);
        Assert.InRange(audio.GetMusicVolumePct(), .1f, .9f);
        Frames(92);
        Assert.Equal(3.6, music.Clip!.Seconds, .1);
        Assert.Equal(1, audio.GetMusicVolumePct());

        audio.PlayMusic((SoundClip?)null);
        Frames(62);
        Assert.False(music.IsPlaying);
    }

    [Fact]
    public void Music_goes_on_when_everything_that_moves_is_stopped()
    {
        audio.PlayMusic("Theme");
        Frames(70);
        audio.PlayMusic("Fanfare");
        Frames(30);
        var theme = music.Clip;
        App.flip(false);
        Assert.NotSame(theme, music.Clip);
        Assert.Equal(1, audio.GetMusicVolumePct());
        Assert.True(audio.PlayMusic("Theme"));
    }

    [Fact]
    public void Sounds_take_turns_on_their_sources()
    {
        Assert.True(audio.PlaySFX("Fanfare", 1));
        Assert.True(sources[1].IsPlaying && !sources[0].IsPlaying);
        Assert.True(audio.PlaySFX("Fanfare", 2));
        Assert.Equal(2, sources[0].Pitch);
        Assert.False(audio.PlaySFX("unknown"));
    }

    [Fact]
    public void Music_is_lowered_under_some_sounds_whatever_its_volume_does()
    {
        audio.PlayMusic("Theme");
        audio.PlaySFX("Tick");
        Frames(30);
        Assert.Equal(1, music.Gain);
        audio.PlaySFX("LevelWon");
        Frames(10);
        Assert.Equal(.316f, music.Gain, 1e-3);
        Frames(60);
        Assert.Equal((.316f, 1), (music.Gain, audio.GetMusicVolumePct()));
        Frames((int)(3.6 * 60) - 70);
        audio.PlaySFX("LevelWon");   // once more, while the music returns
        Frames(30);
        Assert.Equal(.316f, music.Gain, 1e-3);
        Frames((int)(4.7 * 60));
        Assert.Equal(1, music.Gain);
    }

    [Fact]
    public void Levels_have_their_own_music()
    {
        ModelDatabase.AddModel(new AudioData { ModelId = "e_music_theme", AudioClipPath = "Sounds/Theme" });
        ModelDatabase.AddModel(new AudioData { ModelId = "e_music_evening", AudioClipPath = "Sounds/Evening" });
        audio.PlayMusic("e_music_theme");
        Frames(70);
        foreach (var (what, seconds) in new[] { (SystemEventType.OnLevelStarted, 64), (SystemEventType.OnLeaveGameScreen, 128) })
        {
            App.SystemEventManager.RaiseEvent(what, null);
            Frames(130);
            Assert.Equal((seconds, 1), (music.Clip!.Seconds, audio.GetMusicVolumePct()));
        }
    }

    [Fact]
    public void The_switches_are_kept_and_obeyed()
    {
        Assert.True(audio.SoundEnabled && audio.MusicEnabled);
        audio.PlayMusic("Theme");
        audio.PlaySFX("Fanfare");
        (audio.SoundEnabled, audio.MusicEnabled) = (false, false);
        Assert.Equal((1, 1), (Preferences.Current.GetInt("sound_enabled"), Preferences.Current.GetInt("music_enabled")));
        Assert.False(music.IsPlaying);
        Assert.DoesNotContain(sources, source => source.IsPlaying);   // what was playing ends
        audio.PlaySFX("Fanfare");
        Assert.DoesNotContain(sources, source => source.IsPlaying);
        audio.MusicEnabled = true;
        Assert.True(music.IsPlaying);
    }

    [Theory]
    [InlineData(0, 0), InlineData(2, 4), InlineData(9, 4), InlineData(-1, 0)]
    public void Steps_of_a_bar_climb_through_their_notes(int step, int note) => Assert.Equal(note, AudioManager.GetSemiToneForIndex(step, [0, 2, 4]));

    [Fact]
    public void A_sound_is_not_repeated_within_its_frames()
    {
        var effect = Scene.Create("Effect").Add<SoundEffect>(it => (it._soundETID, it._frameDelayBeforeNext) = ("Tick", 3));
        Assert.False(effect.TryPlaySoundEffect());   // it has played when it appeared
        Frames(3);
        Assert.False(effect.TryPlaySoundEffect());
        Frames(1);
        Assert.True(effect.TryPlaySoundEffect());
    }

    [Fact]
    public void Buttons_click()
    {
        var button = Scene.Create("Button").Add<UIButton>(it => it.SfxEtid = "Tick");
        button.OnPointerUp(new());
        Assert.Contains(sources, source => source.IsPlaying);
    }
}
