namespace Tallowmere.Progress;

/// <summary>The configuration of the player.</summary>
public class PlayerData : IModel
{
    public const string ModelKey = "e_player";

    public string? ModelId { get; set; } = ModelKey;
}
