using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.Tests.Drawing;

public class RendererTests : DrawingTest
{
    static readonly Color red = new(1, 0, 0), green = new(0, 1, 0), blue = new(0, 0, 1);

    [Fact]
    public void The_last_child_is_on_top_and_disabled_ones_are_not_drawn()
    {
        var red = Box(RendererTests.red);
        var green = Box(RendererTests.green);
        Assert.Equal(RendererTests.green, ColorAt(0, 0));

        red.Transform.MoveToFront();
        Assert.Equal(RendererTests.red, ColorAt(0, 0));

        red.Enabled = false;
        Assert.Equal(RendererTests.green, ColorAt(0, 0));

        green.Object.SetActive(false);
        Assert.Equal(Color.Black, ColorAt(0, 0));
    }

    [Fact]
    public void Below_a_depth_sorted_object_the_smallest_z_is_on_top_whatever_the_parents()
    {
        var board = new SceneObject("board", Sheet);
        var group = new SceneObject("group", board);
        var near = Box(red, parent: group);
        near.Transform.LocalPosition = new(0, 0, -5);
        Box(green, parent: board);
        Assert.Equal(green, ColorAt(0, 0));

        board.Add<DepthSorted>();
        Assert.Equal(red, ColorAt(0, 0));

        near.Transform.LocalPosition = Vector3.Zero;
        Assert.Equal(green, ColorAt(0, 0));   // equal depths keep their order

        Box(blue);
        near.Transform.LocalPosition = new(0, 0, -5);
        Assert.Equal(blue, ColorAt(0, 0));   // outside the sorted part nothing changes
    }

    [Fact]
    public void Nested_groups_multiply_their_alphas_and_fade_their_content_as_a_whole()
    {
        var outer = new SceneObject("outer", Sheet);
        outer.Add<CanvasGroup>(g => g.Alpha = .5f);
        var inner = new SceneObject("inner", outer);
        inner.Add<CanvasGroup>(g => g.Alpha = .5f);
        Box(Color.White, parent: inner);
        Assert.Equal(.25f, ColorAt(0, 0).R, .01f);

        // A covered object does not show through the one in front of it.
        Box(blue, parent: inner);
        var seen = ColorAt(0, 0);
        Assert.Equal(0, seen.R);
        Assert.Equal(.25f, seen.B, .01f);
    }

    [Fact]
    public void A_mask_hides_everything_outside_also_when_masks_are_nested_and_sorted_by_depth()
    {
        var window = new SceneObject("window", Sheet);
        window.Transform.Size = new(200, 200);
        window.Add<Mask>();
        var slit = new SceneObject("slit", window);
        slit.Transform.Size = new(400, 100);
        slit.Add<Mask>();
        slit.Add<DepthSorted>();
        Box(red, size: 600, parent: slit);
        Box(green, x: 300);

        Assert.Equal(red, ColorAt(0, 0));
        Assert.Equal(Color.Black, ColorAt(0, 70));    // inside the window, outside the slit
        Assert.Equal(Color.Black, ColorAt(-150, 0));  // the other way round
        Assert.Equal(green, ColorAt(300, 0));         // beside the mask
    }

    [Theory]
    [InlineData(FillDirection.Right, -90, 0, 90, 0)]
    [InlineData(FillDirection.Right, -90, 0, -50, 90, true)]   // with a round end
    [InlineData(FillDirection.Left, 90, 0, -90, 0)]
    [InlineData(FillDirection.Up, 0, -90, 0, 90)]
    [InlineData(FillDirection.Down, 0, 90, 0, -90)]
    [InlineData(FillDirection.Clockwise, 50, 50, -50, 50)]
    [InlineData(FillDirection.Anticlockwise, -50, 50, 50, 50)]
    public void A_picture_fills_from_one_side(FillDirection direction, float seenX, float seenY, float hiddenX, float hiddenY, bool endsRound = false)
    {
        var bar = Box(red);
        (bar.FillDirection, bar.FillAmount, bar.EndsRound) = (direction, .3f, endsRound);
        Assert.Equal(red, ColorAt(seenX, seenY));
        Assert.Equal(Color.Black, ColorAt(hiddenX, hiddenY));
    }

