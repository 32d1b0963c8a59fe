/*
 * Fills a card with a summary of one saved game and passes the player's choice on to a callback.
 * Setup has to run first: it keeps the callback that OnSelectBtn invokes and writes the labels
 * from the model. The card does not refresh itself, so a changed model needs another Setup.
 */
using System.Globalization;
using Quarro.Qdk.Services.Identity;
using Tallowmere.Progress.Profile;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Shows the progress of a saved game, so that the player recognises it.</summary>
public sealed class PlayerBlobCardController : Component
{
    [Cloned] internal Text _headerLabel = null!;
    [Cloned] internal Text _playtimeLabel = null!;
    [Cloned] internal Text _lastLoginLbel = null!;
    [Cloned] internal Text _playerLevelLabel = null!;
    [Cloned] internal Text _completedLevelsLabel = null!;
    [Cloned] internal Text _coinsLabel = null!;
    [Cloned] internal Text _selectButtonLabel = null!;

    Action? onSelect;

    /// <param name="model">The saved game.</param>
    /// <param name="onSelect">Called when the player chooses it.</param>
    /// <param name="showsCoins">Whether to show the coins, too: two saves of the same game may differ in little else.</param>
    public void Setup(PlayerBlobCardModel model, Action onSelect, bool showsCoins)
    {
        this.onSelect = onSelect;
        var (state, now) = (model.State, TimeStamp.Now);
        // A save without a profile borrows the name of PlayerProfile.Unknown; a name that is still
        // null ends as empty text in the header.
        var name = (state.Profile ?? PlayerProfile.Unknown).PlayerName;
        _headerLabel.Content = model.IsCurrentBlob && !model.IsCopy ? name + "(Current)" : name ?? "";
        var played = now > state.DateCreated ? now - state.DateCreated : TimeSpan.Zero;   // the other computer's clock may run ahead
        // The time is not counted while playing but is the span since the save was created.
        _playtimeLabel.Content = "Play Time: " + StringUtils.ToSimpleTimeString(played);
        _lastLoginLbel.Content = "Last Login: " + Describe(state.LastLogin, now);
        _playerLevelLabel.Content = FormattableString.Invariant($"Player Level: {state.CurrentLevel?.Number ?? 0}");
        _completedLevelsLabel.Content = FormattableString.Invariant($"Completed Levels: {state.GetCounter("levels_completed", 0)}");
        _coinsLabel.Content = FormattableString.Invariant($"Coins: {state.Inventory.GetAmount("e_item_coin")}");
        _coinsLabel.Object.SetActive(showsCoins);
        _selectButtonLabel.Content = GetButtonLabel(model);
    }

    /// <summary>
    /// The year is compared too, so that the same day of another year is not "Today". Calendar days
    /// count, not hours: at 00:05, a login from 23:55 gets its full date.
    /// </summary>
    static string Describe(TimeStamp login, TimeStamp now) => (login.Year, login.DayOfYear) == (now.Year, now.DayOfYear)
        ? "Today " + login.ToString("HH:mm:ss", CultureInfo.InvariantCulture)
        : login.ToString("MM/dd/yyyy HH:mm:ss", CultureInfo.InvariantCulture);

    /// <summary>
    /// The first matching case wins, so the order matters. Copies come first, and the current game
    /// comes before the login kinds: a current Facebook game that is no copy gives "Use Current",
    /// not "Use Facebook".
    /// </summary>
    public static string GetButtonLabel(PlayerBlobCardModel model) => model switch
    {
        { IsCopy: true } => model.IsCurrentBlob ? "This computer" : "The other one",
        { IsCurrentBlob: true, IsAnonymous: true } => "Continue as Guest",
        { IsCurrentBlob: true } => "Use Current",
        { AuthMethod: AuthenticationMethod.Facebook } => "Use Facebook",
        { AuthMethod: AuthenticationMethod.SignInWithApple } => "Use Apple ID",
        _ => AuthFlowUIController.GetIsEmailAuthMethod(model.AuthMethod) ? "Use Email" : "Select",
    };

    public void OnSelectBtn() => onSelect?.Invoke();
}
