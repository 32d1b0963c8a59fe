using System.Collections;
using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.Util;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>
/// What follows the first win of a level: its stars settle, a light runs along the cobbles, and the next level wakes. It is open until that is
/// over. Celebrations and the map's stories wait for it.
/// </summary>
public sealed class MapStep : UIElement
{
    /// <summary>Milliseconds between two stars, until the light sets out, until it arrives, and until the player has seen where.</summary>
    const float StarApart = 160, SetsOut = 730, Arrives = SetsOut + 800, Ends = 2000;

    static readonly Vector3 starPunch = new(.7f, .7f, 0);

    [Cloned] internal NodeMapGenerator _map = null!;

    /// <summary>Shows the light and the sparks.</summary>
    [Cloned] internal MomentLayer _moments = null!;

    Routine? playing;
    RunningLight? light;
    NodeMapGenerator.NodeData? won, next;
    float now;

    protected override bool OnInit() => true;

    /// <summary>The level must be the last one of the chapter that was won.</summary>
    public void Play(int level)
    {
        (won, next) = (_map.FindNode(level), _map.FindNode(level + 1));
        if (won is null || !Open()) return;
        playing = StartRoutine(Steps());
    }

    protected override void OnShown() => now += Scene.Clock.Delta * 1000;

    IEnumerator Steps()
    {
        yield return Wait.EndOfFrame;   // now the map has scrolled, and nobody has seen it yet
        _map.ShowLight(won!.NodeNumber - 1);
        won.Button?.ShowStars(0);
        won.Button?.ToggleGlow(true);
        if (next is { ShouldButtonGlow: true }) next.Button?.Wake(false);
        yield return Wait.Until(() => !UniqueTask.IsTaskInProgress && !UI.PopupsOpen && !Scene.Input.IsCovered);   // until the map is in its place, and seen

        now = 0;
        for (var star = 1; star <= Stars; star++)
        {
            yield return Until((star - 1) * StarApart);
            SettleStar(star);
        }
        yield return Until(SetsOut);
        won.Button?.ToggleGlow(false);
        if (next is not null) yield return Run(_map.WayBetween(won, next));
        Finish();
        if (next?.Button?.Transform is { } woken)
        {
            woken.PunchScale(new(.25f, .25f, 0), .45f, vibrato: 5, elasticity: .4f);
            _moments.Flying.Burst(_moments.PlaceOf(woken), 18, speed: 480, life: 620, size: 16, spread: 70);
            yield return Until(Ends);
        }
        Close();
    }

    Wait Until(float milliseconds) => Wait.Until(() => now >= milliseconds);

    int Stars => won!.CurrentLevel!.GetBestStars();

    void SettleStar(int star)
    {
        _appManager.AudioManager.PlayStar("e_sfx_star_settles", star - 1);
        if (won!.Button is not { } button) return;
        button.ShowStars(star);
        var settled = button.stars[star - 1].Transform;
        settled.PunchScale(starPunch, .35f, vibrato: 5, elasticity: .4f);
        _moments.Flying.Burst(_moments.PlaceOf(settled), 10, speed: 300, life: 300, size: 13);
    }

    /// <summary>As the light passes, the rows wake.</summary>
    IEnumerator Run(List<Vector3> way)
    {
        _moments.Play(light = new(_map.Content!.Transform, way));
        _appManager.AudioManager.PlaySFX("e_sfx_map_step");
        for (; now < Arrives; _map.ShowLightUpTo(won!.Y + (int)((next!.Y - won.Y) * light.Way)))
        {
            light.Way = Ease.InOutQuad.At((now - SetsOut) / (Arrives - SetsOut));
            yield return null;
        }
        light.Land();
    }

    /// <summary>Shows everything as it is now.</summary>
    void Finish()
    {
        _map.ShowLightUpTo(int.MaxValue);
        won!.Button?.ShowStars(Stars);
        won.Button?.ToggleGlow(won.ShouldButtonGlow);
        if (next is { ShouldButtonGlow: true }) next.Button?.Wake(true);
    }

    protected override void OnBeforeClose()
    {
        playing?.Stop();
        light?.Land();
        if (won is not null && _appManager.Context.Player is not null) Finish();   // when the game begins anew, there is nobody to show it to
    }

    /// <summary>Now comes what has to be read, before the map's next story begins.</summary>
    protected override void OnAfterClose()
    {
        if (_appManager.Context.Player is not null && _parent is { IsLeaving: false }) UI.RunActionQueue();
    }
}
