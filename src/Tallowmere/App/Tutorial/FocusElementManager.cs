namespace Tallowmere.App.Tutorial;

/// <summary>Points the player at one thing at a time.</summary>
public class FocusElementManager : BaseManager
{
    public void Register(string id, FocusElement element) => throw new NotImplementedException();

    public void UnRegister(string id, FocusElement element) => throw new NotImplementedException();

    public void CleanUpFocus() => throw new NotImplementedException();
}