    [Fact]
    public void A_sprite_that_is_larger_than_any_raster_is_drawn_as_a_whole()
    {
        Box(Color.White, size: 90_000).Sprite = new Sprite(100, 100, (canvas, size) =>
        {
            using var paint = new SKPaint { Color = red };
            canvas.DrawRect(0, 0, size.Width / 2, size.Height, paint);
            paint.Color = green;
            canvas.DrawRect(size.Width / 2, 0, size.Width / 2, size.Height, paint);
        });
        Assert.Equal(red, ColorAt(-300, 0));
        Assert.Equal(green, ColorAt(300, 0));
    }

    [Fact]
    public void FillsView_makes_an_object_as_large_as_the_window()
    {
        var ground = Box(red);
        ground.Object.Add<FillsView>();
        using var bitmap = new SKBitmap(400, Height);
        using var canvas = new SKCanvas(bitmap);
        Scene.ScreenSize = new(400, Height);
        Frames(1);
        Scene.Draw(canvas, 400, Height);
        Assert.Equal(red, (Color)bitmap.GetPixel(1, 1));
        Assert.Equal(red, (Color)bitmap.GetPixel(398, Height - 2));
    }

    [Fact]
    public void FillsView_with_KeepsPlace_changes_only_the_size_and_not_the_position()
    {
        var ground = Box(red);
        ground.Object.Add<FillsView>().KeepsPlace = true;
        ground.Transform.AnchoredPosition = new(50, 0);
        Scene.ScreenSize = new(2 * Height, Height);
        Frames(1);
        Assert.Equal((50, 2 * ground.Transform.Size.Y), (ground.Transform.AnchoredPosition.X, ground.Transform.Size.X));
    }

    [Fact]
    public void A_sprite_that_another_thread_is_already_painting_is_not_painted_twice()
    {
        var painted = 0;
        var sprite = new Sprite(100, 100, (canvas, size) =>
        {
            Interlocked.Increment(ref painted);
            using var paint = new SKPaint { Color = red };
            canvas.DrawRect(SKRect.Create(size), paint);
        });
        Box(Color.White).Sprite = sprite;
        Sprite.PaintsOnOtherThreads = true;
        try
        {
            Scene.ScreenSize = new(Width, Height);
            Picture.PaintAhead(Sheet);
            Picture.PaintAhead(Sheet);
            Assert.Equal(red, ColorAt(0, 0));
            Assert.Equal(red, ColorAt(0, 0));
            Assert.Equal(1, painted);
        }
        finally { Sprite.PaintsOnOtherThreads = false; }
    }

    [Fact]
    public void Sprites_that_begin_to_fade_in_are_painted_in_advance()
    {
        using var painted = new ManualResetEventSlim();
        var box = Box(Color.White);
        box.Sprite = new(100, 100, (canvas, size) =>
        {
            canvas.Clear(SKColors.Red);
            painted.Set();
        });
        var group = box.Object.Add<CanvasGroup>(static g => g.Alpha = .01f);
        Sprite.PaintsOnOtherThreads = true;
        try
        {
            ColorAt(0, 0);
            Assert.True(painted.Wait(TimeSpan.FromSeconds(20)));
            Assert.Equal(0, box.Sprite.RastersKept);
            group.Alpha = 1;
            Assert.Equal(red, ColorAt(0, 0));
        }
        finally { Sprite.PaintsOnOtherThreads = false; }
    }

    [Fact]
    public void A_visual_that_throws_while_it_is_drawn_is_logged_once_and_the_others_are_drawn()
    {
        using var log = new CapturedEngineLog();
        Box(red);
        new SceneObject("broken", Sheet).Add<Broken>().Transform.Size = new(100, 100);
        ColorAt(0, 0);
        Assert.Equal(red, ColorAt(0, 0));
        Assert.Single(log.Entries, static entry => entry.Kind == LogKind.Exception);
    }

    sealed class Broken : Visual
    {
        protected internal override void Draw(Painter painter) => throw new InvalidOperationException("on purpose");
    }

