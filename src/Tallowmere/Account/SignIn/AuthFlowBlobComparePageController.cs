using Vessel;

namespace Tallowmere.Account.SignIn;

/// <summary>Puts two saved games side by side. One of them goes on.</summary>
public sealed class AuthFlowBlobComparePageController : BasePageController
{
    [Cloned] internal PlayerBlobCardController _currentCard = null!, _newCard = null!;

    PlayerBlobCardModel currentState, newState;
    Action<PlayerBlobCardModel>? onSelect;
    Action? onCancel;

    public void Setup(PlayerBlobCardModel currentState, PlayerBlobCardModel newState, Action<PlayerBlobCardModel> onSelect, Action onCancel)
    {
        (this.currentState, this.newState, this.onSelect, this.onCancel) = (currentState, newState, onSelect, onCancel);
        _currentCard.Setup(this.currentState, GetSelectionWrapper(this.currentState));
        _newCard.Setup(this.newState, GetSelectionWrapper(this.newState));
    }

    Action GetSelectionWrapper(PlayerBlobCardModel state) => () => onSelect?.Invoke(state);

    public void OnCancelBtn()
    {
        if (IsInteractionEnabled) onCancel?.Invoke();
    }
}
