/*
 * Loads the leaderboard of a level and presents it on an animated shelf. Setup empties and hides
 * the shelf, then Load waits for the results and passes them to Fill, which makes the cells, or
 * reports a failure through ShowError. The field leaderboardId holds the latest request, so that a
 * slower, earlier one can tell that it is outdated. The field shelfSequence holds the pending or
 * running scroll to the player's cell, which KillTween stops.
 */
using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Text;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;
using Tallowmere.Progress.Profile;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;
using Vessel.UI;

namespace Tallowmere.Leaderboards;

/// <summary>Shows the leaderboard of a level on a shelf, with the best players and the player.</summary>
public sealed class LeaderboardShelfController : UIElement
{
    static readonly int show = Animator.IdOf("Show"), showError = Animator.IdOf("ShowError"), hide = Animator.IdOf("Hide");

    [Cloned] internal PrefabListController _listController = null!;
    [Cloned] internal Animator _shelfAnimator = null!;
    [Cloned] internal Text _errorText = null!;
    [Cloned] internal ScrollView _scrollRect = null!;
    LeaderboardId? leaderboardId;
    Sequence? shelfSequence;

    protected override bool OnInit() => true;

    /// <summary>Loads a leaderboard, and then shows it.</summary>
    public void Setup(LeaderboardId leaderboardId)
    {
        this.leaderboardId = leaderboardId;
        ClearLeaderboard();
        HideShelf();
        StartRoutine(Load(leaderboardId));
    }

    public void ClearLeaderboard() => _listController.ClearList();

    public void HideShelf() => Set(hide);

    public void ShowShelf()
    {
        _errorText.Object.SetActive(false);
        Set(show);
    }

    public void ShowError(string error)
    {
        ClearLeaderboard();
        _errorText.Object.SetActive(true);
        _errorText.Content = error;
        Set(showError);
    }

    void Set(int trigger)
    {
        // Clears all three parameters first, so that only the latest request counts, for example
        // when Setup hides the shelf and a cached result shows it soon after.
        foreach (var other in (ReadOnlySpan<int>)[show, showError, hide]) _shelfAnimator.SetBool(other, false);
        _shelfAnimator.SetTrigger(trigger);
    }

    IEnumerator Load(LeaderboardId id)
    {
        // Tested before the request, because the manager needs a player id to create a cache
        // entry, and Fill needs it to find the player's own cell.
        if (AppManager.quarro?.getPlayerID() is not { } player)
        {
            ShowError("No player Id");
            yield break;
        }
        var fetch = _appManager.Leaderboards.FetchResults(id);
        yield return new WaitForTask(fetch, 0);
        // Setup may have been called with another id during the wait. That call has its own
        // routine, so this one must not fill the shelf with the old results.
        if (!fetch.IsCompletedSuccessfully || leaderboardId != id) yield break;

        var board = fetch.Result;
        // A leaderboard without scores is not reported as an error: the shelf just stays hidden.
        // An unsuccessful result without error details is reported as "Unknown".
        if (board.WasSuccessful) Fill(board.Rankings, player);
        else if (board.ErrorInfo?.Error is not LeaderboardError.NoScore) ShowError($"Failed to Fetch Leaderboard Data: {board.ErrorInfo?.Error.ToString() ?? "Unknown"}");
    }

    /// <summary>Creates a cell for each entry of the leaderboard, and shows the shelf.</summary>
    internal void Fill(IReadOnlyList<GetLeaderboardDataResult.Entry> rankings, Pid player)
    {
        var (own, ownRank, others) = ((LeaderboardShelfCellController?)null, "", new StringBuilder("{ "));
        for (var i = 0; i < rankings.Count; i++)
        {
            var entry = rankings[i];
            var profile = _appManager.Profiles.TryGetProfile(entry.PlayerId, out var known) ? known : PlayerProfile.Unknown;
            var cell = _listController.GetOrMake<LeaderboardShelfCellController>(i);
            // The entries count ranks from 0, so the best player's 0 is shown as 1.
            cell.Setup(profile, (int)entry.Score, (int)entry.Rank + 1);
            cell.Object.SetActive(true);
            if (entry.PlayerId == player) (own, ownRank) = (cell, (entry.Rank + 1).ToString(CultureInfo.InvariantCulture));
            else others.Append(entry.PlayerId).Append(' ');
        }
        AppManager.data.countCall("leaderboard", "load", ownRank, "", "", "", others.Append('}').ToString());
        // The player's cell is only set inside the loop, so there is at least one entry here and
        // the last one can be read. The sequence is stored during the one-second wait too, so that
        // a drag in that time cancels the scroll.
        if (own is not null) shelfSequence = new Sequence(this).AppendInterval(1).AppendCallback(() => ScrollTo(own, isLast: rankings[^1].PlayerId == player));
        ShowShelf();
    }

    // ---- Scrolling to the player ----

    void ScrollTo(LeaderboardShelfCellController cell, bool isLast)
    {
        var (row, width, room) = (_scrollRect.Content!, cell.Transform.GetWidth(), _scrollRect.Transform.GetWidth());
        // The right edge that should become visible: the end of the row for the last player, or
        // else one and a half widths past the cell's position, which takes in the next cell. With
        // a width of 206, a position of 1000 gives 1309, so in a view 1080 wide the row moves left
        // by 229.
        var right = isLast ? row.GetWidth() : cell.Transform.LocalPosition.X + 1.5f * width;
        if (right <= room) return;   // the player's cell and the next one are already visible

        shelfSequence = new Sequence(this).Append(row.MoveLocalTo(row.LocalPosition - new Vector3(right - room, 0, 0), 2));
        // Forgets the finished sequence, so that a later drag finds nothing to stop.
        shelfSequence.OnComplete(() => shelfSequence = null);
    }

    /// <summary>Stops the automatic scrolling, for example when the player drags the list.</summary>
    public void KillTween()
    {
        if (shelfSequence is null) return;
        Log<LeaderboardShelfController>.Info("Killing leaderboard shelf tween");
        shelfSequence.Kill();
        shelfSequence = null;
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        KillTween();
    }
}
