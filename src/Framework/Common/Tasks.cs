using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

public static class Tasks
{
    /// <summary>For a task that nobody awaits: its failure is logged. A cancelled task hasn't failed.</summary>
    public static void Forget(this Task task, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        _ = Watch();

        async Task Watch()
        {
            try { await task; }
            catch (OperationCanceledException) { }
            catch (Exception error) { Log.Error(error.ToString(), file, line); }
        }
    }
}
