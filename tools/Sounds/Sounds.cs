// Makes the game's sounds and its music, note by note, so that they belong to nobody else.
// Run it from the repository's root after a change: dotnet run tools/Sounds/Sounds.cs
// Needs oggenc (Debian: vorbis-tools).
using System.Diagnostics;

const string folder = "content/Sounds";

Save("ButtonClick", 2, new Sheet(.25f, .15f).Tap(0, 760, .5f).Celesta(0, Pitch("A5"), .08f));
Save("HintPing", 3, new Sheet(1.4f).Celesta(0, Pitch("E6"), .3f).Celesta(.11f, Pitch("A6"), .35f));
Save("LetterBag", 3, new Sheet(1f).Rustle(0, .09f, .25f).Rustle(.1f, .07f, .3f).Rustle(.2f, .12f, .35f).Tap(.26f, 620, .25f).Tap(.33f, 830, .2f).Celesta(.4f, Pitch("D6"), .2f));
Save("Word", 3, Run(new Sheet(1.3f), "A4 D5 F#5", .06f).Celesta(.18f, Pitch("A5"), .22f));
Save("NoWord", 2, new Sheet(.4f, .2f).Tap(0, 240, .6f).Tap(.1f, 190, .5f));
Save("Tick", 2, new Sheet(.2f, .15f).Tap(0, 1300, .35f));
Save("LevelWon", 4, Run(new Sheet(3.4f), "D4 F#4 A4 D5 F#5 A5 D6", .085f).Celesta(.62f, Pitch("F#6"), .3f).Celesta(.62f, Pitch("A5"), .25f).Bass(.6f, Pitch("D3"), .4f));
Save("LevelLost", 4, Run(new Sheet(3f), "A4 F4 D4 Bb3", .2f).Bass(.6f, Pitch("G2"), .35f).Celesta(.82f, Pitch("D5"), .12f));
Save("Fanfare", 4, Run(new Sheet(2.6f), "A4 D5 F#5 A5", .07f).Celesta(.3f, Pitch("D6"), .35f).Celesta(.45f, Pitch("F#6"), .3f).Celesta(.6f, Pitch("A6"), .3f));
Save("Theme", 3, Theme(), loudness: .55f);   // it stays below everything that the player causes

// A waltz for dusk: a harp walks through the chords, a celesta hums above it.
static Sheet Theme()
{
    const float beat = 60f / 96;
    string[] chords =
    [
        "D3 A3 D4 F4", "F3 A3 C4 F4", "Bb2 F3 Bb3 D4", "A2 E3 G3 C#4", "D3 A3 D4 F4", "G2 D3 G3 Bb3", "A2 E3 G3 C#4", "D3 A3 D4 F4",
        "F2 C3 F3 A3", "C3 G3 C4 E4", "G2 D3 G3 Bb3", "D3 A3 D4 F4", "Bb2 F3 Bb3 D4", "F2 C3 F3 A3", "G2 D3 Bb3 D4", "A2 E3 G3 C#4",
        "D3 A3 D4 F4", "F3 A3 C4 F4", "Bb2 F3 Bb3 D4", "C3 G3 Bb3 E4", "F2 C3 F3 A3", "G2 D3 G3 Bb3", "A2 E3 G3 C#4", "D3 A3 D4 F4",
    ];
    const string melody = """
        A4 2 D5 1 | C5 2 A4 1 | Bb4 1 C5 1 D5 1 | E5 2 C#5 1 | D5 2 F5 1 | G5 1.5 F5 .5 D5 1 | E5 1 C#5 1 A4 1 | D5 3
        C5 1 F5 1 A5 1 | G5 2 E5 1 | D5 1 G5 1 Bb5 1 | A5 2 F5 1 | F5 1.5 E5 .5 D5 1 | C5 2 A4 1 | Bb4 1 D5 1 G5 1 | E5 3
        A4 1 D5 1 F5 1 | C5 2 A4 1 | D5 1 Bb4 1 D5 1 | E5 1.5 D5 .5 C5 1 | A4 2 C5 1 | D5 1 G5 .5 F5 .5 D5 1 | C#5 2 E5 1 | D5 3
        """;

    var sheet = new Sheet(chords.Length * 3 * beat, tail: 0);   // what rings on at the end is heard at the beginning
    for (var bar = 0; bar < chords.Length; bar++)
    {
        var notes = chords[bar].Split(' ');
        var start = bar * 3 * beat;
        sheet.Bass(start, Pitch(notes[0]), .28f);
        for (var step = 0; step < 6; step++)
            sheet.Harp(start + step * beat / 2, Pitch(notes[step < 4 ? step : 6 - step]), step == 0 ? .3f : .2f, pan: -.35f + step * .06f);
        foreach (var note in notes[1..]) sheet.Pad(start, 3 * beat, Pitch(note), .022f);
    }

    var at = 0f;
    var words = melody.Split((char[])[' ', '|', '\n', '\r'], StringSplitOptions.RemoveEmptyEntries);
    for (var i = 0; i < words.Length; i += 2)
    {
        sheet.Celesta(at, Pitch(words[i]), .17f, pan: .25f);
        at += float.Parse(words[i + 1], System.Globalization.CultureInfo.InvariantCulture) * beat;
    }
    return sheet;
}

