using System.Numerics;
using Tallowmere.App.Audio;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>The flying icon of a reward. It hops out of its origin, lies on the ground for a while, then flies to its counter. Instances are pooled.</summary>
public sealed class CollectibleItem : FlyingUIItem, IPointerDown, IPointerUp
{
    /// <summary>Raised when an icon has arrived at its counter, with the name of the item and the amount.</summary>
    public static event Action<CollectibleItem, string, int>? Collected;

    [Cloned] internal CollectableItemSettings _settings = new();

    /// <summary>The effect that is visible during the flight to the counter.</summary>
    [Cloned] internal SceneObject? _vfx;

    /// <summary>Whether the icon moves in the world, shifted by <see cref="_positionOffset"/>, instead of on the canvas in front of it.</summary>
    [Cloned] internal bool _is3D;
    [Cloned] internal Vector3 _positionOffset;

    [Cloned] internal ItemIconLabel? _itemIconLabel;
    [Cloned] internal SoundEffect? _soundOnSpawn, _soundOnLanding;

    /// <summary>The settings that replace those of the template until the icon is reused; null for the template's.</summary>
    CollectableItemSettings? flightSettings;
    Vector3 startPosition, endPosition, startScale, startRotation;
    (Vector3 Scale, Quaternion Rotation)? initialLooks;
    float progress;         // of the flight to the ground, from 0 to 1
    float autoPickupTime;   // the share of its time on the ground that has passed, from 0 to 1
    float cameraScale;      // 0 until a camera shows the canvas, then 1
    Func<Vector3> worldFlyToPosition = null!;
    Canvas? canvas;
    CollectibleItemManager? manager;
    bool isCollected;
    bool hasBounce = true;
    string itemName = "";
    int amountValue;

    public bool DestroyOnComplete { get; private set; } = true;

    /// <summary>The input that icons accept: presses, unless another element covers the icon, but no double taps.</summary>
    public static bool CanHandlePointerDown => true;
    public static bool CanHandleDoubleTap => false;
    public static bool CheckIfOverUI => true;

    CollectableItemSettings Settings => flightSettings ?? _settings;

    // ---- Hop and rest ----

    /// <param name="manager">The manager that launches the icon.</param>
    /// <param name="itemName">The name under which the item is counted.</param>
    /// <param name="canvas">The canvas on which the icon flies.</param>
    /// <param name="item">The item, which determines the picture and the sound.</param>
    /// <param name="amount">The amount that the icon stands for.</param>
    /// <param name="position">The starting point, in the world.</param>
    /// <param name="direction">The direction of the hop; its length is a share of the largest distance.</param>
    /// <param name="bounce">Whether the icon hops along the ground instead of flying straight.</param>
    /// <param name="destroyOnComplete">Whether the icon is destroyed after the flight instead of reused.</param>
    /// <param name="worldFlyToPosition">Returns the position of the counter in the world. Called when the flight to the counter starts.</param>
    public void Setup(CollectibleItemManager manager, string itemName, Canvas? canvas, Item item, int amount, Vector3 position, Vector2 direction, bool bounce,
        bool destroyOnComplete, Func<Vector3> worldFlyToPosition)
    {
        ResetLooks();
        (this.manager, this.itemName, amountValue, isCollected) = (manager, itemName, amount, false);
        _itemIconLabel?.Setup(item, amount);
        UIUtils.SafeSetActive(_amount, amount > 1);
        if (item.DooberSoundData is { } sound && _soundOnSpawn is not null)
        {
            _soundOnSpawn.SetupFromData(sound);
            _soundOnSpawn.TryPlaySoundEffect();
        }
        (this.worldFlyToPosition, this.canvas, DestroyOnComplete, hasBounce) = (worldFlyToPosition, canvas, destroyOnComplete, bounce);
        (startPosition, progress, autoPickupTime) = (position, 0, 0);
        endPosition = position + new Vector3(direction.X, bounce ? 0 : direction.Y, 0) * Settings.MaxDistance;
        Transform.SetPositionFromWorldPosition(position, canvas?.ViewedBy);

        startScale = Transform.LocalScale;
        Transform.LocalScale = startScale * cameraScale;
        startRotation = Transform.LocalRotation.ToAngles();
        if (!_is3D) return;
        startRotation.Y = 10 + 20 * SharedRandom.Generator.NextSingle();
        Transform.LocalRotation = startRotation.ToRotation();
    }

