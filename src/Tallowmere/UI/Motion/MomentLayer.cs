using System.Numerics;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>Plays moments above the rest of a screen, and draws what flies in them. The scene's clock drives it.</summary>
public sealed class MomentLayer : Visual
{
    /// <summary>The same sound does not start again within so many milliseconds.</summary>
    const double SoundGap = 60;

    readonly List<Moment> playing = [];
    readonly Dictionary<string, double> sounds = [];

    /// <summary>The sparks, crumbs and puffs of all moments.</summary>
    public FlyingPictures Flying { get; } = new();

    /// <summary>Whether it shows what happens on the map, and not in a level. Each needs pictures of its own, which are painted as the layer appears.</summary>
    public bool IsOfTheMap;

    public bool IsPlaying => playing.Count > 0;

    /// <summary>Starts a moment. Its first update comes in this frame or the next.</summary>
    public void Play(Moment moment)
    {
        moment.Begin(this);
        playing.Add(moment);
    }

    /// <summary>Lands all moments, for a screen that is left or a level that ends.</summary>
    public void LandAll()
    {
        foreach (var moment in playing) moment.Land();
    }

    /// <summary>The middle of an object, as moments draw: in units from the layer's upper left corner.</summary>
    public Vector2 PlaceOf(Transform item) => PlaceOf(item, item.Rect.Center);

    /// <summary>The same for a place in an object's own space.</summary>
    public Vector2 PlaceOf(Transform item, Vector2 point) => PlaceOf(item.ToWorldPoint(new(point, 0)));

    /// <summary>The same for a place in the world.</summary>
    public Vector2 PlaceOf(Vector3 world)
    {
        var (local, rect) = (Transform.ToLocal(world), Transform.Rect);
        return new(local.X - rect.X, rect.MaxY - local.Y);
    }

    public void PlaySound(string id)
    {
        var now = Scene.Clock.RealTime * 1000;
        if (now - sounds.GetValueOrDefault(id, double.NegativeInfinity) < SoundGap) return;
        sounds[id] = now;
        AppManager.singleton.AudioManager.PlaySFX(id);
    }

    protected override SKRect Bounds
    {
        get
        {
            var covers = Flying.Covers;
            foreach (var moment in playing)
                if (moment.Covers is not { } area) return base.Bounds;
                else if (!area.IsEmpty) covers = covers.IsEmpty ? area : SKRect.Union(covers, area);
            return covers;
        }
    }

    protected override void OnEnabled()
    {
        if (IsOfTheMap) MomentArt.PaintForTheMap(Object);
        else MomentArt.PaintAhead(Object);
    }

    /// <summary>The screen is left: numbers must be right when it is seen again.</summary>
    protected override void OnDisabled()
    {
        LandAll();
        playing.Clear();
        Flying.Clear();
    }

    protected override void OnUpdate()
    {
        var milliseconds = Scene.Clock.Delta * 1000;
        Flying.Step(milliseconds);
        for (var i = 0; i < playing.Count; i++) playing[i].Step(milliseconds);   // one may start another
        playing.RemoveAll(static moment => moment.IsOver);
    }

    protected override void Draw(Painter painter)
    {
        foreach (var moment in playing) moment.Draw(painter);
        Flying.Draw(painter);
    }

    /// <summary>Shows what moments draw behind the tiles. It lies in the tray, whose edge cuts it off.</summary>
    public sealed class Ground : Visual
    {
        [Cloned] internal MomentLayer _layer = null!;

        protected override SKRect Bounds => _layer.IsPlaying ? base.Bounds : SKRect.Empty;

        protected override void Draw(Painter painter)
        {
            var corner = _layer.PlaceOf(Transform, new(Transform.Rect.X, Transform.Rect.MaxY));
            painter.Canvas.Save();
            painter.Canvas.Translate(-corner.X, -corner.Y);
            foreach (var moment in _layer.playing) moment.DrawBehind(painter);
            painter.Canvas.Restore();
        }
    }
}
