using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account.SignIn;

/// <summary>Shows two saved games side by side, of which the player keeps one.</summary>
public sealed class AuthFlowBlobComparePageController : BasePageController
{
    const string otherLogin = "This login has a game of its own.", twoCopies = "You have played on two computers at once.";

    [Cloned] internal Text _description = null!;
    [Cloned] internal SceneObject _cancelButton = null!;
    [Cloned] internal PlayerBlobCardController _currentCard = null!, _newCard = null!;

    PlayerBlobCardModel currentState, newState;
    Action<PlayerBlobCardModel>? onSelect;
    Action? onCancel;

    /// <param name="currentState">The game on this computer.</param>
    /// <param name="newState">The other game.</param>
    /// <param name="onSelect">Called with the game that the player chooses.</param>
    /// <param name="onCancel">Null if the player has to choose.</param>
    public void Setup(PlayerBlobCardModel currentState, PlayerBlobCardModel newState, Action<PlayerBlobCardModel> onSelect, Action? onCancel)
    {
        (this.currentState, this.newState, this.onSelect, this.onCancel) = (currentState, newState, onSelect, onCancel);
        _description.Content = newState.IsCopy ? twoCopies : otherLogin;
        _cancelButton.SetActive(onCancel is not null);
        var isSameGame = currentState.State.DateCreated == newState.State.DateCreated;
        _currentCard.Setup(this.currentState, GetSelectionWrapper(this.currentState), isSameGame);
        _newCard.Setup(this.newState, GetSelectionWrapper(this.newState), isSameGame);
    }

    Action GetSelectionWrapper(PlayerBlobCardModel state) => () => onSelect?.Invoke(state);

    public void OnCancelBtn()
    {
        if (IsInteractionEnabled) onCancel?.Invoke();
    }
}
