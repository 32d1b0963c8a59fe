namespace Vessel;

/// <summary>The clocks of a scene. They move only when the scene is stepped, so a test plays an hour in a moment.</summary>
public sealed class Clock
{
    /// <summary>Length of a fixed step in seconds.</summary>
    public const float FixedStep = 0.02f;

    double fixedTime;

    /// <summary>Number of the current frame; 0 before the first.</summary>
    public int Frame { get; private set; }

    /// <summary>How fast scaled time runs: 1 is real speed, 0 stands still.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>While paused, scaled time and fixed steps stand still; real time goes on.</summary>
    public bool IsPaused { get; internal set; }

    /// <summary>Scaled seconds since the last frame.</summary>
    public float Delta { get; private set; }

    /// <summary>Seconds since the last frame, whatever the scale.</summary>
    public float UnscaledDelta { get; private set; }

    /// <summary>Scaled seconds since the scene began.</summary>
    public double Time { get; private set; }

    /// <summary>Seconds since the scene began, whatever the scale.</summary>
    public double RealTime { get; private set; }

    internal void Advance(TimeSpan elapsed)
    {
        Frame++;
        UnscaledDelta = (float)elapsed.TotalSeconds;
        Delta = IsPaused ? 0 : UnscaledDelta * Scale;
        RealTime += elapsed.TotalSeconds;
        Time += Delta;
    }

    /// <summary>Takes one fixed step off the time that has passed, as long as a whole one is left.</summary>
    internal bool TryTakeFixedStep()
    {
        if (fixedTime + FixedStep > Time + 1e-9) return false;
        fixedTime += FixedStep;
        return true;
    }
}
