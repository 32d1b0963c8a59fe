using Quarro.Core.Tasks;
using Vessel;

namespace Quarro.Metrics;

/// <summary>How a simulated platform service responds to a request: with a success, a refusal, a failure, a late success, or not at all.</summary>
public enum PlatformAnswer { Given, Refused, Failed, Late, Never }

/// <summary>
/// Delays the responses of simulated platform services, such as push notifications. Like the real ones, they never respond within the call.
/// </summary>
static class SimulatedPlatform
{
    /// <summary>The delay of a late answer, by the kit's clock.</summary>
    public static readonly TimeSpan LateAnswerDelay = TimeSpan.FromSeconds(30);

    /// <summary>Calls the function on the main thread: in the next frame, after <see cref="LateAnswerDelay"/>, or never.</summary>
    public static void Answer(PlatformAnswer how, Action answer)
    {
        if (how is PlatformAnswer.Never) return;
        if (how is PlatformAnswer.Late) TaskUtil.Delay(LateAnswerDelay).Callback(_ => answer());
        else Scene.Current.Post(answer);
    }
}
