namespace Tallowmere.Progress;

public interface IPlayerSystem
{
    void PostInitialize(PlayerState player, bool firstTime);

    void Update();

    void Dispose();
}

/// <summary>A part of the player with records and rules of its own. It is saved with the player.</summary>
public abstract class PlayerSystem : IPlayerSystem
{
    /// <summary>Whose it is; known once the player is set up.</summary>
    public PlayerState Player { get => field ?? throw new InvalidOperationException("The system belongs to no player yet."); private set; }

    /// <summary>Runs once the player is there, new or loaded.</summary>
    public void PostInitialize(PlayerState player, bool firstTime)
    {
        Player = player;
        OnPostInitialize(firstTime);
    }

    /// <summary>Runs in every frame.</summary>
    public virtual void Update() { }

    public void Dispose() => OnDispose();

    protected abstract void OnPostInitialize(bool firstTime);

    protected virtual void OnDispose() { }
}
