using System.Numerics;
using SkiaSharp;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Map;

/// <summary>A light that runs along the street and leaves a fading glow behind it.</summary>
/// <param name="town">The object on which the street lies.</param>
/// <param name="cells">The positions of the street's cells, relative to <paramref name="town"/>.</param>
sealed class RunningLight(Transform town, List<Vector3> cells) : Moment
{
    /// <summary>The number of glows behind the light.</summary>
    const int Glows = 12;
    /// <summary>The distance between two glows, as a share of the way.</summary>
    const float Apart = .03f;
    /// <summary>How far light and sparks extend from the street, in units.</summary>
    const float Reach = 280;
    /// <summary>Milliseconds between two sparks.</summary>
    const float SparkApart = 36;

    float nextSpark;

    /// <summary>How far the light has come, as a share of the way from 0 to 1.</summary>
    public float Way { get; set; }

    public override void Complete(float within = 0) => IsOver = true;

    protected override void Update()
    {
        if (Now < nextSpark) return;
        nextSpark = Now + SparkApart;
        Layer.Particles.Burst(PlaceAt(Way), 1, speed: 320, life: 500, size: 12, gravity: 200, spread: 10);
    }

    protected internal override SKRect? DrawnArea
    {
        get
        {
            var (first, last) = (PlaceAt(Math.Max(0, Way - Glows * Apart)), PlaceAt(Way));
            return SKRect.Inflate(new SKRect(Math.Min(first.X, last.X), Math.Min(first.Y, last.Y), Math.Max(first.X, last.X), Math.Max(first.Y, last.Y)), Reach, Reach);
        }
    }

    protected internal override void Draw(Painter painter)
    {
        for (var i = Glows; i > 0; i--)
        {
            var behind = PlaceAt(Math.Max(0, Way - i * Apart));
            painter.Draw(MomentArt.Ember, behind.X, behind.Y, 1 - i * .04f, 0, .8f - i * .06f);
        }
        var place = PlaceAt(Way);
        painter.Draw(MomentArt.Runner, place.X, place.Y, 1, 0);
    }

    Vector2 PlaceAt(float share) => Layer.PlaceOf(town.ToWorldPoint(Along(cells, share)));

    /// <summary>A point of the street's curve, which bends at every cell and passes through the midpoint between two neighbours.</summary>
    static Vector3 Along(List<Vector3> cells, float share)
    {
        var (place, last) = (share * (cells.Count - 1) + .5f, cells.Count - 1);
        var cell = Math.Min((int)place, last);
        var (t, middle) = (place - cell, cells[cell]);
        var from = cell == 0 ? middle : (cells[cell - 1] + middle) / 2;
        var to = cell == last ? middle : (middle + cells[cell + 1]) / 2;
        return Vector3.Lerp(Vector3.Lerp(from, middle, t), Vector3.Lerp(middle, to, t), t);
    }
}
