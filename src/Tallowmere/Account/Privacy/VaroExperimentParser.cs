using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Qdk.Services.Varo;
using static Tallowmere.Account.Privacy.VaroExperimentDetails;

namespace Tallowmere.Account.Privacy;

/// <summary>Reads the player's choice about the sale of their data from Varo, the experiment service.</summary>
public sealed class VaroExperimentParser(VaroPackageBase? varo)
{
    /// <summary>The player's choice. It keeps its old value until the service has answered.</summary>
    public PlayerCCPAStatus PlayerCCPAStatus { get; private set; }

    /// <summary>Requests the player's choice in the background.</summary>
    public void FetchAssignedExperimentVariants()
    {
        if (varo?.Service is null) return;
        GetCCPAExperimentAsync().CallbackOrLogErrors(Log<VaroExperimentParser>.Instance, "CCPA Experiment Variant", (Task<PlayerCCPAStatus> answer) =>
        {
            PlayerCCPAStatus = answer.Result;
            Log<VaroExperimentParser>.Trace("CCPA variant assignment was successful.");
        });
    }

    /// <summary>Returns the player's variant of an experiment, or the error if there is none.</summary>
    public async Task<VaroAssignmentResult> GetExperimentVariantAsync(string experiment, Dictionary<string, string>? attributes)
    {
        var result = new VaroAssignmentResult(new Quarro.Core.Util.ErrorInfo<AssignmentError>(AssignmentError.Unknown));
        var answer = await varo!.Service.Assignments([experiment], attributes, null, VaroEnvironment.Production, false, null);
        if (!answer.IsSuccessful)
        {
            Log<VaroExperimentParser>.Error("Error retrieving experiment assignments for experiment name: {0}. ErrorInfo: {1}", experiment, answer.ErrorInfo);
            return result;
        }
        foreach (var (name, assignment) in answer.Assignments!)
        {
            if (assignment.IsSuccessful)
            {
                Log<VaroExperimentParser>.Info("Assignment Variant for {0} is {1}", name, assignment.Variant);
                return assignment;
            }
            Log<VaroExperimentParser>.Info("Could not get variant for experiment {0}.  Error: {1}", name, assignment.ErrorInfo);
            result = new(assignment.ErrorInfo);
        }
        return result;
    }

    async Task<PlayerCCPAStatus> GetCCPAExperimentAsync()
    {
        var assigned = await GetExperimentVariantAsync("ccpa_all_games", null);
        return assigned.IsSuccessful && CCPALabels.TryGetValue(assigned.Variant ?? "", out var status) ? status : PlayerCCPAStatus.None;
    }
}
