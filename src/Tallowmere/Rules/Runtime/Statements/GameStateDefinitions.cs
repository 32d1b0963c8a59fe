using System.Collections;
using System.Text;

namespace Tallowmere.Rules.Runtime.Statements;

public static class GameStateDefinitions
{
    /// <summary>Returns the id of the level in play, or an empty text. The only argument must be "level".</summary>
    public static object GetETID(List<object?> arguments)
    {
        TQLUtils.ValidateArgs(arguments, nameof(GetETID), typeof(string));
        return (string)arguments[0]! == "level"
            ? GameState.GetGameState().GetLevel()?.eTID ?? ""
            : throw new ArgumentException($"GetETID Unknown etid switch {arguments[0]}");
    }

    /// <summary>Returns the elements of a collection, or else all arguments, as "[a, b, c]"; empty text if there are none.</summary>
    public static object JoinList(List<object?> arguments)
    {
        var elements = arguments is [ICollection collection, ..] ? collection : arguments;
        var text = new StringBuilder();
        foreach (var element in elements)
            if (element is not null) text.Append(text.Length == 0 ? "[" : ", ").Append(TQLUtils.Text(element));
        return text.Length == 0 ? "" : text.Append(']').ToString();
    }
}
