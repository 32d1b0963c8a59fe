using System.Globalization;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Motion;

namespace Vessel.Tests.Drawing;

public class LongPlayTests : DrawingTest
{
    static readonly Sprite coin = new(54, 54, (canvas, size) =>
    {
        using var gold = new SKPaint { Color = SKColors.Gold };
        canvas.DrawCircle(27, 27, 27, gold);
    });

    [Fact]
    public void Memory_does_not_grow_while_objects_are_added_and_destroyed()
    {
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        var score = new SceneObject("score", Sheet).Add<Text>();
        Play(2_000);
        var before = GC.GetTotalMemory(forceFullCollection: true);
        Play(20_000);
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 100_000);

        void Play(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                if (i % 20 == 0) Reward();
                score.Content = i.ToString(CultureInfo.InvariantCulture);
                Scene.Step(TimeSpan.FromSeconds(1 / 60d));
                if (i % 5 == 0) Scene.Draw(surface.Canvas, Width, Height);
            }
        }
    }

    [Fact]
    public void A_sprite_that_is_painted_on_other_threads_caches_only_some_of_its_sizes()
    {
        const int large = 7000;
        var painted = -1;   // from -1, because the first size is painted twice: also at once, with less detail
        var background = Box(Color.White, size: large);
        ColorAt(0, 0);   // only the first picture of a program waits for large sprites
        background.Sprite = new(large, large, (_, _) => Interlocked.Increment(ref painted));
        Sprite.PaintsOnOtherThreads = true;
        try
        {
            for (var size = 1; size <= 30; size++)
            {
                background.Transform.Size = new(large + size);
                Assert.True(SpinWait.SpinUntil(() =>
                {
                    ColorAt(0, 0);
                    return Volatile.Read(ref painted) == size;
                }, TimeSpan.FromSeconds(20)));
            }
        }
        finally { Sprite.PaintsOnOtherThreads = false; }
        Assert.InRange(background.Sprite.RastersKept, 2, 12);
    }

    /// <summary>Adds a coin that grows, glows, bursts into particles and is destroyed.</summary>
    void Reward()
    {
        var flying = Box(Color.White, size: 54);
        flying.Sprite = coin;
        flying.Transform.ScaleTo(new(2), .3f);
        Tweens.Number(flying, 1, 0, .3f, blue => flying.Tint = new(1, .5f + blue / 2, blue));
        flying.Object.Add<Particles>(p => (p.Sprite, p.Duration, p.Rate, p.AtEnd) = (coin, .3f, 60, ParticleEnd.Destroy));
    }
}
