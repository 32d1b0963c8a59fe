using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Account;

/// <summary>A page of a dialog with several pages. It reacts to presses only while it is the current page.</summary>
public abstract class BasePageController : Component
{
    [Cloned] internal Text? _errorLabel;

    public bool IsInteractionEnabled { get; set; }

    /// <summary>Whether an operation that began on this page is still running. Pages with such operations then ignore further presses.</summary>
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

    /// <summary>Updates the page to the current state.</summary>
    public virtual void Refresh() { }

    void ShowError(string text)
    {
        if (!_errorLabel.Exists()) return;
        _errorLabel.Content = text;
        _errorLabel.Object.SetActive(text.Length > 0);
    }
}
