using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.Spellbook;

/// <summary>Fades its object in when it is activated, and after some seconds out again.</summary>
public sealed class Celebration : Component
{
    [Cloned] internal CanvasGroup _group = null!;
    [Cloned] internal float _seconds = 2;

    protected override void OnEnabled()
    {
        _group.Alpha = 0;
        _group.FadeTo(1, Theme.Usual).OnComplete(() => _group.FadeTo(0, Theme.Slow).After(_seconds).OnComplete(() => Object.SetActive(false)));
    }
}
