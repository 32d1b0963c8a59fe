using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Something that a coroutine can yield to wait for.</summary>
public interface ICoroutineWait
{
    bool IsDone { get; }

    /// <summary>Called when the coroutine ends while it is waiting.</summary>
    void Cancel();

    void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher);
}

/// <summary>A wait that receives the waiting coroutine and resumes it directly, instead of through a callback.</summary>
public interface ICoroutineWaitWithCRObject : ICoroutineWait
{
    void SetCoroutineObject(CustomCoroutine customCR);
}

/// <summary>Converts values that the kit itself does not support, such as the engine's yield instructions, to waits.</summary>
public interface ICoroutineAdapter : IDisposable
{
    /// <summary>Returns null for a value that this adapter does not convert.</summary>
    ICoroutineWait? Convert(object? src);
}