    [Fact]
    public void Redraw_paints_only_areas_that_have_changed()
    {
        Box(red);
        var moving = Box(green, x: 300);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        SKRectI Redraw(bool holdsPicture = true) => Scene.Redraw(surface.Canvas, Width, Height, holdsPicture).Bounds;
        var whole = new SKRectI(0, 0, Width, Height);
        Assert.Equal(whole, Redraw());
        Assert.True(Redraw().IsEmpty);

        moving.Transform.AnchoredPosition = new(300, 300);
        var changed = Redraw();
        Assert.InRange(changed.Left, 70, 74);
        Assert.InRange(changed.Height, 50, 56);   // from the old place to the new one
        Redraw();
        Assert.True(Redraw().IsEmpty);

        moving.Tint = blue;
        Assert.Equal(whole, Redraw(holdsPicture: false));
        Assert.True(Redraw(holdsPicture: false).IsEmpty);

        moving.Object.SetActive(false);
        Assert.False(Redraw().IsEmpty);
        using var picture = surface.PeekPixels();
        Assert.Equal(SKColors.Black, picture.GetPixelColor(84, 66));
        Assert.Equal(SKColors.Red, picture.GetPixelColor(54, 96));
    }

    [Fact]
    public void Objects_at_rest_behind_a_large_moving_one_are_drawn_from_a_cached_picture()
    {
        var resting = Enumerable.Range(0, 120).Select(i =>
        {
            var item = new SceneObject("resting", Sheet);
            item.Transform.Size = new(4 + i, 200);
            return item.Add<Counting>(c => c.Tint = i % 2 == 0 ? red : green);
        }).ToList();
        var group = new SceneObject("layer", Sheet).Add<CanvasGroup>(static g => g.Alpha = .5f);
        foreach (var _ in new[] { 0, 1 }) new SceneObject("faded", group.Object).Add<Counting>().Transform.Size = new(100, 100);
        var moving = Box(blue.WithAlpha(.5f), size: 900);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        for (var i = 0; i < 10; i++) Move();
        var before = resting[0].Drawn;
        for (var i = 0; i < 10; i++) Move();
        Assert.Equal(before, resting[0].Drawn);
        AssertIsWhole();

        resting[60].Tint = blue;
        Move();
        Assert.True(resting[0].Drawn > before);
        AssertIsWhole();

        moving.Transform.AnchoredPosition = default;
        for (var i = 0; i < 10; i++) Move();
        resting[^1].Tint = blue;
        Scene.Redraw(surface.Canvas, Width, Height, holdsPicture: false);   // the cached picture misses this change
        Move();
        AssertIsWhole();

        void Move()
        {
            moving.Transform.AnchoredPosition += new System.Numerics.Vector2(10, 0);
            Scene.Redraw(surface.Canvas, Width, Height);
        }

        void AssertIsWhole() => RendererTests.AssertIsWhole(Scene, surface);
    }

    [Fact]
    public void Objects_behind_a_popup_are_cached_as_a_picture_before_the_popup_appears()
    {
        var resting = Row(Sheet, 120);
        var popup = new SceneObject("popup", Sheet).Add<CanvasGroup>(static g => g.Alpha = 0);
        var parts = Row(popup.Object, 30);
        Row(Sheet, 3);   // the counters above it
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        popup.Object.SetActive(false);
        Scene.Redraw(surface.Canvas, Width, Height);
        Sprite.PaintsOnOtherThreads = true;
        try
        {
            popup.Object.SetActive(true);
            while (parts[0].Drawn == 0) Grow();
            var before = resting[0].Drawn;
            for (var i = 0; i < 5; i++) Grow();
            Assert.Equal(before, resting[0].Drawn);
            AssertIsWhole(Scene, surface);
        }
        finally { Sprite.PaintsOnOtherThreads = false; }

        void Grow()
        {
            popup.Alpha += .08f;
            Scene.Redraw(surface.Canvas, Width, Height);
        }

        static List<Counting> Row(SceneObject parent, int count) => [.. Enumerable.Range(0, count).Select(i =>
        {
            var item = new SceneObject("part", parent);
            item.Transform.Size = new(4 + i, 200);
            return item.Add<Counting>(c => c.Tint = i % 2 == 0 ? red : green);
        })];
    }

