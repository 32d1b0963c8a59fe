using Vessel.Drawing;

namespace Vessel.Tests;

public class ContentTests : SceneTest
{
    readonly string before = Content.Folder;
    readonly DirectoryInfo root = Directory.CreateTempSubdirectory("content-test-");
    readonly CapturedEngineLog log = new();

    public ContentTests()
    {
        var inside = Directory.CreateDirectory(Path.Combine(root.FullName, "content", "Levels", "B")).Parent!.FullName;
        File.WriteAllText(Path.Combine(root.FullName, "secret.json"), "secret");
        File.WriteAllText(Path.Combine(inside, "b.json"), "2");
        File.WriteAllText(Path.Combine(inside, "a.txt"), "1");
        File.WriteAllText(Path.Combine(inside, "B", "c.json"), "0");
        File.WriteAllText(Path.Combine(inside, "broken.png"), "no picture");
        File.WriteAllText(Path.Combine(inside, "broken.svg"), "<svg");
        Content.Folder = Path.Combine(root.FullName, "content") + Path.DirectorySeparatorChar;   // with a separator at its end, as it may be configured
    }

    public override void Dispose()
    {
        log.Dispose();
        Content.Folder = before;
        root.Delete(recursive: true);
        base.Dispose();
    }

    [Fact]
    public void Texts_are_found_without_their_extensions_and_listed_in_a_fixed_order()
    {
        Assert.Equal("2", Content.Text("Levels/b"));
        Assert.Equal([("Levels/B/c", "0"), ("Levels/a", "1"), ("Levels/b", "2")], Content.TextsBelow("Levels"));
        Assert.Empty(log.Lines);
    }

    [Theory]
    [InlineData("../secret")]
    [InlineData("Levels/../../secret")]
    [InlineData("")]
    [InlineData("Levels/none")]
    public void A_path_that_is_missing_or_outside_returns_null_and_logs_an_error_that_names_the_caller(string path)
    {
        Assert.Null(Content.Text(path));
        var error = Assert.Single(log.Lines);
        Assert.StartsWith("Error: ", error);
        Assert.Contains($"'{path}'", error);
        Assert.Contains(nameof(ContentTests), error);
        Assert.Null(Content.Text(Path.Combine(root.FullName, "secret")));
    }

    [Fact]
    public void A_template_whose_builder_throws_returns_null_and_logs_an_error()
    {
        Templates.Add("Prefabs/Broken", static () => throw new InvalidOperationException("on purpose"));
        Assert.Null(Templates.Find("Prefabs/Broken"));
        log.Clear();
        Assert.Null(Content.Template("Prefabs/Broken"));
        Assert.Contains("on purpose", Assert.Single(log.Lines));
        Assert.StartsWith("Error: ", log.Lines.First());
    }

    [Fact]
    public void An_invalid_picture_returns_null_and_is_shown_as_the_mark_for_a_missing_one()
    {
        Assert.Null(Content.Sprite("Levels/broken"));
        Assert.Same(Sprite.Missing, Sprite.At("Levels/broken"));
        File.Delete(Path.Combine(Content.Folder, "Levels", "broken.svg"));
        Assert.Null(Content.Sprite("Levels/broken"));   // now the PNG is tried
        Assert.All(log.Lines, e => Assert.StartsWith("Error: ", e));
        Assert.Equal(3, log.Entries.Count);
    }
}
