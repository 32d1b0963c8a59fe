namespace Vessel.UI;

/// <summary>Positions the descendants of its object in every frame, or at once when <see cref="Rebuild()"/> is called.</summary>
public abstract class LayoutPart : Component
{
    /// <summary>Updates all layouts on and below this object at once, also on inactive objects. Those that are not enabled themselves are skipped.</summary>
    public void Rebuild() => Rebuild(Object);

    /// <summary>Updates all layouts on and below an object at once, also on inactive objects. Those that are not enabled themselves are skipped.</summary>
    public static void Rebuild(SceneObject item)
    {
        var parts = item.GetAllBelow<LayoutPart>().FindAll(static part => part.Enabled);
        for (var pass = 0; pass < LayoutPass.MostPasses; pass++)
        {
            for (var i = parts.Count - 1; i >= 0; i--) parts[i].Fit();
            foreach (var part in parts) part.Arrange();
        }
    }

    protected override void OnEnabled() => Scene.Layout.Add(this);

    protected override void OnDisabled() => Scene.Layout.Remove(this);

    /// <summary>Resizes the object to fit its content.</summary>
    internal virtual void Fit() { }

    /// <summary>Places the content within the object's current size.</summary>
    internal abstract void Arrange();
}
