using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

public class RandomTests
{
    /// <summary>Returns a generator whose next sample is the given number.</summary>
    static QRandom WithNextSample(uint sample)
    {
        // A sample consists of bits 27 to 58 of the old state, XORed with the bits 18 positions higher, and rotated by the number in
        // the upper 5 bits. With these 5 bits zero, the state can be computed from the sample, beginning with the highest bit.
        ulong folded = (ulong)sample << 27, state = 0;
        for (var bit = 58; bit >= 27; bit--) state |= ((folded >> bit ^ (bit < 46 ? state >> (bit + 18) : 0)) & 1) << bit;
        return new(state, 0);
    }

    [Fact]
    public void The_same_seed_gives_the_same_numbers_on_every_machine()
    {
        uint[] expected = [3308539156, 2446277621, 2609120922];
        QRandom fromInt = new(0), fromLong = new(0L);
        foreach (var sample in expected) Assert.Equal((sample, sample), (fromInt.Sample(), fromLong.Sample()));
        Assert.Equal(2585171971, new QRandom(-1).Sample());

        var stream = new QRandom(42, 54);
        Assert.Equal((0u, 210066564u, 199112357u), (stream.Sample(), stream.Sample(), stream.Sample()));

        var random = new QRandom(7);
        Assert.Equal([0, 5, 4, 3, 4, 4, 3, 2, 0, 1], Enumerable.Range(0, 10).Select(_ => random.Next(6)));
        Assert.Equal("MFK239VU", new QRandom(7).RandString(8));
    }

    [Fact]
    public void A_restored_or_cloned_generator_continues_with_the_same_numbers()
    {
        var random = new QRandom(5);
        random.Sample();
        QRandom clone = random.Clone(), restored = new(random.State, random.Sequence);
        var next = random.Sample();
        Assert.Equal((next, next), (clone.Sample(), restored.Sample()));
        Assert.EndsWith("Increment: 1442695040888963407", random.ToString());
    }

    [Fact]
    public void An_empty_or_invalid_range_does_not_advance_the_generator()
    {
        var random = new QRandom(3);
        var state = random.State;
        Assert.Equal((0, 0u, 5), (random.Next(0), random.Range(0), random.Next(5, 5)));
        Assert.Equal(state, random.State);
        Assert.Equal("Max value must be larger or equal to 0.", Message(() => random.Next(-1)));
        Assert.Equal("Min value must be smaller than max value.", Message(() => random.Next(2, 1)));
        Assert.Equal(state, random.State);
        Assert.Equal(0, random.Next(1));
        Assert.NotEqual(state, random.State);

        static string Message(Func<object> draw) => Assert.Throws<ArgumentOutOfRangeException>(draw).Message.Split(" (")[0];
    }

    [Theory]
    [InlineData(0u, 0f, false)]
    [InlineData(0x7FFFFFFFu, 0.5f, false)]
    [InlineData(0x80000000u, 0.5f, true)]
    [InlineData(0xFFFFFF7Fu, 0.99999994f, true)]
    [InlineData(0xFFFFFF80u, 1f, true)]
    public void Fractions_and_booleans_are_derived_from_the_sample(uint sample, float fraction, bool truth)
    {
        Assert.Equal(sample, WithNextSample(sample).Sample());
        Assert.Equal(fraction, WithNextSample(sample).NextFloat());
        Assert.Equal(truth, WithNextSample(sample).NextBool());
        Assert.InRange(WithNextSample(sample).NextDouble(), 0, 0.9999999998);
        Assert.InRange(WithNextSample(sample).NextDecimal(), 0, 1);
    }

    [Fact]
    public void Each_sample_fills_four_bytes()
    {
        var random = new QRandom(0);
        var bytes = new byte[6];
        random.NextBytes(bytes);
        Assert.Equal(BitConverter.GetBytes(3308539156).Concat(BitConverter.GetBytes(2446277621).Take(2)), bytes);
        Assert.Equal(2609120922, random.Sample());
    }

    [Fact]
    public void Random_numbers_reach_the_ends_of_their_range()
    {
        var random = new QRandom(1);
        Assert.Equal([-1, 0, 1], Enumerable.Range(0, 100).Select(_ => random.Next(-1, 2)).Distinct().Order());
        Assert.InRange(random.Next(int.MinValue, int.MaxValue), int.MinValue, int.MaxValue - 1);
        Assert.Equal([0.5f, 0.75f, 1f], Enumerable.Range(0, 100).Select(_ => random.NextFloatByInterval(0.5f, 1, 0.25f)).Distinct().Order());
        Assert.InRange(random.NextFloatByInterval(2, 3, 0), 2, 3);
    }

    [Fact]
    public void The_generator_for_maps_gives_the_same_numbers_for_the_same_seed()
    {
        Assert.Equal(9999999u, new DeterministicXStackRandom(0).Random());
        var random = new DeterministicXStackRandom(1);
        Assert.Equal([13, 13, 15, 17, 3, 15, 4, 15], Enumerable.Range(0, 8).Select(_ => random.Range(1, 20)));
        Assert.InRange(random.Range(0f, 1f), 0, 1);
    }

    [Fact]
    public void Heavier_items_are_drawn_more_often_and_the_first_always_has_a_chance()
    {
        var list = new WeightedList<WeightedItem<string>> { new() { Value = "light" }, new() { Value = "heavy", Weight = 5 } };
        var random = new QRandom(1);
        var light = Enumerable.Range(0, 6000).Count(_ => list.GetRand(random)!.Value == "light");
        Assert.InRange(light, 900, 1100);   // one in six

        var copy = new WeightedList<WeightedItem<string>>(list);
        copy.Remove(item => item.Value == "heavy");
        Assert.Equal((5, 0), (list.TotalWeight, copy.TotalWeight));
        var state = random.State;
        Assert.Null(copy.GetRand(random));
        Assert.Equal(state, random.State);
    }
}