    /// <summary>Replaces the template's settings for this flight, unless null. Call it after <see cref="Setup"/>, which resets them.</summary>
    internal void OverrideMotion(CollectableItemSettings? settings) => flightSettings = settings;

    /// <summary>Resets everything that the last flight has changed.</summary>
    void ResetLooks()
    {
        var (scale, rotation) = initialLooks ??= (Transform.LocalScale, Transform.LocalRotation);
        Cleanup();
        ReattachTrail();
        flightSettings = null;
        (Transform.LocalScale, Transform.LocalRotation) = (scale, rotation);
        UIUtils.SafeSetAlpha(Object.Get<CanvasGroup>(), 1);
        UIUtils.SafeSetActive(_vfx, false);
    }

    protected override void OnUpdate()
    {
        if (isCollected)
        {
            if (Sequence is { IsRunning: false }) OnCollected();   // the tweens were stopped from outside; the reward must still be counted
            return;
        }
        if (canvas?.ViewedBy is null) return;

        UpdateScale();
        var flat = Vector3.Lerp(startPosition, endPosition, Settings.DistanceCurve.At(progress));
        if (progress < 1) FlyOut(flat);
        else RestOnGround(flat.Z);
    }

    void FlyOut(Vector3 flat)
    {
        Place(hasBounce ? flat with { Y = startPosition.Y + Settings.BounceCurve.At(progress) * Settings.MaxHeight } : flat);
        Transform.LocalScale = startScale;
        progress += Scene.Clock.Delta / Settings.FlyOutTime;
    }

    void RestOnGround(float depth)
    {
        progress = 1;
        var t = autoPickupTime += Scene.Clock.Delta / Settings.PickupDuration;
        var fidget = new Vector3(Settings.BounceCurveGroundX.At(t), Settings.BounceCurveGroundY.At(t), 0) * Settings.MaxHeight;
        Place(endPosition with { Z = depth } + fidget);
        Transform.LocalRotation = TurnToFront(startRotation + Settings.RotationAt(t)).ToRotation();
        Transform.LocalScale = startScale + new Vector3(Settings.ScaleXCurve.At(t), Settings.ScaleYCurve.At(t), 0);
        if (t > 1) Collect();
    }

    void Place(Vector3 world)
    {
        if (_is3D) Transform.Position = world + _positionOffset;
        else Transform.SetPositionFromWorldPosition(world, canvas!.ViewedBy);
    }

    /// <summary>Makes the icon visible. Its scale is 0 until a camera shows its canvas, because it cannot be positioned before.</summary>
    public void UpdateScale() => cameraScale = 1;

    /// <summary>Shows the rotation and scale that the icon has after a share of its time on the ground.</summary>
    public void Wiggle(float v)
    {
        Transform.LocalRotation = TurnToFront(Settings.RotationAt(v % 1)).ToRotation();
        Transform.LocalScale = new(Settings.ScaleXCurve.At(v), Settings.ScaleYCurve.At(v), 1);
    }

    /// <summary>Turns an icon whose back is visible by 180 degrees about its vertical axis, so that the text on it is not mirrored.</summary>
    static Vector3 TurnToFront(Vector3 angles) => angles with { Y = angles.Y - 180 * MathF.Round(angles.Y / 180) };

    // ---- Flight to the counter ----

    public void Collect()
    {
        if (isCollected) return;
        isCollected = true;
        UIUtils.SafeSetActive(_vfx, true);
        var flight = SetupFlightPath(Transform.Position, worldFlyToPosition(), new(), DestroyOnComplete, camera: null);
        if (Settings.ShrinksTo < 1) flight.Join(Transform.ScaleTo(Transform.LocalScale * Settings.ShrinksTo, TweenSettings.Defaults.PositionDuration).Ease(TweenSettings.Defaults.PositionEasing));
        flight.AppendCallback(OnCollected);
    }

    public void OnCollected()
    {
        _soundOnLanding?.TryPlaySoundEffect();
        Collected?.Invoke(this, itemName, amountValue);
    }

    // ---- Input, which does not change the flight ----

    public void OnPointerDown(PointerEvent e) => manager?.BeginCollectDrag();

    public void OnPointerUp(PointerEvent e) { }
}
