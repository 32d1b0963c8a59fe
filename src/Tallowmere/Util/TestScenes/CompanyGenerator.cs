/*
 * When the component starts, joins one random word from each of the three lists with spaces and
 * writes the result once to the Text component on the same object, which must therefore have one.
 */
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Util.TestScenes;

/// <summary>Shows a random company name in the label on its object.</summary>
public sealed class CompanyGenerator : Component
{
    readonly string[] locations = ["Underground", "Basement", "Dungeon", "Concourse", "Procedural"];
    readonly string[] places = ["Lab", "Workshop", "Research", "Innovation", "Incubation"];
    readonly string[] types = ["Games", "Ludologists", "Ludology", "Entertainment", "Studios", "Inc"];

    protected override void OnStarted() => Object.Get<Text>()!.Content = $"{Pick(locations)} {Pick(places)} {Pick(types)}";

    static string Pick(string[] words) => words[SharedRandom.Generator.Next(words.Length)];
}
