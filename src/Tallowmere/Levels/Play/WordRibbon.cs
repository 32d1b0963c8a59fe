using System.Numerics;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>The ribbon above the board: it says what the level is about, until letters are chosen. A spelled word leaves it for the stars.</summary>
public sealed class WordRibbon : Component
{
    const float FlightSeconds = .6f;

    [Cloned] internal Text _goal = null!, _word = null!, _worth = null!;

    public void Setup(Level level) => _goal.Content = level.levelName ?? "";

    /// <summary>Gives the word the colour of what it is: a word that counts, one that has counted already, or not one yet.</summary>
    public void Show(bool isWord, bool hasCounted)
    {
        _word.Tint = isWord ? Theme.InkBrown : hasCounted ? Theme.FaintBrown.WithAlpha(.55f) : Theme.FaintBrown;
        _worth.Object.Get<Picture>()!.Tint = isWord ? Color.White : Color.White.WithAlpha(.45f);
        _goal.Object.SetActive(_word.Content.Length == 0);
    }

    public void Fly(string word, Vector3 to)
    {
        var flying = _word.Object.Clone(_word.Object.Parent, keepPlace: false);
        var text = flying.Get<Text>()!;
        text.Content = word;
        text.ColorTo(Theme.Candle, .25f);   // before the night, ink would not be seen
        flying.Transform.ScaleTo(new(.3f), FlightSeconds).Ease(Ease.InQuad);
        flying.Transform.MoveTo(to, FlightSeconds).Ease(Ease.InQuad).OnComplete(() => flying.Destroy());
        _goal.Tint = _goal.Tint.WithAlpha(0);
        _goal.FadeTo(1, .5f).After(FlightSeconds * .8f);
    }
}
