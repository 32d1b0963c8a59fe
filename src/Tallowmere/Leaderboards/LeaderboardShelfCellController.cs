/*
 * Fills one cell of the leaderboard from a profile, a score and a rank, and sets the local player
 * apart by the name "You", other colours and a light. Setup assigns each of these for both kinds
 * of player, so a cell that is used again keeps nothing from the previous one.
 */
using System.Globalization;
using Tallowmere.Progress.Profile;
using Tallowmere.UI;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Leaderboards;

/// <summary>Shows one player on the shelf.</summary>
public sealed class LeaderboardShelfCellController : Component
{
    [Cloned] internal ProfileIconController _profileIcon = null!;
    [Cloned] internal Text _nameText = null!, _scoreText = null!, _rankText = null!;
    [Cloned] internal Picture _backgroundImage = null!;
    [Cloned] internal SceneObject _yourLight = null!;
    [Cloned] internal Color _yourColor = Color.White, _theirColor = Color.White;

    /// <summary>
    /// The rank is shown as it is given, so the caller must count it from 1.
    /// </summary>
    public void Setup(PlayerProfile profile, int score, int rank)
    {
        _profileIcon.Setup(profile);
        (_scoreText.Content, _rankText.Content) = (score.ToString(CultureInfo.InvariantCulture), rank.ToString(CultureInfo.InvariantCulture));
        var isYou = profile.IsLocalPlayer;
        (_nameText.Content, _backgroundImage.Tint) = isYou ? ("You", _yourColor) : (profile.PlayerName ?? "", _theirColor);
        (_nameText.Tint, _rankText.Tint) = isYou ? (Theme.Gold, Theme.LitBrown) : (Theme.FaintCream, Color.White);
        _yourLight.SetActive(isYou);
    }
}
