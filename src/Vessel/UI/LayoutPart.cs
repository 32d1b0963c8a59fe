namespace Vessel.UI;

/// <summary>Keeps what is below its object in place: once in every frame, or at once by <see cref="Rebuild()"/>.</summary>
public abstract class LayoutPart : Component
{
    /// <summary>Puts everything below its object into place now, inactive objects too, but no part that is switched off itself.</summary>
    public void Rebuild() => Rebuild(Object);

    /// <summary>Puts everything below an object into place now, inactive objects too, but no part that is switched off itself.</summary>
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

    /// <summary>Takes the size that its content needs.</summary>
    internal virtual void Fit() { }

    /// <summary>Places the content in the size that it has.</summary>
    internal abstract void Arrange();
}
