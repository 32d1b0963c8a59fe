/*
 * Answers rules' questions about the game state and the word being spelled. isWord reads the
 * selection from GameState, while alreadySpelled takes it as its argument; both compare in lower
 * case through a stack buffer, and a word too long for it becomes empty.
 */
namespace Tallowmere.Rules.Runtime.Statements;

public static class GameStatePreconditions
{
    /// <summary>
    /// The type must match exactly; null gives false, an empty argument list true.
    /// </summary>
    public static bool isGameState(List<object?> arguments) => arguments.TrueForAll(static argument => argument?.GetType() == typeof(GameState));

    /// <summary>Whether the selected tiles spell a word of three letters or more.</summary>
    public static bool isWord(List<object?> arguments)
    {
        var state = GameState.GetGameState();
        return state.selected.Count > 2 && state.isWord(Selection.Word(state.selected, stackalloc char[Selection.LongestWord]));
    }

    public static bool isValid(List<object?> arguments) => arguments is [GameState state]
        ? state.getValid()
        : throw new ArgumentException("isValid can only be used on the GameState object");

    public static bool alreadySpelled(List<object?> arguments)
    {
        var tiles = Selection.Only(arguments, "alreadySpelled takes only one argument that must be 'selected'");
        return GameState.GetGameState().wasPreviouslySpelled(Selection.Word(tiles, stackalloc char[Selection.LongestWord]));
    }
}
