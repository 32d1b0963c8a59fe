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

/// <summary>A reward on its way: it pops out, lies about for a while, and flies to where it is counted. Its object is used again and again.</summary>
public sealed class CollectibleItem : FlyingUIItem, IPointerDown, IPointerUp
{
    /// <summary>Tells of each that has arrived: what it was, and how much of it.</summary>
    public static event Action<CollectibleItem, string, int>? Collected;

    [Cloned] internal CollectableItemSettings _settings = new();

    /// <summary>What is seen from the pick-up on.</summary>
    [Cloned] internal SceneObject? _vfx;

    /// <summary>Whether it moves in the world itself, so far from its place there, and not on the sheet before it.</summary>
    [Cloned] internal bool _is3D;
    [Cloned] internal Vector3 _positionOffset;

    [Cloned] internal ItemIconLabel? _itemIconLabel;
    [Cloned] internal SoundEffect? _soundOnSpawn, _soundOnLanding;

    /// <summary>Replaces the template's settings for one flight.</summary>
    CollectableItemSettings? ownSettings;
    Vector3 startPosition, endPosition, startScale, startRotation;
    (Vector3 Scale, Quaternion Rotation)? looksNew;
    float progress, autoPickupTime, cameraScale;
    Func<Vector3> worldFlyToPosition = null!;
    Canvas? canvas;
    CollectibleItemManager? manager;
    bool isCollected, hasBounce = true;
    string itemName = "";
    int amountValue;

    public bool DestroyOnComplete { get; private set; } = true;

    /// <summary>What it has to do with touches: it can be pressed, where nothing lies over it, and that is all.</summary>
    public static bool CanHandlePointerDown => true;
    public static bool CanHandleDoubleTap => false;
    public static bool CheckIfOverUI => true;

    CollectableItemSettings Settings => ownSettings ?? _settings;

    // ---- Out of its place ----

    /// <param name="manager">Who has sent it.</param>
    /// <param name="itemName">What it is counted as.</param>
    /// <param name="canvas">On which it flies.</param>
    /// <param name="item">How it looks and sounds.</param>
    /// <param name="amount">How many it stands for.</param>
    /// <param name="position">Where it comes from, in the world.</param>
    /// <param name="direction">Where it goes, as a share of how far it can go.</param>
    /// <param name="bounce">Whether it hops there, and stays on the ground.</param>
    /// <param name="destroyOnComplete">Whether it is used only once.</param>
    /// <param name="worldFlyToPosition">Says where it is counted. It is asked when the icon sets off.</param>
    public void Setup(CollectibleItemManager manager, string itemName, Canvas? canvas, Item item, int amount, Vector3 position, Vector2 direction, bool bounce,
        bool destroyOnComplete, Func<Vector3> worldFlyToPosition)
    {
        LookNew();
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
        startRotation.Y = 10 + 20 * Chance.Generator.NextSingle();
        Transform.LocalRotation = startRotation.ToRotation();
    }

    /// <summary>Lets it move in another way until it has landed. Call it after the set-up.</summary>
    internal void MoveLike(CollectableItemSettings? settings) => ownSettings = settings;

    /// <summary>Takes from it whatever its last flight has left.</summary>
    void LookNew()
    {
        var (scale, rotation) = looksNew ??= (Transform.LocalScale, Transform.LocalRotation);
        Cleanup();
        TakeBackTrail();
        ownSettings = null;
        (Transform.LocalScale, Transform.LocalRotation) = (scale, rotation);
        UIUtils.SafeSetAlpha(Object.Get<CanvasGroup>(), 1);
        UIUtils.SafeSetActive(_vfx, false);
    }

    protected override void OnUpdate()
    {
        if (isCollected)
        {
            if (Sequence is { IsRunning: false }) OnCollected();   // whoever stops all that moves must not keep the reward
            return;
        }
        if (canvas?.ViewedBy is null) return;

        UpdateScale();
        var flat = Vector3.Lerp(startPosition, endPosition, Settings.DistanceCurve.At(progress));
        if (progress < 1) FlyOut(flat);
        else LieThere(flat.Z);
    }

    void FlyOut(Vector3 flat)
    {
        Place(hasBounce ? flat with { Y = startPosition.Y + Settings.BounceCurve.At(progress) * Settings.MaxHeight } : flat);
        Transform.LocalScale = startScale;
        progress += Scene.Clock.Delta / Settings.FlyOutTime;
    }

    void LieThere(float depth)
    {
        progress = 1;
        var t = autoPickupTime += Scene.Clock.Delta / Settings.PickupDuration;
        var fidget = new Vector3(Settings.BounceCurveGroundX.At(t), Settings.BounceCurveGroundY.At(t), 0) * Settings.MaxHeight;
        Place(endPosition with { Z = depth } + fidget);
        Transform.LocalRotation = FacingUs(startRotation + Settings.RotationAt(t)).ToRotation();
        Transform.LocalScale = startScale + new Vector3(Settings.ScaleXCurve.At(t), Settings.ScaleYCurve.At(t), 0);
        if (t > 1) Collect();
    }

    void Place(Vector3 world)
    {
        if (_is3D) Transform.Position = world + _positionOffset;
        else Transform.SetPositionFromWorldPosition(world, canvas!.ViewedBy);
    }

    /// <summary>It is seen from the first frame on in which it can be placed.</summary>
    public void UpdateScale() => cameraScale = 1;

    /// <summary>Moves it as if a share of its time on the ground had passed, over and over.</summary>
    public void Wiggle(float v)
    {
        Transform.LocalRotation = FacingUs(Settings.RotationAt(v % 1)).ToRotation();
        Transform.LocalScale = new(Settings.ScaleXCurve.At(v), Settings.ScaleYCurve.At(v), 1);
    }

    /// <summary>Turns an icon that is seen from behind by half a turn about its upright axis: its back looks like its front, and what is written there is not mirrored.</summary>
    static Vector3 FacingUs(Vector3 angles) => angles with { Y = angles.Y - 180 * MathF.Round(angles.Y / 180) };

    // ---- Home ----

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

    // ---- Touches: they don't bring it home any sooner ----

    public void OnPointerDown(PointerEvent e) => manager?.BeginCollectDrag();

    public void OnPointerUp(PointerEvent e) { }
}