    [Fact]
    public void A_screen_that_fades_is_drawn_from_a_cached_picture_until_something_in_it_changes()
    {
        Box(blue, size: 900);
        var screen = new SceneObject("screen", Sheet).Add<CanvasGroup>();
        var window = new SceneObject("window", screen.Object);
        window.Transform.Size = new(500, 500);
        window.Add<Mask>(static m => m.Radius = 40);
        var parts = Enumerable.Range(0, 30).Select(i =>
        {
            var item = new SceneObject("part", i < 10 ? screen.Object : window);
            (item.Transform.Size, item.Transform.AnchoredPosition) = (new(60, 60), new(i * 20 - 300, i * 15 - 200));
            return item.Add<Counting>(c => c.Tint = i % 2 == 0 ? red : green);
        }).ToList();
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        Fade();
        Fade();
        var before = parts[0].Drawn;
        for (var i = 0; i < 5; i++) Fade();
        Assert.Equal(before, parts[0].Drawn);

        parts[25].Tint = blue;   // a new colour
        FadeAndCompare();
        parts[5].Transform.AnchoredPosition += new Vector2(70, 0);   // a new position
        FadeAndCompare();
        parts[12].IsNew = true;   // LooksNew returns true
        FadeAndCompare();
        Assert.True(parts[12].Drawn > before);
        parts[20].Object.SetActive(false);   // fewer parts
        FadeAndCompare();
        window.Get<Mask>()!.Radius = 200;   // a changed mask
        FadeAndCompare();

        Scene.Redraw(surface.Canvas, Width, Height);   // the screen does not fade while a part changes
        parts[3].Tint = blue;
        Scene.Redraw(surface.Canvas, Width, Height);
        FadeAndCompare();

        void Fade()
        {
            screen.Alpha -= .04f;
            Scene.Redraw(surface.Canvas, Width, Height);
        }

        void FadeAndCompare()
        {
            for (var i = 0; i < 2; i++) Fade();
            AssertIsWhole(Scene, surface);
            for (var i = 0; i < 2; i++) Fade();   // so that a picture is cached again
        }
    }

    [Fact]
    public void A_screen_that_was_at_rest_fades_out_without_being_drawn_again()
    {
        var behind = new SceneObject("behind", Sheet);
        behind.Transform.Size = new(900, 900);
        var hidden = behind.Add<Counting>(static c => c.Tint = green);
        var screen = new SceneObject("screen", Sheet).Add<CanvasGroup>();
        var backdrop = new SceneObject("backdrop", screen.Object);
        backdrop.Transform.Size = new(9000, 9000);
        backdrop.Add<Picture>(static p => p.Tint = blue);
        var window = new SceneObject("window", screen.Object);
        window.Transform.Size = new(500, 500);
        window.Add<Mask>(static m => m.Radius = 40);
        var parts = Enumerable.Range(0, 130).Select(i => Part(i < 20 ? screen.Object : window, i)).ToList();
        var moving = Part(screen.Object, 5);   // the last parts, and what lies above the screen, are not in the image of what is at rest
        moving.Transform.Size = new(900, 1200);
        var above = Part(Sheet, 40);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        for (var i = 0; i < 10; i++) Move();
        Assert.Equal(0, hidden.Drawn);
        var before = parts.ConvertAll(static part => part.Drawn);

        for (var i = 0; i < 5; i++)
        {
            screen.Alpha -= .1f;
            Scene.Redraw(surface.Canvas, Width, Height);
            Assert.Equal(before, parts.Select(static part => part.Drawn));
            Assert.Equal(i + 1, hidden.Drawn);
        }
        AssertIsWhole(Scene, surface);

        void Move()
        {
            moving.Transform.AnchoredPosition += new Vector2(7, 0);
            Scene.Redraw(surface.Canvas, Width, Height);
        }

        static Counting Part(SceneObject parent, int i)
        {
            var item = new SceneObject("part", parent);
            (item.Transform.Size, item.Transform.AnchoredPosition) = (new(60, 60), new(i * 5 - 300, i * 4 - 200));
            return item.Add<Counting>(c => c.Tint = i % 2 == 0 ? red : green);
        }
    }

    [Fact]
    public void Large_transparent_groups_within_each_other_look_as_if_they_were_drawn_as_a_whole()
    {
        Box(blue, size: 900);
        var outer = new SceneObject("outer", Sheet).Add<CanvasGroup>(static g => g.Alpha = .9f);
        var clip = new SceneObject("clip", outer.Object);
        clip.Transform.Size = new(700, 700);
        clip.Add<Mask>(static m => m.Radius = 90);
        var inner = new SceneObject("inner", clip).Add<CanvasGroup>(static g => g.Alpha = .8f);
        foreach (var (parent, color) in new[] { (outer.Object, red), (inner.Object, green), (inner.Object, blue), (clip, red) })
        {
            var item = new SceneObject("part", parent);
            (item.Transform.Size, item.Transform.AnchoredPosition) = (new(800, 500), new(parent == inner.Object ? 0 : 200, color == blue ? 300 : 0));
            item.Add<Counting>(c => c.Tint = color);
        }
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        for (var i = 0; i < 8; i++)
        {
            (i % 2 == 0 ? outer : inner).Alpha -= .1f;
            Scene.Redraw(surface.Canvas, Width, Height);
            AssertIsWhole(Scene, surface);
            Scene.Redraw(surface.Canvas, Width, Height);
        }
    }

