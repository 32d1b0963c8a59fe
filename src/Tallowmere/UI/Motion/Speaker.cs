using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>Somebody of the town who can talk. The mouth moves while they speak; who listens stands in the shade.</summary>
public sealed class Speaker : Component
{
    static readonly Color shade = new(.68f, .65f, .76f);

    [Cloned] internal Picture _listens = null!, _talks = null!;

    float since, light = 1;

    public bool Speaks;

    /// <summary>Whether somebody else has the word.</summary>
    public bool Listens;

    /// <summary>How long it takes to say something, which is how long it takes to read.</summary>
    public static float SecondsFor(string words) => .6f + words.Length * .045f;

    public void Become(string? who) => (_listens.Sprite, _talks.Sprite) = (Townsfolk.Find(who, talks: false), Townsfolk.Find(who, talks: true));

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
