namespace Tallowmere.Progress;

public interface IPlayerSystem
{
    void PostInitialize(PlayerState player, bool firstTime);

    void Update();

    void Dispose();
}

/// <summary>A part of the player's state with its own logic, such as the inventory. It is saved with the player.</summary>
public abstract class PlayerSystem : IPlayerSystem
{
    /// <summary>The player to whom the system belongs. Throws before <see cref="PostInitialize"/>.</summary>
    public PlayerState Player { get => field ?? throw new InvalidOperationException("The system belongs to no player yet."); private set; }

    /// <summary>Called after the player was created or loaded.</summary>
    public void PostInitialize(PlayerState player, bool firstTime)
    {
        Player = player;
        OnPostInitialize(firstTime);
    }

    /// <summary>Called in every frame.</summary>
    public virtual void Update() { }

    public void Dispose() => OnDispose();

    protected abstract void OnPostInitialize(bool firstTime);

    protected virtual void OnDispose() { }
}
