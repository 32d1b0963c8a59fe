using System.Text.Json;
using System.Text.Json.Nodes;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Quarro.Core.JsonUtil;

namespace Benchmarks.Core;

/// <summary>
/// Reads and writes a service document of about 1 MB with the kit's <see cref="Json"/>. The baseline is .NET's <see cref="JsonNode"/>; the kit may
/// take at most 1.5 times as long.
/// </summary>
[ShortRunJob, MemoryDiagnoser, GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
public class JsonDocuments
{
    static readonly string text = Json.Serialize(Enumerable.Range(0, 5000).Select(i => new Dictionary<string, object?>
    {
        ["playerId"] = 1_000_000_007L * i,
        ["displayName"] = "Player \"" + i + "\"",
        ["created"] = "2026-12-22T18:30:00Z",
        ["score"] = i * 0.37,
        ["isActive"] = i % 3 == 0,
        ["blobs"] = new List<object?> { new Dictionary<string, object?> { ["name"] = "progress", ["version"] = i }, null, "Ünlü kelime " + i },
    }));

    readonly object? tree = Json.Deserialize(text);
    readonly JsonNode node = JsonNode.Parse(text)!;

    [Benchmark(Baseline = true), BenchmarkCategory("read")]
    public double ReadNodes() => ReadAll(JsonNode.Parse(text));

    [Benchmark, BenchmarkCategory("read")]
    public object? Deserialize() => Json.Deserialize(text);

    [Benchmark(Baseline = true), BenchmarkCategory("write")]
    public string ToJsonString() => node.ToJsonString();

    [Benchmark, BenchmarkCategory("write")]
    public string Serialize() => Json.Serialize(tree);

    // Reads every value, because a JsonNode parses values only when they are read, while the kit parses everything at once.
    static double ReadAll(JsonNode? node)
    {
        var sum = 0.0;
        switch (node)
        {
            case JsonObject members:
                foreach (var (_, value) in members) sum += ReadAll(value);
                return sum;
            case JsonArray elements:
                foreach (var element in elements) sum += ReadAll(element);
                return sum;
        }
        return node?.GetValueKind() switch
        {
            JsonValueKind.String => node.GetValue<string>().Length,
            JsonValueKind.Number => node.GetValue<double>(),
            JsonValueKind.True => 1,
            _ => 0,
        };
    }
}