    [Fact]
    public void Parts_that_join_a_transparent_group_blend_with_its_other_parts()
    {
        var screen = new SceneObject("screen", Sheet).Add<CanvasGroup>();
        for (var i = 0; i < 120; i++) Box(blue, i * 2, i * 2, parent: screen.Object);
        var inner = new SceneObject("inner", screen.Object).Add<CanvasGroup>(static g => g.Alpha = .5f);
        for (var i = 0; i < 2; i++) Box(red, i * 50, parent: inner.Object);
        var mover = Box(green.WithAlpha(.3f), size: 1200);
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        for (var i = 0; i < 10; i++) Move();   // the group is now in the image of what is at rest
        for (var i = 0; i < 130; i++) Box(green, 30, i, parent: inner.Object);
        for (var i = 0; i < 40; i++) Move();
        AssertIsWhole(Scene, surface);

        for (var i = 0; i < 4; i++) Fade();   // and now in the image of a screen that fades
        Box(red, 90, 90, parent: inner.Object);
        Fade();
        AssertIsWhole(Scene, surface);

        void Move()
        {
            mover.Transform.AnchoredPosition += new Vector2(2, 0);
            Scene.Redraw(surface.Canvas, Width, Height);
        }

        void Fade()
        {
            screen.Alpha -= .1f;
            Scene.Redraw(surface.Canvas, Width, Height);
        }
    }

    [Fact]
    public void A_group_fades_out_one_frame_later_only_if_the_last_frame_showed_it()
    {
        Sprite.PaintsOnOtherThreads = true;
        try
        {
            var outer = new SceneObject("outer", Sheet).Add<CanvasGroup>();
            var inner = new SceneObject("inner", outer.Object).Add<CanvasGroup>();
            for (var i = 0; i < 2; i++) Box(red, parent: inner.Object);
            using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
            Show(1, 1, 1);
            Show(1, .5f, 1);
            Show(1, .5f, .5f);
            Show(1, 1, 1);
            Show(0, 1, 0);
            Show(0, .5f, 0);
            Show(1, .5f, .5f);   // was hidden while it became transparent

            void Show(float outerAlpha, float innerAlpha, float brightness)
            {
                (outer.Alpha, inner.Alpha) = (outerAlpha, innerAlpha);
                Scene.Redraw(surface.Canvas, Width, Height);
                using var picture = surface.PeekPixels();
                Assert.Equal(brightness, ((Color)picture.GetPixelColor(54, 96)).R, .01);
            }
        }
        finally { Sprite.PaintsOnOtherThreads = false; }
    }

    /// <summary>Checks that a picture that was redrawn in parts equals one that is drawn as a whole.</summary>
    static void AssertIsWhole(Scene scene, SKSurface surface)
    {
        using var whole = SKSurface.Create(new SKImageInfo(Width, Height));
        scene.Draw(whole.Canvas, Width, Height);
        using var kept = SKBitmap.FromImage(surface.Snapshot());
        using var drawn = SKBitmap.FromImage(whole.Snapshot());
        foreach (var (one, other) in drawn.Pixels.Zip(kept.Pixels))
            if (Math.Abs(one.Red - other.Red) > 1 || Math.Abs(one.Green - other.Green) > 1 || Math.Abs(one.Blue - other.Blue) > 1) Assert.Equal(one, other);   // edges are rounded twice
    }

    sealed class Counting : Visual
    {
        public int Drawn;

        public bool IsNew;

        protected internal override bool LooksNew()
        {
            var isNew = IsNew;
            IsNew = false;
            return isNew;
        }

        protected internal override void Draw(Painter painter)
        {
            Drawn++;
            painter.Canvas.DrawRect(painter.Area, painter.Fill(Color.White));
        }
    }
}
