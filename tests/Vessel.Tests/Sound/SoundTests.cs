/*
 * Checks playback, mixing and decoding of sound without a device. Time passes for a source in one
 * of two ways: Frames steps the scene, or MixSamples pulls a block from the mixer of the scene, as
 * an output would. Clips of constant level make the volume readable from any mixed sample. For
 * decoding, the tests read Vorbis files from a folder beside the program and build wave files in
 * memory.
 */
using Vessel.Sound;

namespace Vessel.Tests.Sound;

public class SoundTests : SceneTest
{
    static readonly string folder = Path.Combine(AppContext.BaseDirectory, "Sound");

    SoundSource Source(float clipSeconds = 1) => Scene.Create("source").Add<SoundSource>(s => s.Clip = Tone(clipSeconds));

    /// <summary>A clip whose samples are all equal, so that each mixed sample shows the volume.</summary>
    static SoundClip Tone(float seconds, float level = .5f)
    {
        // Two values, left and right, for each moment. The cast comes before the doubling, so the
        // length is even whatever the duration.
        var samples = new float[(int)(seconds * Mixer.Rate) * 2];
        Array.Fill(samples, level);
        return SoundClip.From(samples, Mixer.Rate);
    }

    /// <summary>
    /// Each call moves playback on by the given time. Tests often discard one block first, because
    /// a change of volume is spread over it, and then examine the next.
    /// </summary>
    float[] MixSamples(float seconds = .01f)
    {
        var mixed = new float[(int)(seconds * Mixer.Rate) * 2];
        Scene.Sound.Mix(mixed);
        return mixed;
    }

    [Fact]
    public void Without_a_sound_device_a_clip_ends_after_its_length()
    {
        var source = Source();
        Assert.False(source.IsPlaying);
        source.Play();
        // At double pitch the clip of one second lasts .5. Two frames of .2 reach .4, the ten
        // paused ones do not count, and one more passes the end at .6.
        source.Pitch = 2;
        Frames(2, .2);
        Assert.True(source.IsPlaying);
        Scene.Pause(true);
        Frames(10, .2);
        Assert.True(source.IsPlaying);
        Scene.Pause(false);
        Frames(1, .2);
        Assert.False(source.IsPlaying);

        source.Loops = true;
        source.Play();
        Frames(50, .2);
        Assert.True(source.IsPlaying);
        // Disabling stops even an endless clip, and enabling does not resume it.
        source.Enabled = false;
        Assert.False(source.IsPlaying);
        source.Enabled = true;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Shots_are_mixed_with_the_clip_and_the_volume_changes_gradually()
    {
        var source = Source();
        source.Play();
        source.PlayShot(Tone(.5f, .25f));
        MixSamples();
        Assert.Equal(.75f, MixSamples()[^1], 1e-3);
        source.Volume = .4f;
        var mixed = MixSamples();
        // The volumes multiply: (.5 + .25) * .4 = .3, reached by the end of this same block. The
        // gain of .5 later halves it to .15.
        Assert.InRange(mixed[^1], .299f, .301f);
        // An immediate change would be a jump of .45 between neighbouring samples.
        Assert.True(Enumerable.Range(1, mixed.Length - 1).Max(i => Math.Abs(mixed[i] - mixed[i - 1])) < .01f, "A jump would click.");

        source.Gain = .5f;   // on top of the volume
        MixSamples();
        Assert.Equal(.15f, MixSamples()[^1], 1e-3);

        source.Stop();
        MixSamples();
        Assert.All(MixSamples(), sample => Assert.Equal(0, sample));
    }

    [Fact]
    public void Clips_continue_while_the_sound_is_off()
    {
        Source(.1f).Play();
        MixSamples();
        Scene.Sound.IsSilent = true;
        MixSamples();
        // These .2 seconds outlast the clip of .1. If it had been halted during the silence, the
        // block after it would not be zero.
        Assert.All(MixSamples(.2f), sample => Assert.Equal(0, sample));
        Scene.Sound.IsSilent = false;
        Assert.All(MixSamples(), sample => Assert.Equal(0, sample));
    }

    [Fact]
    public void Many_loud_sounds_together_do_not_exceed_the_maximum()
    {
        var source = Source();
        // Simply added, the twenty shots would reach 20.
        for (var i = 0; i < 20; i++) source.PlayShot(Tone(1, 1));
        MixSamples();
        Assert.InRange(MixSamples()[^1], .9f, 1);
    }

    [Theory]
    [InlineData("short", .5)]
    [InlineData("long", 5)]   // decoded while it plays
    public void Vorbis_files_are_decoded_and_can_be_repeated(string name, double seconds)
    {
        var source = Source();
        source.Clip = SoundClip.Decode(File.ReadAllBytes(Path.Combine(folder, name + ".ogg")));
        Assert.Equal(seconds, source.Clip.Seconds, .01);
        source.Loops = true;
        source.Play();
        // Takes up the full length of the clip, so that the sound in the next block can only come
        // from the repetition.
        MixSamples((float)seconds);
        Assert.InRange(MixSamples(.1f).Max(), .4f, .6f);
    }

    /// <summary>
    /// Samples are little-endian. Eight bits are unsigned around 128, so 192 gives 64 / 128 = .5,
    /// whereas 16 bits are signed: 0x4000 is 16384 / 32768 = .5. Format 3 holds floats, and
    /// 0x3F000000 is .5.
    /// </summary>
    [Theory]
    [InlineData(1, 8, new byte[] { 128, 192 }, new[] { 0f, .5f })]
    [InlineData(1, 16, new byte[] { 0, 0x40, 0, 0xC0 }, new[] { .5f, -.5f })]
    [InlineData(1, 24, new byte[] { 0, 0, 0x40, 0, 0, 0xC0 }, new[] { .5f, -.5f })]
    [InlineData(3, 32, new byte[] { 0, 0, 0, 0x3F, 0, 0, 0, 0xBF }, new[] { .5f, -.5f })]
    public void Wave_files_of_several_formats_are_decoded(short format, short bits, byte[] data, float[] samples)
    {
        var clip = SoundClip.Decode(Wave(format, bits, data));
        // The file has one channel, so each sample is expected twice, for left and right.
        Assert.Equal(samples.SelectMany(s => new[] { s, s }), clip.Open().Next());
    }

    [Fact]
    public void An_invalid_file_throws_an_exception()
    {
        Assert.Throws<InvalidDataException>(() => SoundClip.Decode([1, 2, 3]));
        Assert.Throws<InvalidDataException>(() => SoundClip.Decode("RIFF"u8.ToArray()));
        // The file is well formed except for its 12 bits per sample, which are refused.
        Assert.Throws<InvalidDataException>(() => SoundClip.Decode(Wave(1, 12, [1, 2, 3])));
    }

    static byte[] Wave(short format, short bits, byte[] data)
    {
        var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        writer.Write("RIFF\0\0\0\0WAVELIST"u8);
        writer.Write(3);
        // The chunk before the format is 3 bytes long and followed by a padding byte, since chunks
        // start at even offsets. A reader that ignores the padding would miss "fmt ".
        writer.Write("odd\0fmt "u8);
        writer.Write(16);
        writer.Write(format);
        writer.Write((short)1);
        writer.Write(8000);
        writer.Write(8000 * bits / 8);
        writer.Write((short)(bits / 8));
        writer.Write(bits);
        writer.Write("data"u8);
        writer.Write(-1);   // the length, which is unknown in files that were written as a stream
        writer.Write(data);
        return file.ToArray();
    }
}
