using Tallowmere.App.Assets;
using Vessel;

namespace Tallowmere.Rules.Language;

/// <summary>Parses the ruleset of a record, registers it and then destroys its own scene object. An invalid ruleset is logged and skipped.</summary>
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
