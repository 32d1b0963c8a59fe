namespace Quarro.Core.QLogger;

/// <summary>Selects a share of the messages, or all messages of a share of the users. Not thread-safe.</summary>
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
            isUserSampled = Draw(new Random(userId.GetHashCode()));   // seeded, so that a user always gets the same result
        }
        return isUserSampled;
    }

    bool Draw(Random random) => sampleRate >= random.NextDouble();
}
