using System.Collections;
using System.Numerics;
using Tallowmere.HUD;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>
/// What follows the first win of a level: its stars settle, a light runs along the cobbles, and the next level wakes. After the last level of a
/// chapter the light runs to the end of the street, and the prize is shown. It is open until that is over. Celebrations and the map's stories wait
/// for it.
/// </summary>
public sealed class MapStep : UIElement
{
    /// <summary>Milliseconds between two stars, until the light sets out, until it arrives, and until the player has seen where.</summary>
    const float StarApart = 160, SetsOut = 730, Arrives = SetsOut + 800, Ends = 2000;

    /// <summary>The same until the prize for a chapter comes.</summary>
    const float PrizeComes = 1600;

    /// <summary>Where a press leads to at the end of a chapter: each skips a step.</summary>
    static readonly float[] steps = [SetsOut, PrizeComes, PrizeComes + ChapterPrize.FliesHome, PrizeComes + ChapterPrize.Ends];

    static readonly Vector3 starPunch = new(.7f, .7f, 0);

    [Cloned] internal NodeMapGenerator _map = null!;

    /// <summary>Shows the light and the sparks.</summary>
    [Cloned] internal MomentLayer _moments = null!;

    /// <summary>Darkens the map behind the prize.</summary>
    [Cloned] internal CanvasGroup _dusk = null!;
    [Cloned] internal SceneObject _rays = null!;

    Routine? playing;
    RunningLight? light;
    ChapterPrize? prize;
    NodeMapGenerator.NodeData? won, next;
    float now;

    protected override bool OnInit()
    {
        _dusk.Object.SetActive(false);
        return true;
    }

    protected override void OnSubscribe() => UI.BlockedPress += Skip;

    protected override void OnUnsubscribe() => UI.BlockedPress -= Skip;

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
        yield return Run(next?.Y ?? _map.LastRow);
        Finish();
        if (next?.Button?.Transform is { } woken)
        {
            woken.PunchScale(new(.25f, .25f, 0), .45f, vibrato: 5, elasticity: .4f);
            _moments.Flying.Burst(_moments.PlaceOf(woken), 18, speed: 480, life: 620, size: 16, spread: 70);
            yield return Until(Ends);
        }
        else if (_appManager.CurrentGameEvent is { endLine: { } line } chapter)
        {
            yield return Until(PrizeComes);
            ShowPrize(line, chapter);
            yield return Until(PrizeComes + ChapterPrize.Ends);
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
    IEnumerator Run(int row)
    {
        _moments.Play(light = new(_map.Content!.Transform, _map.WayBetween(won!.Y, row)));
        _appManager.AudioManager.PlaySFX("e_sfx_map_step");
        for (; now < Arrives; _map.ShowLightUpTo(won.Y + (int)((row - won.Y) * light.Way)))
        {
            light.Way = Ease.InOutQuad.At((now - SetsOut) / (Arrives - SetsOut));
            yield return null;
        }
        light.Land();
    }

    void ShowPrize(string line, GameEvent chapter)
    {
        var hud = UI.Hud!;
        var button = GameEventManager.FindNext(chapter) is null ? null : hud.Object.GetAllBelow<ChapterSelectHUDIcon>().Find(static icon => icon.GetVisibility());
        _dusk.Object.SetActive(true);
        _rays.SetActive(!Painter.DrawsInMemory);   // the processor would take too long
        _dusk.Alpha = 0;
        _dusk.FadeTo(1, .16f);
        _appManager.AudioManager.PlaySFX("e_sfx_fanfare");
        prize = new(Object, line, chapter.Prize, _moments.PlaceOf(won!.Button?.Transform ?? Transform), item => (hud.GetCounter(item.Name) ?? hud.GetCounter(HudCounters.Experience))?.FlyTarget ?? hud.Transform, _appManager.Celebrations.LandPrize, button);
        _moments.Play(prize);
    }

    /// <summary>Skips a step of a chapter's end.</summary>
    void Skip()
    {
        if (next is not null || Array.Find(steps, step => step > now) is not (> 0 and var goal)) return;
        prize?.Step(goal - now);
        now = goal;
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
        if (now < PrizeComes + ChapterPrize.Ends) prize?.Land();
        prize = null;
        if (_dusk.Object.IsActiveSelf) _dusk.FadeTo(0, .25f).OnComplete(() => _dusk.Object.SetActive(false));
        if (won is not null && _appManager.Context.Player is not null) Finish();   // when the game begins anew, there is nobody to show it to
    }

    /// <summary>Now comes what has to be read, before the map's next story begins.</summary>
    protected override void OnAfterClose()
    {
        if (_appManager.Context.Player is not null && _parent is { IsLeaving: false }) UI.RunActionQueue();
    }
}
