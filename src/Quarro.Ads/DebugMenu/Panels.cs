using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

// The parts of the menu. The template sets all fields that are not nullable.

/// <summary>The bar at the top of the menu.</summary>
public sealed class NavigationPanel
{
    public Transform rectTransform = null!;
    public Picture? backgroundImage;
    public Picture? managerControlImage;
    public Button? backButton;
    public Button? managerControlButton;
    public Button? settingsButton;
    public Text titleLabel = null!;

    /// <summary>The icon of <see cref="managerControlImage"/> while the library is paused.</summary>
    public Sprite? pauseSprite;

    /// <summary>The icon of <see cref="managerControlImage"/> while the library is running.</summary>
    public Sprite? playSprite;
}

/// <summary>The list in which the user selects a slot.</summary>
public sealed class SelectionsPanel
{
    public Transform rectTransform = null!;
    public ScrollView scrollRect = null!;

    /// <summary>The template for the rows, with a <see cref="QADECell"/>.</summary>
    public SceneObject? branchCell;
}

/// <summary>The container of the panel for one kind of ad. Activating it shows the panel; deactivating it ends the test.</summary>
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
