namespace Quarro.Metrics.UserAcquisition;

/// <summary>Reports the moments that matter to those who brought the player here.</summary>
public abstract class UATrackerBase
{
    /// <summary>The player has been led through the beginning.</summary>
    public abstract bool OnFTUECompleted();
}

public abstract class UserAcquisitionPackageBase
{
    public abstract UATrackerBase? Tracker { get; }
}
