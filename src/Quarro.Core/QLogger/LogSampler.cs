namespace Quarro.Core.QLogger;

/// <summary>Picks the share of lines, or of users with all their lines, that is sent on. For one thread at a time.</summary>
public sealed class LogSampler(double sampleRate, bool sampleByUser)
{
    Random? rand;
    bool isUserSampled;
    object? userId;

    public bool IsSampled(object? userId)
    {
        if (!sampleByUser) return Draw(rand ??= new Random());

        if (userId is not null && !userId.Equals(this.userId))
        {
            this.userId = userId;
            isUserSampled = Draw(new Random(userId.GetHashCode()));   // one user always gets the same answer
        }
        return isUserSampled;
    }

    bool Draw(Random random) => sampleRate >= random.NextDouble();
}
