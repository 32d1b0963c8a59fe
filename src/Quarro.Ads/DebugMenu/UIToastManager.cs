using System.Collections;
using Vessel;
using Vessel.Drawing;

namespace Quarro.Ads.Engine.DebugMenu;

/// <summary>Shows short messages, one after another.</summary>
public sealed class UIToastManager : Component
{
    /// <summary>How long messages are displayed by default, in seconds.</summary>
    public const float DefaultSeconds = 3;

    static UIToastManager? instance;

    public Transform? panel;
    public Text? messageLabel;

    readonly Queue<ToastMessage> messages = [];
    bool isToasting;

    readonly record struct ToastMessage(string Message, float Duration);

    /// <summary>The instance in the current scene; null when there is none.</summary>
    public static UIToastManager? Instance
    {
        get
        {
            if (!instance.Exists() && Scene.HasCurrent) instance = Scene.Current.Find<UIToastManager>();
            return instance.OrNull();
        }
    }

    /// <summary>Queues a message. Returns whether it is displayed at once.</summary>
    public bool Toast(string message, float seconds = DefaultSeconds)
    {
        messages.Enqueue(new(message, seconds));
        if (isToasting || !Object.IsActive) return false;
        StartRoutine(Show());
        return true;
    }

    /// <summary>
    /// Meant to show <see cref="Commons.SDK_EDITOR_TEXT"/> where the ad library is missing. Does nothing and returns false, because this game always has
    /// one.
    /// </summary>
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

/// <summary>Texts that several parts of the menu use.</summary>
public static class Commons
{
    public const string SDK_EDITOR_TEXT = "There is no ad library here: nothing will happen.";
}
