using System.Collections;
using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Levels.Map;

/// <summary>
/// What follows the first win of a level: its stars settle, a light runs along the cobbles, and the next level wakes. It is open until that is
/// over, and the map waits for it.
/// </summary>
public sealed class MapStep : UIElement
{
    const float StarSeconds = .16f, SettlingSeconds = .25f, RunSeconds = .8f;

    static readonly Vector3 starPunch = new(.7f, .7f, 0);

    [Cloned] internal NodeMapGenerator _map = null!;

    /// <summary>The light that runs.</summary>
    [Cloned] internal SceneObject _light = null!;

    Routine? playing;
    NodeMapGenerator.NodeData? won, next;

    protected override bool OnInit()
    {
        _light.SetActive(false);
        return true;
    }

    /// <summary>The level must be the last one of the chapter that was won.</summary>
    public void Play(int level)
    {
        (won, next) = (_map.FindNode(level), _map.FindNode(level + 1));
        if (won is null || !Open()) return;
        playing = StartRoutine(Steps());
    }

    IEnumerator Steps()
    {
        yield return Wait.EndOfFrame;   // now the map has scrolled, and nobody has seen it yet
        _map.ShowLight(won!.NodeNumber - 1);
        won.Button?.ShowStars(0);
        won.Button?.ToggleGlow(true);
        if (next is { ShouldButtonGlow: true }) next.Button?.Wake(false);
        yield return Wait.Until(() => !UniqueTask.IsTaskInProgress && !UI.PopupsOpen && !Scene.Input.IsCovered);   // until the map is in its place, and seen

        for (var star = 1; star <= Stars; star++)
        {
            won.Button?.ShowStars(star);
            _appManager.AudioManager.PlayStar("e_sfx_star_settles", star - 1);
            won.Button?.stars[star - 1].Transform.PunchScale(starPunch, .35f, vibrato: 5, elasticity: .4f);
            yield return Wait.Seconds(StarSeconds);
        }
        yield return Wait.Seconds(SettlingSeconds);
        won.Button?.ToggleGlow(false);
        if (next is not null) yield return Run(_map.WayBetween(won, next));
        Finish();
        next?.Button?.Transform.PunchScale(new(.25f, .25f, 0), .45f, vibrato: 5, elasticity: .4f);
        Close();
    }

    int Stars => won!.CurrentLevel!.GetBestStars();

    /// <summary>As the light passes, the rows wake.</summary>
    IEnumerator Run(List<Vector3> way)
    {
        _light.Transform.LocalPosition = way[0];
        _light.SetActive(true);
        _appManager.AudioManager.PlaySFX("e_sfx_map_step");
        for (var share = 0f; share < 1; share += Scene.Clock.Delta / RunSeconds)
        {
            _light.Transform.LocalPosition = Along(way, share * share * (3 - 2 * share));
            _map.ShowLightUpTo(won!.Y + (int)((next!.Y - won.Y) * share));
            yield return null;
        }
        _light.SetActive(false);
    }

    /// <summary>The street bends at every cell: it passes halfway between two of them, and leans towards each.</summary>
    static Vector3 Along(List<Vector3> cells, float share)
    {
        var (place, last) = (share * (cells.Count - 1) + .5f, cells.Count - 1);
        var cell = Math.Min((int)place, last);
        var (t, middle) = (place - cell, cells[cell]);
        var from = cell == 0 ? middle : (cells[cell - 1] + middle) / 2;
        var to = cell == last ? middle : (middle + cells[cell + 1]) / 2;
        return Vector3.Lerp(Vector3.Lerp(from, middle, t), Vector3.Lerp(middle, to, t), t);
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
        _light.SetActive(false);
        if (won is not null && _appManager.Context.Player is not null) Finish();   // when the game begins anew, there is nobody to show it to
    }
}
