using Tallowmere.App.Assets;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>Loads one ruleset and registers it. A broken one is reported and left out; it is gone when that is done.</summary>
public class RuleDataController : AbstractController
{
    public string eTID = "";
    Ruleset? rules;

    public void setName(string eTID) => this.eTID = eTID;

    public override void ModifyFromJSON(string jsonBlob)
    {
        FieldJson.Overwrite(this, jsonBlob);
        try
        {
            rules = Ruleset.Read(jsonBlob);
            foreach (var mistake in rules.FindNamingMistakes()) EngineLog.Error($"Ruleset {eTID}: {mistake}");
        }
        catch (Exception failure)
        {
            EngineLog.Error($"Parse error in {eTID} - Ruleset skipped {failure.Message}\n{failure.StackTrace}");
        }
        FinalizeSetup();
    }

    public override void FinalizeSetup()
    {
        if (rules is not null) Ruleset.AddRuleset(eTID, rules);
        Object.Destroy();
    }
}
