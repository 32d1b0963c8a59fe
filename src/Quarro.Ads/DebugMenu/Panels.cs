using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Quarro.Ads.Engine.DebugMenu;

// The parts of the menu. The template sets all fields that are not nullable.

/// <summary>The bar at the top of the menu.</summary>
public sealed class NavigationPanel
{
    public Transform rectTransform = null!;
    public Picture? backgroundImage, managerControlImage;
    public Button? backButton, managerControlButton, settingsButton;
    public Text titleLabel = null!;

    /// <summary>The icons of <see cref="managerControlImage"/> while the library is paused and while it runs.</summary>
    public Sprite? pauseSprite, playSprite;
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
