using System.Collections;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>Shows short messages, one after another.</summary>
public sealed class UIToastManager : Component
{
    /// <summary>How long all of this menu are seen.</summary>
    public const float Usual = 3;

    static UIToastManager? instance;

    public Transform? panel;
    public Text? messageLabel;

    readonly Queue<ToastMessage> messages = [];
    bool isToasting;

    readonly record struct ToastMessage(string Message, float Duration);

    /// <summary>The one in the scene; null where there is none.</summary>
    public static UIToastManager? Instance
    {
        get
        {
            if (!instance.Exists() && Scene.HasCurrent) instance = Scene.Current.Find<UIToastManager>();
            return instance.OrNull();
        }
    }

    /// <summary>Says whether it is shown at once. Otherwise it waits for its turn.</summary>
    public bool Toast(string message, float seconds = Usual)
    {
        messages.Enqueue(new(message, seconds));
        if (isToasting || !Object.IsActive) return false;
        StartRoutine(Show());
        return true;
    }

    /// <summary>Tells those who work without the library that nothing will happen, by <see cref="Commons.SDK_EDITOR_TEXT"/>. Here there always is one.</summary>
    public bool ShowToastIfEditor(string message, float seconds) => false;

    IEnumerator Show()
    {
        isToasting = true;
        panel?.Object.SetActive(true);
        while (messages.TryDequeue(out var next))
        {
            messageLabel!.Content = next.Message;
            yield return Wait.Seconds(next.Duration);
        }
        Hide();
    }

    void Hide()
    {
        isToasting = false;
        panel.OrNull()?.Object.SetActive(false);
    }

    protected override void OnCreated() => Hide();

    protected override void OnDisabled()
    {
        StopAllRoutines();
        Hide();
    }
}

/// <summary>What several parts of the menu say.</summary>
public static class Commons
{
    public const string SDK_EDITOR_TEXT = "There is no ad library here: nothing will happen.";
}
