using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.Rules.Runtime;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.Board;

/// <summary>The orb: a character that stands on a tile of its own, falls with it, and scrolls the board to its row.</summary>
public sealed class GNCOrb : Component
{
    public enum AnimState { IDLE, WALK_LEFT, WALK_RIGHT, FALL, WIN, LOSE }

    const float StepSeconds = 1, StaysAfterTheEnd = 3;

    // Set by the level's entity.
    public bool isFake;
    public bool fadeOnGameOver;
    public string symbol = "-";

    Animator? anim;
    GameState? gs;
    GameGridController? ggc;
    Tween? currentTweener;

    /// <summary>The animator of the orb's body: the first one below this object, unless another is set.</summary>
    public Animator? Anim { get => anim ??= Object.GetBelow<Animator>(); set => anim = value; }

    public void SetupFromJSON(string json) => FieldJson.Overwrite(this, json);

    protected override void OnStarted()
    {
        ggc = Scene.FindByTag("Grid")?.Get<GameGridController>();
        gs = GameState.GetGameState();
        if (isFake) return;
        Transform.LocalPosition = getHighestSymbolLocation();
        RegisterListeners();
    }

    protected override void OnDestroyed() => UnregisterListeners();

    public void RegisterListeners()
    {
        UnregisterListeners();
        if (gs is not null) gs.TileChanged += OnTileChanged;
    }

    public void UnregisterListeners()
    {
        if (gs is not null) gs.TileChanged -= OnTileChanged;
    }

    /// <summary>Returns the position of the topmost tile with the orb's symbol; zero if there is none.</summary>
    public Vector3 getHighestSymbolLocation()
    {
        for (var y = 0; y < gs!.sizeY; y++)
            for (var x = 0; x < gs.sizeX; x++)
            {
                if (gs.GetTile(x, y).GetCharacter() != symbol) continue;
                try { return gs.GetTile(x, y).GetSceneObject()!.Transform.LocalPosition; }
                catch (Exception)
                {
                    Log<GNCOrb>.Error(FormattableString.Invariant($"Error caught for {x}, {y}"));
                    throw;
                }
            }
        return Vector3.Zero;
    }

    void OnTileChanged(int x, int y, TileObject? prevTile, TileObject newTile)
    {
        if (newTile.GetCharacter() != symbol || prevTile is null) return;
        var (fromX, fromY) = prevTile.GetGridCoords();   // the two tiles were swapped, so the previous one is now where the orb's tile was
        var falls = fromY < y;
        if (falls) ggc?.ScrollToRow(y);
        KillCurrentTween();
        ChangeState(falls ? AnimState.FALL : fromX < x ? AnimState.WALK_RIGHT : fromX > x ? AnimState.WALK_LEFT : AnimState.IDLE);
        currentTweener = Transform.MoveLocalTo(newTile.GetSceneObject()!.Transform.LocalPosition, StepSeconds).Ease(Ease.Linear)
            .OnComplete(() => ChangeState(AnimState.IDLE));
    }

    public void ChangeState(AnimState targetAnimState)
    {
        Anim?.SetBool("MoveLeft", targetAnimState == AnimState.WALK_LEFT);
        Anim?.SetBool("MoveRight", targetAnimState == AnimState.WALK_RIGHT);
        Anim?.SetBool("Fall", targetAnimState == AnimState.FALL);
        if (targetAnimState == AnimState.WIN) Anim?.SetBool("GameOverWin", true);
        if (targetAnimState == AnimState.LOSE) Anim?.SetBool("GameOverLose", true);
    }

    public void KillCurrentTween() => currentTweener?.Kill();

    public void gameOver((int Won, bool, bool) parameters)
    {
        ChangeState(parameters.Won == 1 ? AnimState.WIN : AnimState.LOSE);
        if (fadeOnGameOver) new Sequence(this).AppendInterval(StaysAfterTheEnd).OnComplete(() => Object.SetActive(false));
    }
}
