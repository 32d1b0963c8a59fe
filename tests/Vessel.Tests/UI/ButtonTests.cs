/*
 * Checks how a button changes its scale and colour when it is pressed, disabled or deactivated,
 * also while other animations move the same transform. The tests place a button on the sheet,
 * press it through the input of the scene or by calling its handler, and step frames to watch the
 * result. The button has to remember its resting scale, because a press can begin while an
 * animation has it at some other value.
 */
using System.Numerics;
using Vessel.Motion;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class ButtonTests : ControlTest
{
    /// <summary>
    /// Differs from one, so that a button which returned to a fixed scale of one would fail.
    /// </summary>
    static readonly Vector3 size = new(1.5f);

    /// <summary>Animations of a button, during which it is pressed.</summary>
    public static TheoryData<Func<Transform, Tween>> Motions => new(
        static button => button.MoveLocalTo(new(20, 0, 0), 1),
        static button => { button.LocalScale = size / 2; return button.ScaleTo(size, 1); },
        static button => button.PunchScale(new(.2f), 1),
        static button => { button.LocalScale = size / 2; return new Sequence().Append(button.ScaleTo(size, 1)); });

    [Theory, MemberData(nameof(Motions))]
    public void A_button_that_is_pressed_during_an_animation_returns_to_its_size(Func<Transform, Tween> move)
    {
        var button = Box(Sheet, 0, 0, 300, 300).Add<Button>();
        // Set before the animation starts, as some of the motions begin by halving it.
        button.Transform.LocalScale = size;
        move(button.Transform);
        Frames(10);
        Scene.Input.PressPointer(OnScreen(0, 0));
        Frames(90);
        // The dip applies to the final size of the animation, not to the scale at the moment of
        // the press.
        Assert.Equal(size.X * button.Dip, button.Transform.LocalScale.X, .001f);
        Scene.Input.ReleasePointer(OnScreen(0, 0));
        Frames(30);
        Assert.Equal(size.X, button.Transform.LocalScale.X, .001f);
    }

    [Fact]
    public void The_colour_of_a_button_changes_in_few_steps_without_other_hues()
    {
        var button = Box(Sheet, 0, 0, 300, 300).Add<Button>();
        Frames(1);
        var looks = button.Looks;
        Change(looks.Normal, looks.Disabled, () => button.Interactable = false);
        Change(looks.Disabled, looks.Normal, () => button.Interactable = true);
        Change(looks.Normal, looks.Pressed, () => button.OnPointerDown(null!));

        // Follows a change for 60 frames of 1/240 second, a quarter of a second, and checks each
        // shade on the way.
        void Change(Color from, Color to, Action start)
        {
            start();
            var (last, seen) = (0f, new HashSet<Color>());
            for (var i = 0; i < 60; i++)
            {
                Frames(1, 1 / 240d);
                var shade = button.Face!.Shade;
                // The share of the way covered, taken from red alone, which must therefore differ
                // between the two colours. Mixing by this share must also yield the other
                // channels, or the hue would drift.
                var progress = (shade.R - from.R) / (to.R - from.R);
                Assert.True(Color.Near(Color.Lerp(from, to, progress), shade), $"{shade} is not between {from} and {to}");
                // The lower bound is the previous share, so the colour may pause but not turn
                // back. The upper one leaves room for rounding.
                Assert.InRange(progress, last, 1.0001f);
                if (!button.Interactable) Assert.Equal(progress, button.Face.Paleness, .001f);
                last = progress;
                seen.Add(shade);
            }
            Assert.Equal(to, button.Face!.Shade);
            // Sixty frames may show at most five different shades, and at least two, so the change
            // is neither smooth nor a single jump.
            Assert.InRange(seen.Count, 2, 5);
        }
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_button_that_is_deactivated_while_pressed_returns_to_its_size(bool isPunched)
    {
        var button = Box(Sheet, 0, 0, 300, 300).Add<Button>();
        Scene.Input.PressPointer(OnScreen(0, 0));
        Frames(2);
        Assert.NotEqual(1, button.Transform.LocalScale.X);
        // The punch starts from the scale of the pressed button, which must not be taken for its
        // resting size.
        if (isPunched) button.Transform.PunchScale(new(.2f), .1f);
        Frames(2);
        // No release follows, so the deactivation alone has to bring the scale back to exactly
        // one.
        button.Object.SetActive(false);
        Frames(10);
        Assert.Equal(Vector3.One, button.Transform.LocalScale);
    }
}
