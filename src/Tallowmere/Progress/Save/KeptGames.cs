namespace Tallowmere.Progress.Save;

/// <summary>The saved games that stay on this computer when its data is deleted.</summary>
public enum KeptGames
{
    None,

    /// <summary>Those of other players, who may sign in here again. They can contain changes that were never uploaded.</summary>
    OfOthers,

    /// <summary>Also that of the current player.</summary>
    All,
}
