using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Tests.Drawing;

public class CameraTests : DrawingTest
{
    [Theory]
    [InlineData(1080, 1920, 0, 0, -5.4f, -9.6f)]     // the lower left pixel
    [InlineData(1080, 1920, 1080, 1920, 5.4f, 9.6f)]
    [InlineData(3840, 1920, 0, 960, -19.2f, 0)]      // a wide window sees more at the sides
    [InlineData(540, 2000, 270, 0, 0, -20)]          // a high one above and below
    public void Screen_positions_are_converted_to_world_positions_and_back(float width, float height, float x, float y, float worldX, float worldY)
    {
        Scene.ScreenSize = new(width, height);
        Camera.Transform.Position = new(0, 0, -10);
        var world = Camera.ScreenToWorld(new(x, y, 10));
        Assert.Equal(worldX, world.X, .001f);
        Assert.Equal(worldY, world.Y, .001f);
        Assert.Equal(0, world.Z, .001f);

        var back = Camera.WorldToScreen(world);
        Assert.Equal(new Vector2(x, y), new(MathF.Round(back.X), MathF.Round(back.Y)));
        Assert.Equal(10, back.Z, .001f);
    }

    [Fact]
    public void A_screen_position_is_converted_to_the_coordinates_of_a_rotated_and_scaled_object()
    {
        var box = Box(Color.White, x: 100, y: 50);
        box.Transform.LocalAngle = 90;
        box.Transform.LocalScale = new(2);
        // 60 units above the middle of the box is 30 of its own to its right.
        Assert.True(Camera.TryScreenToLocal(new(640, 960 + 50 + 60), box.Transform, out var local));
        Assert.Equal(30, local.X, .01f);
        Assert.Equal(0, local.Y, .01f);
        Assert.True(Camera.IsOver(new(640, 1010 + 190), box.Transform));
        Assert.False(Camera.IsOver(new(640, 1010 + 210), box.Transform));

        box.Transform.LocalScale = Vector3.Zero;
        Assert.False(Camera.IsOver(new(640, 1010), box.Transform));
    }

    [Fact]
    public void The_frustum_touches_only_boxes_that_the_camera_sees()
    {
        Span<Plane> planes = stackalloc Plane[6];
        Camera.GetFrustum(planes);
        Assert.True(Geometry.TouchBox(planes, Vector3.Zero, Vector3.One));
        Assert.True(Geometry.TouchBox(planes, new(5.8f, 0, 0), Vector3.One));   // half of it is visible
        Assert.False(Geometry.TouchBox(planes, new(6, 0, 0), Vector3.One));
        Assert.True(Geometry.TouchBox(planes, new(0, 0, -1), Vector3.One));     // flies above the board, nearer than the camera's plane
        Assert.False(Geometry.TouchBox(planes, new(0, 0, 1002), Vector3.One));

        Assert.True(planes[1].Meets(new(Vector3.Zero, Vector3.UnitX), out var distance));
        Assert.Equal(5.4f, distance, .001f);
        Assert.False(planes[1].Meets(new(Vector3.Zero, -Vector3.UnitX), out _));
        Assert.False(planes[1].Meets(new(Vector3.Zero, Vector3.UnitY), out _));
    }
}
