/*
 * Passes an event's JSON to GameEventManager under the id from setName, which must therefore be
 * called first; registering the same id a second time throws.
 */
using Tallowmere.App.Assets;
using Vessel;

namespace Tallowmere.Levels;

/// <summary>Loads one event and registers it.</summary>
public class EventDataController : AbstractController
{
    public string json = "";
    string eTID = "";

    public void setName(string eTID) => this.eTID = eTID;

    public override void ModifyFromJSON(string jsonBlob)
    {
        FieldJson.Overwrite(this, jsonBlob);
        json = jsonBlob;
        FinalizeSetup();
    }

    public override void FinalizeSetup() => GameEventManager.AddEventFromJSON(eTID, json);
}
