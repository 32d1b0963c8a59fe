using System.Numerics;
using SkiaSharp;
using Tallowmere.HUD;
using Tallowmere.Progress.Items;
using Tallowmere.UI;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>
/// What the end of a chapter brings: a line drops in, the prize hops out of the last level, lies below the line and flies home. Then a light flies to
/// the button that leads to the chapters.
/// </summary>
sealed class ChapterPrize : Moment
{
    /// <summary>Milliseconds until the prize flies home, until the light reaches the button, and until the button rests again.</summary>
    public const float FliesHome = 1250, LightArrives = 1850, Ends = 2150;

    /// <summary>Milliseconds of the line's coming and going, of the prize's hop and its way home, and between two things.</summary>
    const float LineComes = 350, LineGoes = 250, HopsOut = 100, Hop = 420, Flight = 450, Apart = 90;
    const float LineSize = 94, WidestLine = 980, LineFoot = 470, LineHeight = 60, LiesAt = 720, ThingSize = 176, Column = 290, AmountSize = 58;

    readonly WaxPicture line;
    readonly Thing[] things;
    readonly Vector2 from;
    readonly ChapterSelectHUDIcon? button;
    readonly Action<ItemAmount> land;
    int landed;

    /// <param name="near">Where pictures can be painted ahead.</param>
    /// <param name="text">The line.</param>
    /// <param name="prize">One thing flies of each entry, whatever its amount.</param>
    /// <param name="from">The middle of the last level, in the layer's units.</param>
    /// <param name="home">Returns where an item is counted.</param>
    /// <param name="land">Called when an item has arrived there.</param>
    /// <param name="button">Leads to the chapters; null after the last one.</param>
    public ChapterPrize(SceneObject near, string text, IReadOnlyList<ItemAmount> prize, Vector2 from, Func<Item, Transform> home, Action<ItemAmount> land, ChapterSelectHUDIcon? button)
    {
        (this.from, this.land, this.button) = (from, land, button);
        line = new(text, LineSize, Theme.GoldTop, Color.Hex("#ffb844"));
        line.PaintAhead(near);
        things = [.. prize.Select((item, i) => new Thing(item, home(item.Item!), 540 + (i - (prize.Count - 1) / 2f) * Column))];
        foreach (var thing in things) thing.PaintAhead(near);
    }

    public override void Land(float within = 0)
    {
        if (IsOver) return;
        while (landed < things.Length) Arrive();
        line.Dispose();
        foreach (var thing in things) thing.Dispose();
        IsOver = true;
    }

    protected override void Update()
    {
        for (var i = 0; i < things.Length; i++)
            if (Reaches(HopsOut + i * Apart) || Reaches(FliesHome + i * Apart)) Layer.PlaySound("e_sfx_coin_fly");
        while (landed < things.Length && Now >= FliesHome + landed * Apart + Flight) Arrive();
        if (button is not null && Reaches(LightArrives))
        {
            Layer.PlaySound("e_sfx_hint_ping");
            Layer.Flying.Burst(Layer.PlaceOf(button.Transform), 14, speed: 380, life: 500, spread: 60);
            button.ShowNews();
        }
        if (Now >= Ends + LineGoes) Land();
    }

    void Arrive()
    {
        land(things[landed++].Item);
        Layer.PlaySound("e_sfx_coin_land");
    }

    /// <summary>The line and what lies below it; all of the layer while something flies.</summary>
    protected internal override SKRect? Covers => Now > HopsOut + things.Length * Apart + Hop && Now < FliesHome ? new(540 - line.Width / 2 - 20, LineFoot - 100, 560 + line.Width / 2, LiesAt + 200) : null;

    protected internal override void Draw(Painter painter)
    {
        line.Draw(painter, 540, LineFoot - LineHeight * (1 - Ease.OutBack.At(Share(0, LineComes))), LineSize * Math.Min(1, WidestLine / line.Width), Share(0, 160) * (1 - Share(Ends, LineGoes)));
        for (var i = landed; i < things.Length; i++) DrawThing(painter, things[i], i * Apart);
        if (button is null || Share(LightArrives - Flight, Flight) is not (> 0 and < 1 and var way)) return;
        var (start, end) = (new Vector2(540, 560), Layer.PlaceOf(button.Transform));
        var over = new Vector2(240, 800);
        MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(start, over, end, Math.Max(0, way - .25f)), Arc(start, over, end, way), 60);
    }

    void DrawThing(Painter painter, Thing thing, float after)
    {
        var (hop, go) = (Share(HopsOut + after, Hop), Ease.InCubic.At(Share(FliesHome + after, Flight)));
        if (hop <= 0) return;
        var lies = new Vector2(thing.X, LiesAt);
        var place = go > 0 ? Arc(lies, new(thing.X - 120, 420), Layer.PlaceOf(thing.Home), go) : Arc(from, new((from.X + thing.X) / 2, 330), lies, Ease.OutQuad.At(hop));
        var size = float.Lerp(.4f, 1, hop) * float.Lerp(1, .4f, go);
        painter.Draw(MomentArt.SumLight, place.X, place.Y, size * 1.27f, 0, .8f);
        painter.Draw(thing.Picture, place.X, place.Y, size, (1 - hop) * 30);
        if (hop >= 1 && go <= 0) painter.Draw(thing.Amount, place.X, place.Y + 116, 1, 0);
    }

    /// <summary>An entry of the prize, in pictures that are painted once.</summary>
    sealed class Thing(ItemAmount item, Transform home, float x) : IDisposable
    {
        public ItemAmount Item => item;

        public Transform Home => home;

        /// <summary>Where it lies below the line.</summary>
        public float X => x;

        public Sprite Picture { get; } = new(ThingSize, ThingSize, (canvas, size) => Sprite.At(Things.HeapOf(item.Item!.Icon, item.Amount)!).PaintOn(canvas, SKRect.Create(size))) { IsPaintedOnce = true };

        public Sprite Amount { get; } = new(260, 80, (canvas, size) =>
        {
            using var font = Theme.Sans!.At(AmountSize, 800);
            var text = FormattableString.Invariant($"x{item.Amount}");
            using var letters = font.GetTextPath(text, new SKPoint((size.Width - font.MeasureText(text)) / 2, 60));
            canvas.DrawPath(letters, Brush.Line(Theme.Shadow, 12));
            canvas.DrawPath(letters, Brush.Fill(Color.White));
        }) { IsPaintedOnce = true };

        public void PaintAhead(SceneObject near)
        {
            Picture.PaintAhead(near);
            Amount.PaintAhead(near);
        }

        public void Dispose()
        {
            Picture.Release();
            Amount.Release();
        }
    }
}
