namespace Vessel;

/// <summary>The clocks of a scene. They advance only when the scene is stepped, so a test can play an hour in a moment.</summary>
public sealed class Clock
{
    /// <summary>Length of a fixed step in seconds.</summary>
    public const float FixedStep = 0.02f;

    double fixedTime;

    /// <summary>Number of the current frame; 0 before the first.</summary>
    public int Frame { get; private set; }

    /// <summary>The speed of scaled time: 1 is real time, 0 stops it.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Whether scaled time and fixed steps are stopped. Real time continues.</summary>
    public bool IsPaused { get; internal set; }

    /// <summary>Scaled seconds since the last frame.</summary>
    public float Delta { get; private set; }

    /// <summary>Real seconds since the last frame.</summary>
    public float UnscaledDelta { get; private set; }

    /// <summary>Scaled seconds since the scene began.</summary>
    public double Time { get; private set; }

    /// <summary>Real seconds since the scene began.</summary>
    public double RealTime { get; private set; }

    internal void Advance(TimeSpan elapsed)
    {
        Frame++;
        UnscaledDelta = (float)elapsed.TotalSeconds;
        Delta = IsPaused ? 0 : UnscaledDelta * Scale;
        RealTime += elapsed.TotalSeconds;
        Time += Delta;
    }

    /// <summary>Consumes one fixed step of the scaled time that has passed. Returns false if less than a step is left.</summary>
    internal bool TryTakeFixedStep()
    {
        if (fixedTime + FixedStep > Time + 1e-9) return false;
        fixedTime += FixedStep;
        return true;
    }
}
