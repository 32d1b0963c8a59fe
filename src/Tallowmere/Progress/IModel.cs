namespace Tallowmere.Progress;

/// <summary>A record of the game's configuration that the <see cref="ModelDatabase"/> can hold.</summary>
public interface IModel
{
    /// <summary>The record's unique key.</summary>
    string? ModelId { get; set; }
}
