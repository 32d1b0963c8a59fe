using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>The picture of a character in a conversation. The mouth moves while the character speaks, and the picture is darker while another one does.</summary>
public sealed class Speaker : Component
{
    static readonly Color shade = new(.68f, .65f, .76f);

    /// <summary>The character with a closed mouth.</summary>
    [Cloned] internal Picture _listens = null!;
    /// <summary>The character with an open mouth.</summary>
    [Cloned] internal Picture _talks = null!;

    float since;       // for how many seconds the character has spoken
    float light = 1;   // from 0 for a dark picture to 1

    public bool Speaks;

    /// <summary>Whether another character is speaking, so that this one is shown darker.</summary>
    public bool Listens;

    /// <summary>Returns for how many seconds the mouth moves for a text, which is about the time it takes to read it.</summary>
    public static float SecondsFor(string words) => .6f + words.Length * .045f;

    /// <summary>Shows the character with an id, such as "witch".</summary>
    public void SetCharacter(string? who) => (_listens.Sprite, _talks.Sprite) = (Townsfolk.Find(who, talks: false), Townsfolk.Find(who, talks: true));

    protected override void OnUpdate()
    {
        var delta = Scene.Clock.UnscaledDelta;
        since = Speaks ? since + delta : 0;
        _talks.Enabled = Speaks && since % .34f < .2f;
        _listens.Enabled = !_talks.Enabled;
        light = Math.Clamp(light + (Listens ? -delta : delta) / Theme.Usual, 0, 1);
        _listens.Tint = _talks.Tint = Color.Lerp(shade, Color.White, light);
    }
}
