using System.Text;
using Quarro.Core.Util;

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
            isUserSampled = Draw(new Random(SeedOf(userId)));   // seeded, so that a user always gets the same result
        }
        return isUserSampled;
    }

    /// <summary>Returns a seed that is the same after each start of the program, unlike the hash code of a string.</summary>
    static int SeedOf(object userId) =>
        userId is string text ? BitConverter.ToInt32(CryptoUtil.ComputeSHA1Hash(Encoding.UTF8.GetBytes(text))) : userId.GetHashCode();

    bool Draw(Random random) => sampleRate >= random.NextDouble();
}
