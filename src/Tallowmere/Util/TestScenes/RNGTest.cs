/*
 * On start, draws a seed below 100 from the shared generator and logs it, then logs ten integers
 * and ten floats. Both series come from one generator, so the floats continue its sequence after
 * the integers.
 */
using Quarro.Core.Util;
using Vessel;

namespace Tallowmere.Util.TestScenes;

/// <summary>Logs numbers of <see cref="DeterministicXStackRandom"/> for a random seed.</summary>
public sealed class RNGTest : Component
{
    const int Samples = 10;

    protected override void OnStarted()
    {
        var seed = SharedRandom.Generator.Next(100);
        EngineLog.Info($"Seeded with {seed}");
        var random = new DeterministicXStackRandom(seed);
        EngineLog.Info("10 ints, range 1,20");
        for (var i = 0; i < Samples; i++) EngineLog.Info(Text(random.Range(1, 20)));
        EngineLog.Info("10 floats, range 0.0, 1.0");
        for (var i = 0; i < Samples; i++) EngineLog.Info(Text(random.Range(0f, 1f)));
    }

    static string Text(IFormattable value) => StringUtil.ToStringInvariant(value);
}
