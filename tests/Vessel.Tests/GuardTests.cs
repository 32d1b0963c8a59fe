/*
 * Runs a scene in which two components throw from their overrides and interface members, and
 * checks that the rest of it keeps working. Broken puts the name of the failing member into its
 * exception, and the captured log collects these messages. The test then leads the engine through
 * frames, pointer input, pausing, redrawing and disposal. At the end, reflection lists the members
 * that should have failed, and the log must name exactly those.
 */
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Tests;

public class GuardTests : Drawing.DrawingTest
{
    /// <summary>Throws an exception in every member that the engine calls.</summary>
    sealed class Broken : Visual, IPreferredSize, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit, IDragBegin, IDragMove, IDragEnd, IPointerScroll, IRoutineCondition
    {
        public bool HasBounds;

        protected override void OnCreated() => Fail();
        protected override void OnEnabled() => Fail();
        protected override void OnStarted() => Fail();
        protected override void OnFixedStep() => Fail();
        protected override void OnUpdate() => Fail();
        protected override void OnPaused(bool paused) => Fail();
        protected override void OnQuit() => Fail();
        protected override void OnDisabled() => Fail();
        protected override void OnDestroyed() => Fail();
        protected internal override SKRect Bounds => HasBounds ? base.Bounds : Fail();
        protected internal override void Draw(Painter painter)
        {
            // Leaves an open layer and an empty clip behind before failing. Unless the engine
            // restores the canvas, whatever is drawn afterwards stays invisible, which the red box
            // would reveal.
            painter.Canvas.SaveLayer();
            painter.Canvas.ClipRect(SKRect.Empty);
            Fail();
        }
        protected internal override bool LooksNew() => Fail().IsEmpty;
        public Vector2 PreferredSize => new(Fail().Width);
        public bool KeepsWaiting => Fail().IsEmpty;
        public void OnPointerDown(PointerEvent e) => Fail();
        public void OnPointerUp(PointerEvent e) => Fail();
        public void OnPointerClick(PointerEvent e) => Fail();
        public void OnPointerEnter(PointerEvent e) => Fail();
        public void OnPointerExit(PointerEvent e) => Fail();
        public void OnDragBegin(PointerEvent e) => Fail();
        public void OnDragMove(PointerEvent e) => Fail();
        public void OnDragEnd(PointerEvent e) => Fail();
        public void OnScroll(PointerEvent e) => Fail();

        /// <summary>
        /// Never returns. The SKRect result only lets the call stand where an expression is needed,
        /// as in Fail().Width.
        /// </summary>
        static SKRect Fail([CallerMemberName] string member = "") => throw new InvalidOperationException(member);
    }

    sealed class Healthy : Component
    {
        public int Updates;
        public bool HasEnded;
        protected override void OnUpdate() => Updates++;
        protected override void OnDestroyed() => HasEnded = true;
    }

    [Fact]
    public void A_scene_continues_although_components_throw_exceptions_in_all_their_members()
    {
        // Has to exist before the components are added, or the failures of OnCreated would be
        // missed.
        using var log = new CapturedEngineLog();

        var column = new SceneObject("column", Sheet);
        column.Add<VerticalLayout>(l => l.SizesChildren = true);
        SceneObject[] broken = [new("without bounds", column), new("with bounds", Sheet)];
        foreach (var item in broken)
        {
            item.Transform.Size = new(200);
            // Only the second one has bounds: a failure in Bounds and one in Draw are thus
            // provoked in different objects.
            item.Add<Broken>(b => b.HasBounds = item == broken[1]);
        }
        var row = new SceneObject("row", Sheet);
        row.Add<HorizontalLayout>(l => l.Alignment = Alignment.Left);
        var placed = Box(new(1, 0, 0), x: 300, parent: row);
        var healthy = row.Add<Healthy>();
        // The routine yields the broken components as wait conditions. Its failure is kept in the
        // routine and must not stop the healthy component that started it.
        var waiting = healthy.StartRoutine(broken.Select(item => item.Get<Broken>()).GetEnumerator())!;

        Frames(2);
        Assert.Equal(nameof(Broken.KeepsWaiting), waiting.Failure?.Message);
        // The final comparison expects the pointer members too, so this sequence presses, drags 40
        // upwards, releases, scrolls and moves away to the corner.
        var finger = Canvas.Size / 2 - new Vector2(50, 0);
        Scene.Input.PressPointer(finger);
        Scene.Input.MovePointer(finger + new Vector2(0, 40));
        Scene.Input.ReleasePointer(finger);
        Scene.Input.Scroll(Vector2.UnitY);
        Scene.Input.MovePointer(Vector2.Zero);
        Frames(1);
        Scene.Pause(true);
        Scene.Pause(false);

        Assert.Equal(new(1, 0, 0), ColorAt(90, 0));
        Assert.All(broken, item => Assert.False(item.Get<Broken>()!.Enabled));   // disabled, so that they do not fail in every frame
        // The box was made with x: 300, so 100 shows that the row's layout still ran.
        Assert.Equal(100, placed.Transform.LocalPosition.X);
        foreach (var item in broken) item.Get<Broken>()!.Enabled = true;
        using var surface = SKSurface.Create(new SKImageInfo(Width, Height));
        // Redraws without a frame, so that the components have to be disabled by this path alone.
        Scene.Redraw(surface.Canvas, Width, Height);
        Assert.All(broken, item => Assert.False(item.Get<Broken>()!.Enabled));
        Frames(2);
        // The frames run so far are 2 + 1 + 2.
        Assert.Equal(5, healthy.Updates);
        // Enabled again so that the end of the scene meets active components.
        foreach (var item in broken) item.Get<Broken>()!.Enabled = true;
        Scene.Dispose();
        Assert.True(healthy.HasEnded);

        // Inherited virtual methods are included even if Broken does not override them. A new one
        // in a base class therefore fails this test until Broken overrides it and the test makes
        // the engine call it. The prefix "get_" goes because CallerMemberName gives the plain
        // property name.
        var members = typeof(Broken).GetMethods(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic)
            .Where(m => m.IsVirtual && m.DeclaringType != typeof(object) && !(m.IsFinal && m.DeclaringType == typeof(Component)))
            .Select(m => m.Name.Replace("get_", ""));
        // Repeated failures count once, but an entry of another kind would break the equality.
        Assert.Equal(members.Order(), log.Texts.Select(text => text.Replace("InvalidOperationException: ", "")).Distinct().Order());
    }
}
