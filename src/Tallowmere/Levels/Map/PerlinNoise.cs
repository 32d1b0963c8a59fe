using System.Numerics;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using static Tallowmere.Levels.Map.NodeMapGenerator;

namespace Tallowmere.Levels.Map;

/// <summary>Generates a terrain of land and water from Perlin noise. A seed gives the same terrain on every machine.</summary>
public sealed class PerlinNoise : Component
{
    /// <summary>How many of the <see cref="maxDepth"/> height bands are water, from the lowest on.</summary>
    const int WaterBands = 5;

    /// <summary>The number of columns to generate.</summary>
    public int lengthX;
    /// <summary>The number of rows to generate.</summary>
    public int lengthY;

    /// <summary>The number of equal bands into which the range of heights is divided. The more there are, the less water.</summary>
    public int maxDepth = 12;

    /// <summary>The number of octaves: layers of noise that are summed, each half as wide and a quarter as high as the previous one.</summary>
    public int oct = 1;

    static readonly int[] param1 = Primes(15413), param2 = Primes(788497), param3 = Primes(179424691);

    // The primes that the hash function uses, chosen by the seed.
    int par1, par2, par3;

    /// <summary>Land and water for each [column, row].</summary>
    public NodeTileState[,] GeneratePerlinNoiseNodemap(long seed)
    {
        var random = new QRandom(seed);
        (par1, par2, par3) = (param1[random.Next(param1.Length)], param2[random.Next(param2.Length)], param3[random.Next(param3.Length)]);

        var heights = new double[lengthX, lengthY];
        var (greatest, least) = (double.MinValue, double.MaxValue);
        for (var y = 0; y < lengthY; y++)
            for (var x = 0; x < lengthX; x++)
            {
                var height = heights[x, y] = CalculatePerlinNoise(x, y);
                (greatest, least) = (Math.Max(greatest, height), Math.Min(least, height));
            }

        var band = (float)((greatest - least) / maxDepth);
        var terrain = new NodeTileState[lengthX, lengthY];
        for (var y = 0; y < lengthY; y++)
            for (var x = 0; x < lengthX; x++)   // if all heights are equal, 0 / 0 is not less than anything: land
                terrain[x, y] = (float)(heights[x, y] - least) / band < WaterBands ? NodeTileState.WATER : NodeTileState.LAND;
        return terrain;
    }

    /// <summary>The height of a cell.</summary>
    public double CalculatePerlinNoise(int x, int y)
    {
        var sum = 0d;
        for (var layer = 0; layer < oct; layer++)
        {
            var narrower = MathF.Pow(2, layer);
            sum += InterpolateNoise(x * narrower, y * narrower) * MathF.Pow(.25f, layer);
        }
        return sum * 100;
    }

    /// <summary>The noise at any point, interpolated between the four grid points around it.</summary>
    public double InterpolateNoise(double x, double y)
    {
        var (left, low) = ((int)x, (int)y);
        var (across, up) = (x - left, y - low);
        return Interpolate(
            Interpolate(SmoothNoise(left, low), SmoothNoise(left + 1, low), across),
            Interpolate(SmoothNoise(left, low + 1), SmoothNoise(left + 1, low + 1), across), up);
    }

    /// <summary>The noise at a grid point, averaged with its eight neighbours.</summary>
    public double SmoothNoise(int x, int y)
    {
        var corners = GenerateNoise(x - 1, y - 1) + GenerateNoise(x + 1, y - 1) + GenerateNoise(x - 1, y + 1) + GenerateNoise(x + 1, y + 1);
        var sides = GenerateNoise(x - 1, y) + GenerateNoise(x + 1, y) + GenerateNoise(x, y - 1) + GenerateNoise(x, y + 1);
        return GenerateNoise(x, y) / 4 + sides / 8 + corners / 16;
    }

    /// <summary>Cosine interpolation between two values.</summary>
    public static double Interpolate(double a, double b, double fraction)
    {
        var share = (1 - MathF.Cos((float)(fraction * Math.PI))) * .5f;
        return share * b + (1 - share) * a;
    }

    /// <summary>Hashes a grid point to a pseudo-random number from -1 to 1. Overflows are intended.</summary>
    public double GenerateNoise(int x, int y)
    {
        unchecked
        {
            var n = x + 57 * y;
            n ^= n << 13;
            return 1 - ((n * (n * n * par1 + par2) + par3) & int.MaxValue) / 1073741824d;
        }
    }

    /// <summary>Converts a world position to a position on the grid.</summary>
    public static Vector2 TransformToGrid(Vector3 place) => new(place.X / 10, place.Y / 10);

    /// <summary>For developers: the R key generates a terrain with the time as its seed, so that a profiler can measure the cost.</summary>
    protected override void OnUpdate()
    {
        if (Scene.Input.WasPressed(Key.R)) GeneratePerlinNoiseNodemap((long)TimeStamp.Now.TotalSeconds);
    }

    /// <summary>
    /// Returns the first hundred primes from <paramref name="first"/> (odd) on, interleaved: the first of each quarter, the second of each, and so on.
    /// </summary>
    static int[] Primes(int first)
    {
        const int quarters = 4, each = 25;
        var mixed = new int[quarters * each];
        var found = 0;
        for (var number = first; found < mixed.Length; number += 2)
        {
            if (!IsPrime(number)) continue;
            mixed[found % each * quarters + found / each] = number;
            found++;
        }
        return mixed;

        static bool IsPrime(int odd)
        {
            for (var by = 3; by * by <= odd; by += 2)
                if (odd % by == 0) return false;
            return true;
        }
    }
}