static Sheet Run(Sheet sheet, string notes, float step)
{
    var at = 0f;
    foreach (var note in notes.Split(' '))
    {
        sheet.Harp(at, Pitch(note), .4f);
        at += step;
    }
    return sheet;
}

// "Bb3" as hertz.
static float Pitch(string note)
{
    var semitone = "C D EF G A B".IndexOf(note[0]) + (note[1] == '#' ? 1 : note[1] == 'b' ? -1 : 0);
    return 440 * MathF.Pow(2, (semitone - 9) / 12f + (note[^1] - '4'));
}

static void Save(string name, int quality, Sheet sheet, float loudness = 1)
{
    Directory.CreateDirectory(folder);
    var wave = Path.Combine(Path.GetTempPath(), name + ".wav");
    File.WriteAllBytes(wave, sheet.ToWave(loudness));
    using var encoder = Process.Start("oggenc", ["--quiet", "--discard-comments", "--serial", "1", "-q", quality.ToString(), "-o", Path.Combine(folder, name + ".ogg"), wave]);
    encoder.WaitForExit();
    if (encoder.ExitCode != 0) throw new InvalidOperationException($"oggenc failed for {name}");
    File.Delete(wave);
}

/// <summary>Two ears' worth of samples on which instruments play. Time runs in a circle, so that a piece can be looped.</summary>
sealed class Sheet(float seconds, float tail = .6f)
{
    const int Rate = 44100;

    readonly float[] left = new float[(int)((seconds + tail) * Rate)], right = new float[(int)((seconds + tail) * Rate)];
    readonly Random chance = new(7);

    /// <summary>A small steel bar under a soft hammer.</summary>
    public Sheet Celesta(float at, float hertz, float gain, float pan = 0) => Play(at, 2.2f, gain, pan, t =>
        (Sine(hertz, t) * MathF.Exp(-2.6f * t) + .35f * Sine(hertz * 3, t) * MathF.Exp(-6 * t) + .12f * Sine(hertz * 5.4f, t) * MathF.Exp(-14 * t)) * Attack(t, .003f));

    public Sheet Bass(float at, float hertz, float gain) => Play(at, 2, gain, 0, t =>
        (Sine(hertz, t) + .3f * Sine(hertz * 2, t) * MathF.Exp(-3 * t)) * MathF.Exp(-1.8f * t) * Attack(t, .012f));

    public Sheet Pad(float at, float length, float hertz, float gain) => Play(at, length + .8f, gain, 0, t =>
        (Sine(hertz * .998f, t) + Sine(hertz * 1.002f, t) + .4f * Sine(hertz * 2, t)) * Attack(t, .5f) * Math.Clamp((length + .8f - t) / .8f, 0, 1));

    /// <summary>Two knuckles on wood.</summary>
    public Sheet Tap(float at, float hertz, float gain) => Play(at, .12f, gain, 0, t =>
        (Sine(hertz * (1 + .4f * MathF.Exp(-90 * t)), t) + .3f * Sine(hertz * 2.7f, t) * MathF.Exp(-60 * t)) * MathF.Exp(-45 * t) * Attack(t, .001f));

