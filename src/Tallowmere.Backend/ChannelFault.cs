using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend;

/// <summary>One way in which the real-time channel can go wrong.</summary>
public sealed class ChannelFault
{
    /// <summary>Plays the fault to a caller who connects or gives a command. Whether that is still answered.</summary>
    internal Func<Caller, string, bool> Play { get; }

    ChannelFault(Func<Caller, string, bool> play) => Play = play;

    /// <summary>The connection ends.</summary>
    public static ChannelFault Closed { get; } = new((caller, _) =>
    {
        caller.End();
        return false;
    });

    /// <summary>The connection stays, and nothing is heard over it any more.</summary>
    public static ChannelFault Silent { get; } = new((caller, _) =>
    {
        caller.Hang();
        return false;
    });

    /// <summary>The connection ends in the middle of a line.</summary>
    public static ChannelFault CutOff { get; } = new((caller, _) =>
    {
        caller.BreakOff("ipub type:conversation msg:{\"type\": \"mess");
        return false;
    });

    /// <summary>A line comes that means nothing, and then the answer.</summary>
    public static ChannelFault Garbage { get; } = new((caller, _) =>
    {
        caller.Say("isys close:1 error:<html>");
        return true;
    });

    /// <summary>Nothing is done, and an error comes, which asks the client to leave if <paramref name="close"/> is set.</summary>
    public static ChannelFault Error(int code, bool close = false) => new((caller, command) =>
    {
        caller.Refuse(command, code, "Refused on purpose.", close);
        return false;
    });
}
