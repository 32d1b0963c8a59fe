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
/// The animation of a chapter's reward: the closing line drops in, and the items hop out of the last level, lie below the line and fly to their counters.
/// Then a light flies to the button that opens the chapter selection.
/// </summary>
sealed class ChapterPrize : Moment
{
    /// <summary>Milliseconds from the start until the first item flies to its counter.</summary>
    public const float ItemsDepart = 1250;
    /// <summary>Milliseconds from the start until the light reaches the button.</summary>
    const float LightArrives = 1850;
    /// <summary>Milliseconds from the start until the closing line fades out.</summary>
    public const float LineFades = 2150;
    /// <summary>Milliseconds from the start until the first item hops out.</summary>
    const float FirstHop = 100;
    /// <summary>Milliseconds between two items.</summary>
    const float ItemDelay = 90;
    /// <summary>How long an item hops, in milliseconds.</summary>
    const float Hop = 420;
    /// <summary>How long an item flies to its counter, and the light to the button, in milliseconds.</summary>
    const float Flight = 450;
    /// <summary>How long the closing line takes to drop in, in milliseconds.</summary>
    const float LineDropTime = 350;
    /// <summary>How long the closing line takes to fade out, in milliseconds.</summary>
    const float LineFadeTime = 250;

    /// <summary>The font size of the closing line.</summary>
    const float LineSize = 94;
    /// <summary>The greatest width of the closing line, in units. A longer one is drawn smaller.</summary>
    const float WidestLine = 980;
    /// <summary>The vertical position of the closing line, in the layer's units.</summary>
    const float LineFoot = 470;
    /// <summary>How far the closing line drops, in units.</summary>
    const float LineHeight = 60;
    /// <summary>The vertical position of the items below the line, in the layer's units.</summary>
    const float LiesAt = 720;
    /// <summary>The width and height of an item, in units.</summary>
    const float ThingSize = 176;
    /// <summary>The distance between two items, in units.</summary>
    const float Column = 290;
    /// <summary>The font size of an item's amount.</summary>
    const float AmountSize = 58;

    readonly WaxPicture line;
    readonly Thing[] things;
    readonly Vector2 from;
    readonly ChapterSelectHUDIcon? button;
    readonly Action<ItemAmount> land;
    int landed;

    /// <param name="near">A visible object, whose scale decides how large the sprites are painted in advance.</param>
    /// <param name="text">The closing line.</param>
    /// <param name="prize">The items. One icon flies for each entry, whatever its amount.</param>
    /// <param name="from">The centre of the last level's button, in the layer's units.</param>
    /// <param name="home">Returns the counter to which an item flies.</param>
    /// <param name="land">Called when an item has arrived at its counter.</param>
    /// <param name="button">The button that opens the chapter selection; null after the last chapter.</param>
    public ChapterPrize(SceneObject near, string text, IReadOnlyList<ItemAmount> prize, Vector2 from, Func<Item, Transform> home, Action<ItemAmount> land, ChapterSelectHUDIcon? button)
    {
        (this.from, this.land, this.button) = (from, land, button);
        line = new(text, LineSize, Theme.GoldTop, Color.Hex("#ffb844"));
        line.PaintAhead(near);
        things = [.. prize.Select((item, i) => new Thing(item, home(item.Item!), 540 + (i - (prize.Count - 1) / 2f) * Column))];
        foreach (var thing in things) thing.PaintAhead(near);
    }

    public override void Complete(float within = 0)
    {
        if (IsOver) return;
        while (landed < things.Length) OnItemArrived();
        line.Dispose();
        foreach (var thing in things) thing.Dispose();
        IsOver = true;
    }

    protected override void Update()
    {
        for (var i = 0; i < things.Length; i++)
            if (Reaches(FirstHop + i * ItemDelay) || Reaches(ItemsDepart + i * ItemDelay)) Layer.PlaySound("e_sfx_coin_fly");
        while (landed < things.Length && Now >= ItemsDepart + landed * ItemDelay + Flight) OnItemArrived();
        if (button is not null && Reaches(LightArrives))
        {
            Layer.PlaySound("e_sfx_hint_ping");
            Layer.Particles.Burst(Layer.PlaceOf(button.Transform), 14, speed: 380, life: 500, spread: 60);
            button.ShowNews();
        }
        if (Now >= LineFades + LineFadeTime) Complete();
    }

    void OnItemArrived()
    {
        land(things[landed++].Item);
        Layer.PlaySound("e_sfx_coin_land");
    }

    /// <summary>The area of the line and of the items while these lie below it; null, which means the whole layer, while anything flies.</summary>
    protected internal override SKRect? DrawnArea => Now > FirstHop + things.Length * ItemDelay + Hop && Now < ItemsDepart ? new(540 - line.Width / 2 - 20, LineFoot - 100, 560 + line.Width / 2, LiesAt + 200) : null;

    protected internal override void Draw(Painter painter)
    {
        line.Draw(painter, 540, LineFoot - LineHeight * (1 - Ease.OutBack.At(Share(0, LineDropTime))), LineSize * Math.Min(1, WidestLine / line.Width), Share(0, 160) * (1 - Share(LineFades, LineFadeTime)));
        for (var i = landed; i < things.Length; i++) DrawThing(painter, things[i], i * ItemDelay);
        if (button is null || Share(LightArrives - Flight, Flight) is not (> 0 and < 1 and var way)) return;
        var (start, end) = (new Vector2(540, 560), Layer.PlaceOf(button.Transform));
        var over = new Vector2(240, 800);
        MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(start, over, end, Math.Max(0, way - .25f)), Arc(start, over, end, way), 60);
    }

    void DrawThing(Painter painter, Thing thing, float after)
    {
        var (hop, go) = (Share(FirstHop + after, Hop), Ease.InCubic.At(Share(ItemsDepart + after, Flight)));
        if (hop <= 0) return;
        var lies = new Vector2(thing.X, LiesAt);
        var place = go > 0 ? Arc(lies, new(thing.X - 120, 420), Layer.PlaceOf(thing.Home), go) : Arc(from, new((from.X + thing.X) / 2, 330), lies, Ease.OutQuad.At(hop));
        var size = float.Lerp(.4f, 1, hop) * float.Lerp(1, .4f, go);
        painter.Draw(MomentArt.SumLight, place.X, place.Y, size * 1.27f, 0, .8f);
        painter.Draw(thing.Picture, place.X, place.Y, size, (1 - hop) * 30);
        if (hop >= 1 && go <= 0) painter.Draw(thing.Amount, place.X, place.Y + 116, 1, 0);
    }

    /// <summary>One entry of the reward, with sprites of its icon and its amount that are painted only once.</summary>
    sealed class Thing(ItemAmount item, Transform home, float x) : IDisposable
    {
        public ItemAmount Item => item;

        public Transform Home => home;

        /// <summary>The horizontal position, in the layer's units, at which it lies below the line.</summary>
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