    /// <summary>Letters of wood in a bag of cloth.</summary>
    public Sheet Rustle(float at, float length, float gain)
    {
        float low = 0, high = 0;
        return Play(at, length * 2, gain, (float)chance.NextDouble() * .6f - .3f, t =>
        {
            var noise = (float)chance.NextDouble() * 2 - 1;
            low += (noise - low) * .35f;
            high += (low - high) * .08f;
            return (low - high) * MathF.Sin(MathF.PI * Math.Min(t / (length * 2), 1));
        });
    }

    /// <summary>A plucked string: noise that runs round in a loop and loses its edge.</summary>
    public Sheet Harp(float at, float hertz, float gain, float pan = 0)
    {
        var loop = new float[(int)(Rate / hertz)];
        var previous = 0f;
        for (var i = 0; i < loop.Length; i++) loop[i] = previous = previous * .6f + ((float)chance.NextDouble() * 2 - 1) * .4f;
        var place = 0;
        return Play(at, 2.2f, gain * 1.6f, pan, t =>
        {
            var next = (place + 1) % loop.Length;
            var sample = loop[place];
            loop[place] = (loop[place] + loop[next]) * .4985f;
            place = next;
            return sample * Attack(t, .002f) * MathF.Exp(-1.2f * t);
        });
    }

    public byte[] ToWave(float loudness)
    {
        AddRoom();
        using var file = new MemoryStream();
        using var writer = new BinaryWriter(file);
        var bytes = left.Length * 4;
        writer.Write("RIFF"u8); writer.Write(36 + bytes); writer.Write("WAVEfmt "u8);
        writer.Write(16); writer.Write((short)1); writer.Write((short)2); writer.Write(Rate); writer.Write(Rate * 4); writer.Write((short)4); writer.Write((short)16);
        writer.Write("data"u8); writer.Write(bytes);
        for (var i = 0; i < left.Length; i++)
        {
            writer.Write((short)(MathF.Tanh(left[i] * loudness) * 32000));
            writer.Write((short)(MathF.Tanh(right[i] * loudness) * 32000));
        }
        return file.ToArray();
    }

    Sheet Play(float at, float length, float gain, float pan, Func<float, float> sample)
    {
        var start = (int)(at * Rate);
        var (toLeft, toRight) = (gain * MathF.Sqrt((1 - pan) / 2), gain * MathF.Sqrt((1 + pan) / 2));
        var samples = (int)(length * Rate);
        for (var i = 0; i < samples; i++)
        {
            if (tail > 0 && start + i >= left.Length) break;
            var value = sample(i / (float)Rate) * Math.Min(1, (samples - i) / 400f);
            left[(start + i) % left.Length] += value * toLeft;
            right[(start + i) % right.Length] += value * toRight;
        }
        return this;
    }

    // Four walls: echoes that come back softer and darker, crossing from ear to ear.
    void AddRoom()
    {
        var (dryLeft, dryRight) = ((float[])left.Clone(), (float[])right.Clone());
        foreach (var (delay, gain) in (ReadOnlySpan<(float, float)>)[(.031f, .22f), (.047f, .18f), (.073f, .14f), (.109f, .1f), (.151f, .07f), (.211f, .05f), (.293f, .03f)])
        {
            var offset = (int)(delay * Rate);
            float darkLeft = 0, darkRight = 0;
            for (var i = 0; i < left.Length; i++)
            {
                if (tail > 0 && i < offset) continue;
                var source = (i - offset + left.Length) % left.Length;
                darkLeft += (dryRight[source] - darkLeft) * .35f;
                darkRight += (dryLeft[source] - darkRight) * .35f;
                left[i] += darkLeft * gain;
                right[i] += darkRight * gain;
            }
        }
    }

    static float Sine(float hertz, float t) => MathF.Sin(2 * MathF.PI * hertz * t);

    static float Attack(float t, float seconds) => Math.Min(t / seconds, 1);
}
