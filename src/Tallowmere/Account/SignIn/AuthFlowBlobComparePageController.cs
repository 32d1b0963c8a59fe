using Vessel;

namespace Tallowmere.Account.SignIn;

/// <summary>Puts two saved games side by side. One of them goes on.</summary>
public sealed class AuthFlowBlobComparePageController : BasePageController
{
    [Cloned] internal PlayerBlobCardController _currentCard = null!, _newCard = null!;

    PlayerBlobCardModel _currentState, _newState;
    Action<PlayerBlobCardModel>? _onSelect;
    Action? _onCancel;

    public void Setup(PlayerBlobCardModel currentState, PlayerBlobCardModel newState, Action<PlayerBlobCardModel> onSelect, Action onCancel)
    {
        (_currentState, _newState, _onSelect, _onCancel) = (currentState, newState, onSelect, onCancel);
        _currentCard.Setup(_currentState, GetSelectionWrapper(_currentState));
        _newCard.Setup(_newState, GetSelectionWrapper(_newState));
    }

    Action GetSelectionWrapper(PlayerBlobCardModel state) => () => _onSelect?.Invoke(state);

    public void OnCancelBtn()
    {
        if (IsInteractionEnabled) _onCancel?.Invoke();
    }
}
