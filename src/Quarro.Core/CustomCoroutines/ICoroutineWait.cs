using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Something that a routine can yield to wait for.</summary>
public interface ICoroutineWait
{
    bool IsDone { get; }

    /// <summary>The routine has ended without waiting further.</summary>
    void Cancel();

    void NotifyWhenDone(Action callback, ThreadDispatcherBase threadDispatcher);
}

/// <summary>A wait that resumes the routine itself, in place of calling back.</summary>
public interface ICoroutineWaitWithCRObject : ICoroutineWait
{
    void SetCoroutineObject(CustomCoroutine customCR);
}

/// <summary>Lets routines yield what the kit does not know, such as the waits of an engine.</summary>
public interface ICoroutineAdapter : IDisposable
{
    /// <summary>Null for values that are none of its business.</summary>
    ICoroutineWait? Convert(object? src);
}
