using Vessel;

namespace Tallowmere.App.Assets;

/// <summary>A component that is configured by the JSON of an asset: keys overwrite public fields of the same name.</summary>
public abstract class AbstractController : Component
{
    public virtual void ModifyFromJSON(string jsonBlob)
    {
        FieldJson.Overwrite(this, jsonBlob);
        FinalizeSetup();
    }

    public abstract void FinalizeSetup();
}
