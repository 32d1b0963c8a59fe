using System.Numerics;

namespace Tallowmere.Util.Scenes;

/// <summary>Converts between quaternions and angles in degrees about the x, y and z axis. The rotation about z is applied first, then x, then y.</summary>
public static class AngleExtensions
{
    const float Degree = MathF.PI / 180;

    public static Quaternion ToRotation(this Vector3 angles) => Quaternion.CreateFromYawPitchRoll(angles.Y * Degree, angles.X * Degree, angles.Z * Degree);

    public static Vector3 ToAngles(this Quaternion q)
    {
        var x = MathF.Asin(Math.Clamp(2 * (q.W * q.X - q.Y * q.Z), -1, 1));
        var y = MathF.Atan2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y));
        var z = MathF.Atan2(2 * (q.W * q.Z + q.X * q.Y), 1 - 2 * (q.X * q.X + q.Z * q.Z));
        return new Vector3(x, y, z) / Degree;
    }
}
