using System.Numerics;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;
using static Tallowmere.Levels.Map.NodeMapGenerator;

namespace Tallowmere.Levels.Map;

/// <summary>Raises land from the water: smooth hills of chance, the same for a seed on every machine.</summary>
public sealed class PerlinNoise : Component
{
    /// <summary>How many of the bands into which all heights are cut lie under water.</summary>
    const int WaterBands = 5;

    /// <summary>Columns and rows of the next terrain.</summary>
    public int lengthX, lengthY;

    /// <summary>How many bands there are. The more, the less water.</summary>
    public int maxDepth = 12;

    /// <summary>How many layers of hills lie on each other, each half as wide and a quarter as high as the one below.</summary>
    public int oct = 1;

    static readonly int[] param1 = Primes(15413), param2 = Primes(788497), param3 = Primes(179424691);

    // What the hash is made of, picked anew for each seed.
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
            for (var x = 0; x < lengthX; x++)   // where all is of one height, there is no band: that is land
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

    public double InterpolateNoise(double x, double y)
    {
        var (left, low) = ((int)x, (int)y);
        var (across, up) = (x - left, y - low);
        return Interpolate(
            Interpolate(SmoothNoise(left, low), SmoothNoise(left + 1, low), across),
            Interpolate(SmoothNoise(left, low + 1), SmoothNoise(left + 1, low + 1), across), up);
    }

    /// <summary>A point's value, evened out with those around it.</summary>
    public double SmoothNoise(int x, int y)
    {
        var corners = GenerateNoise(x - 1, y - 1) + GenerateNoise(x + 1, y - 1) + GenerateNoise(x - 1, y + 1) + GenerateNoise(x + 1, y + 1);
        var sides = GenerateNoise(x - 1, y) + GenerateNoise(x + 1, y) + GenerateNoise(x, y - 1) + GenerateNoise(x, y + 1);
        return GenerateNoise(x, y) / 4 + sides / 8 + corners / 16;
    }

    /// <summary>From one value to another, slow at both ends.</summary>
    public static double Interpolate(double a, double b, double fraction)
    {
        var share = (1 - MathF.Cos((float)(fraction * Math.PI))) * .5f;
        return share * b + (1 - share) * a;
    }

    /// <summary>A number from -1 to 1 that looks like chance. It lives on what overflows.</summary>
    public double GenerateNoise(int x, int y)
    {
        unchecked
        {
            var n = x + 57 * y;
            n ^= n << 13;
            return 1 - ((n * (n * n * par1 + par2) + par3) & int.MaxValue) / 1073741824d;
        }
    }

    /// <summary>From a place in the world to one on the grid.</summary>
    public static Vector2 TransformToGrid(Vector3 place) => new(place.X / 10, place.Y / 10);

    /// <summary>For developers: draws a terrain by the clock, to see in a profiler what it costs.</summary>
    protected override void OnUpdate()
    {
        if (Scene.Input.WasPressed(Key.R)) GeneratePerlinNoiseNodemap((long)TimeStamp.Now.TotalSeconds);
    }

    /// <summary>A hundred primes from the first on, mixed: the first of each quarter, the second of each, and so on.</summary>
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
