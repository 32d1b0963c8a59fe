namespace Tallowmere.Backend;

/// <summary>Runs the local back end as a program of its own.</summary>
public static class Program
{
    public static void Main() { }
}
