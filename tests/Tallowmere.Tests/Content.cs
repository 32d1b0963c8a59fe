using Tallowmere.Rules.Language;

namespace Tallowmere.Tests;

/// <summary>The game's content, as it is shipped.</summary>
public static class Content
{
    public static string Folder => Path.Combine(AppContext.BaseDirectory, "content");

    public static TheoryData<string> Rulesets => new(Directory.GetFiles(Path.Combine(Folder, "Entities", "Rulesets")).Select(path => Path.GetFileNameWithoutExtension(path)).Order());

    public static string Component(string folder, string id, string kind)
    {
        using var entity = System.Text.Json.JsonDocument.Parse(File.ReadAllText(Path.Combine(Folder, "Entities", folder, id + ".json")));
        Assert.Equal(id, entity.RootElement.GetProperty("eTID").GetString());
        return entity.RootElement.GetProperty("components").GetProperty(kind).GetRawText();
    }
}

public class ContentTests : GameTest
{
    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void Every_rule_says_what_its_writer_meant(string id) =>
        Assert.Empty(RulesetCheck.FindMistakes(Content.Component("Rulesets", id, "ruleset")));
}
