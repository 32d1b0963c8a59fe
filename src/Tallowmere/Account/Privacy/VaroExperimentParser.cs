using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Qdk.Services.Varo;
using static Tallowmere.Account.Privacy.VaroExperimentDetails;

namespace Tallowmere.Account.Privacy;

/// <summary>Learns from the experiment service what the player has said about the sale of their data.</summary>
public sealed class VaroExperimentParser(VaroPackageBase? varo)
{
    /// <summary>Stays what it was until an answer is there.</summary>
    public PlayerCCPAStatus PlayerCCPAStatus { get; private set; }

    /// <summary>Asks; nobody needs to wait for the answer.</summary>
    public void FetchAssignedExperimentVariants()
    {
        if (varo?.Service is null) return;
        GetCCPAExperimentAsync().CallbackOrLogErrors(Log<VaroExperimentParser>.Instance, "CCPA Experiment Variant", (Task<PlayerCCPAStatus> answer) =>
        {
            PlayerCCPAStatus = answer.Result;
            Log<VaroExperimentParser>.Trace("CCPA variant assignment was successful.");
        });
    }

    /// <summary>The variant of one experiment that the player is to see, or why there is none.</summary>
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
