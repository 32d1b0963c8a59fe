using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

// The parts of the menu. The scene sets all fields that are not nullable.

/// <summary>What stands along the top of the menu.</summary>
public sealed class NavigationPanel
{
    public Transform rectTransform = null!;
    public Picture? backgroundImage, managerControlImage;
    public Button? backButton, managerControlButton, settingsButton;
    public Text titleLabel = null!;

    /// <summary>What <see cref="managerControlImage"/> shows while the library is halted, and while it runs.</summary>
    public Sprite? pauseSprite, playSprite;
}

/// <summary>The list from which slots are chosen.</summary>
public sealed class SelectionsPanel
{
    public Transform rectTransform = null!;
    public ScrollView scrollRect = null!;

    /// <summary>A row, with a <see cref="QADECell"/>.</summary>
    public SceneObject? branchCell;
}

/// <summary>Holds what one kind of ad is tried out with. Switching the holder on and off begins and ends that.</summary>
public class AdPanel
{
    public Transform rectTransform = null!;

    public void SetActive(bool value) => rectTransform.Object.SetActive(value);
}

public sealed class RewardedAdPanel : AdPanel;
public sealed class RewardedAdMultiplePanel : AdPanel;
public sealed class BannerAdPanel : AdPanel;
public sealed class PrestitialAdPanel : AdPanel;
public sealed class InterstitialAdPanel : AdPanel;
public sealed class CustomContentPanel : AdPanel;
public sealed class CustomAdSlotsPanel : AdPanel;
public sealed class SettingsPanel : AdPanel;
