using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account;

/// <summary>One page of a dialog that has several. It takes presses only while it is the one in view.</summary>
public abstract class BasePageController : Component
{
    [Cloned] internal Text? _errorLabel;

    public bool IsInteractionEnabled { get; set; }

    /// <summary>Set while something that was begun here goes on: a page that begins things takes no other press then.</summary>
    public bool Busy { get; set; }

    public virtual void OnError(string errorString) => ShowError(errorString);

    public virtual void ClearError() => ShowError("");

    public virtual void OnLeavePage()
    {
        IsInteractionEnabled = false;
        ClearError();
    }

    public virtual void OnEnterPage()
    {
        IsInteractionEnabled = true;
        ClearError();
    }

    /// <summary>Shows the state of things anew.</summary>
    public virtual void Refresh() { }

    void ShowError(string text)
    {
        if (!_errorLabel.Exists()) return;
        _errorLabel.Content = text;
        _errorLabel.Object.SetActive(text.Length > 0);
    }
}
