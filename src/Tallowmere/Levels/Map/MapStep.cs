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
/// The animation that follows the first win of a level: its stars appear, a light runs along the street, and the next level is unlocked. After the last
/// level of a chapter the light runs to the end of the street, and the chapter's reward is shown. The element stays open until the animation ends;
/// celebrations and the map's stories wait for that.
/// </summary>
public sealed class MapStep : UIElement
{
    /// <summary>Milliseconds between two stars.</summary>
    const float StarDelay = 160;
    /// <summary>Milliseconds from the start until the light departs.</summary>
    const float LightDeparts = 730;
    /// <summary>Milliseconds from the start until the light arrives.</summary>
    const float LightArrives = LightDeparts + 800;
    /// <summary>Milliseconds from the start to the end, unless the chapter ends with this level.</summary>
    const float Duration = 2000;

    /// <summary>Milliseconds from the start until the reward for a chapter appears.</summary>
    const float PrizeAppears = 1600;

    /// <summary>The times, in milliseconds, to which presses skip at the end of a chapter: each press skips to the next one.</summary>
    static readonly float[] steps = [LightDeparts, PrizeAppears, PrizeAppears + ChapterPrize.ItemsDepart, PrizeAppears + ChapterPrize.LineFades];

    static readonly Vector3 starPunch = new(.7f, .7f, 0);

    [Cloned] internal NodeMapGenerator _map = null!;

    /// <summary>The layer on which the light and the sparks are drawn.</summary>
    [Cloned] internal MomentLayer _moments = null!;

    /// <summary>Darkens the map behind the chapter's reward.</summary>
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

    /// <summary>Plays the animation for a level, whose number counts from 1. It must be the chapter's last level that was won.</summary>
    public void Play(int level)
    {
        (won, next) = (_map.FindNode(level), _map.FindNode(level + 1));
        if (won is null || !Open()) return;
        playing = StartRoutine(Steps());
    }

    protected override void OnShown() => now += Scene.Clock.Delta * 1000;

    IEnumerator Steps()
    {
        yield return Wait.EndOfFrame;   // now the map has scrolled, but has not been drawn yet
        _map.ShowLight(won!.NodeNumber - 1);
        won.Button?.ShowStars(0);
        won.Button?.ToggleGlow(true);
        if (next is { ShouldButtonGlow: true }) next.Button?.SetUnlocked(false);
        yield return Wait.Until(() => !UniqueTask.IsTaskInProgress && !UI.PopupsOpen && !Scene.Input.IsCovered);   // until the map has slid in and nothing covers it

        now = 0;
        for (var star = 1; star <= Stars; star++)
        {
            yield return Until((star - 1) * StarDelay);
            SettleStar(star);
        }
        yield return Until(LightDeparts);
        won.Button?.ToggleGlow(false);
        yield return Run(next?.Y ?? _map.LastRow);
        Finish();
        if (next?.Button?.Transform is { } woken)
        {
            woken.PunchScale(new(.25f, .25f, 0), .45f, vibrato: 5, elasticity: .4f);
            _moments.Particles.Burst(_moments.PlaceOf(woken), 18, speed: 480, life: 620, size: 16, spread: 70);
            yield return Until(Duration);
        }
        else if (next is null && _appManager.CurrentGameEvent is { endLine: { } line } chapter)
        {
            yield return Until(PrizeAppears);
            ShowPrize(line, chapter);
            yield return Until(PrizeAppears + ChapterPrize.LineFades);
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
        _moments.Particles.Burst(_moments.PlaceOf(settled), 10, speed: 300, life: 300, size: 13);
    }

    /// <summary>Moves the light along the street to a row, and brightens each row that it passes.</summary>
    IEnumerator Run(int row)
    {
        _moments.Play(light = new(_map.Content!.Transform, _map.GetStreetCells(won!.Y, row)));
        _appManager.AudioManager.PlaySFX("e_sfx_map_step");
        for (; now < LightArrives; _map.ShowLightUpTo(won.Y + (int)((row - won.Y) * light.Way)))
        {
            light.Way = Ease.InOutQuad.At((now - LightDeparts) / (LightArrives - LightDeparts));
            yield return null;
        }
        light.Complete();
    }

    void ShowPrize(string line, GameEvent chapter)
    {
        var hud = UI.Hud!;
        var button = GameEventManager.FindNext(chapter) is null ? null : hud.Object.GetAllBelow<ChapterSelectHUDIcon>().Find(static icon => icon.GetVisibility());
        _dusk.Object.SetActive(true);
        _rays.SetActive(!Painter.DrawsInMemory);   // without a graphics card they would take too long to draw
        _dusk.Alpha = 0;
        _dusk.FadeTo(1, .16f);
        _appManager.AudioManager.PlaySFX("e_sfx_fanfare");
        prize = new(Object, line, chapter.Prize, _moments.PlaceOf(won!.Button?.Transform ?? Transform), item => (hud.GetCounter(item.Name) ?? hud.GetCounter(HudCounters.Experience))?.FlyTarget ?? hud.Transform, _appManager.Celebrations.ReleasePrize, button);
        _moments.Play(prize);
    }

    /// <summary>Skips to the next step of a chapter's end. The animation after any other level cannot be skipped.</summary>
    void Skip()
    {
        if (next is not null || Array.Find(steps, step => step > now) is not (> 0 and var goal)) return;
        prize?.Step(goal - now);
        now = goal;
    }

    /// <summary>Shows the final state: the tiles' brightness, the stars and the next level.</summary>
    void Finish()
    {
        _map.ShowLightUpTo(int.MaxValue);
        won!.Button?.ShowStars(Stars);
        won.Button?.ToggleGlow(won.ShouldButtonGlow);
        if (next is { ShouldButtonGlow: true }) next.Button?.SetUnlocked(true);
    }

    protected override void OnBeforeClose()
    {
        playing?.Stop();
        light?.Complete();
        if (now < PrizeAppears + ChapterPrize.LineFades) prize?.Complete();
        prize = null;
        if (_dusk.Object.IsActiveSelf) _dusk.FadeTo(0, .25f).OnComplete(() => _dusk.Object.SetActive(false));
        if (won is not null && _appManager.Context.Player is not null) Finish();   // there is no player while the game restarts
    }

    /// <summary>Starts the next celebration that has waited for the animation. The map's next story comes after it.</summary>
    protected override void OnAfterClose()
    {
        if (_appManager.Context.Player is not null && _parent is { IsClosing: false }) UI.RunActionQueue();
    }
}
