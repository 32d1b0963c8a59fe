using Tallowmere.App;
using Vessel;

namespace Tallowmere.UI.Elements;

public enum UIStack { Default, Dialog, Popup, PriorityPopup, Narrative }

/// <summary>Knows which elements are open, on which stack, and the layers on which they lie.</summary>
public class UIManager : BaseManager
{
    readonly Dictionary<UIStack, List<UIElement>> stacks = Enum.GetValues<UIStack>().ToDictionary(static stack => stack, static _ => new List<UIElement>());
    readonly List<UIScrim> _scrims = [];

    /// <summary>The layers, from back to front: screens, popups, and what flies over everything.</summary>
    public Transform? ScreenViewport;
    public Transform? ModalViewport;
    public Transform? OverlayViewport;

    /// <summary>While set, the letter grid ignores touches.</summary>
    public bool GridDisabled;

    /// <summary>How many elements are open that come up by themselves.</summary>
    public int OpenAutoPops
    {
        get
        {
            var count = 0;
            foreach (var stack in stacks.Values)
                foreach (var element in stack)
                    if (element is { IsAutoPop: true, IsDestroyed: false }) count++;
            return count;
        }
    }

    public void PushToStack(UIStack stackType, UIElement element) => stacks[stackType].Add(element);

    public void PopFromStack(UIStack stackType, UIElement element) => stacks[stackType].Remove(element);

    /// <summary>Whether anything is open on a stack. What was destroyed is not, though it never closed.</summary>
    public bool CheckStack(UIStack stack)
    {
        stacks[stack].RemoveAll(static element => element.IsDestroyed);
        return stacks[stack].Count > 0;
    }

    public void ClearStacks()
    {
        foreach (var stack in stacks.Values) stack.Clear();
    }

    public void RegisterScrim(UIScrim scrim) => _scrims.Add(scrim);

    public void UnRegisterScrim(UIScrim scrim) => _scrims.Remove(scrim);
}
