using System.Numerics;
using SkiaSharp;
using Tallowmere.App;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>Plays <see cref="Moment"/> animations above the rest of a screen, and draws their particles. Time is taken from the scene's clock.</summary>
public sealed class MomentLayer : Visual
{
    /// <summary>The shortest time between two starts of the same sound, in milliseconds.</summary>
    const double SoundGap = 60;

    readonly List<Moment> playing = [];
    readonly Dictionary<string, double> sounds = [];

    /// <summary>The particles of all moments.</summary>
    public MomentParticles Particles { get; } = new();

    /// <summary>Whether the layer belongs to the map instead of a level. This decides which pictures are painted in advance when the layer is enabled.</summary>
    public bool IsOnMap;

    public bool IsPlaying => playing.Count > 0;

    /// <summary>Starts a moment, whose first update runs in this frame or the next.</summary>
    public void Play(Moment moment)
    {
        moment.Begin(this);
        playing.Add(moment);
    }

    /// <summary>Ends all moments at once with their effects, for example when the screen closes or the level ends.</summary>
    public void CompleteAll()
    {
        foreach (var moment in playing) moment.Complete();
    }

    /// <summary>Returns the centre of an object in the coordinates in which moments draw: units from the layer's upper left corner.</summary>
    public Vector2 PlaceOf(Transform item) => PlaceOf(item, item.Rect.Center);

    /// <summary>Converts a point from an object's local space to the coordinates in which moments draw.</summary>
    public Vector2 PlaceOf(Transform item, Vector2 point) => PlaceOf(item.ToWorldPoint(new(point, 0)));

    /// <summary>Converts a point in the world to the coordinates in which moments draw.</summary>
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
            var covers = Particles.Bounds;
            foreach (var moment in playing)
                if (moment.DrawnArea is not { } area) return WholeArea;
                else if (!area.IsEmpty) covers = covers.IsEmpty ? area : SKRect.Union(covers, area);
            return covers;
        }
    }

    /// <summary>The area of the layer and of all that reaches beyond it, which is visible in wide windows: particles, flashes of tiles, and rays.</summary>
    SKRect WholeArea
    {
        get
        {
            var margin = MomentArt.Flash.Size.X / 2;
            return SKRect.Inflate(SKRect.Union(base.Bounds, Particles.Bounds), margin, margin);
        }
    }

    protected override void OnEnabled()
    {
        if (IsOnMap) MomentArt.PaintMapSprites(Object);
        else MomentArt.PaintAhead(Object);
    }

    /// <summary>Ends all moments, so that counters are right when the screen is shown again.</summary>
    protected override void OnDisabled()
    {
        CompleteAll();
        playing.Clear();
        Particles.Clear();
    }

    protected override void OnUpdate()
    {
        var milliseconds = Scene.Clock.Delta * 1000;
        Particles.Step(milliseconds);
        for (var i = 0; i < playing.Count; i++) playing[i].Step(milliseconds);   // no foreach: a moment may start another
        playing.RemoveAll(static moment => moment.IsOver);
    }

    protected override void Draw(Painter painter)
    {
        foreach (var moment in playing) moment.Draw(painter);
        Particles.Draw(painter);
    }

    /// <summary>Draws the parts of moments that lie behind the tiles. It is a child of the tray, which clips it.</summary>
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
