using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Text;

namespace GinRummy.Game;

/// <summary>
/// Only one window at a time shows a player's game. If the program is started again, the second one calls the first and ends: the first
/// comes to the front, and follows the link that the second was opened with.
/// </summary>
/// <param name="folder">Where the game keeps its files.</param>
public sealed class RunningGame(string folder) : IDisposable
{
    const PipeOptions Options = PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly;

    /// <summary>A game answers from its first picture on. On a slow machine, its start can keep it busy for seconds.</summary>
    static readonly TimeSpan LongestStart = TimeSpan.FromSeconds(5);

    readonly CancellationTokenSource end = new();
    Task listening = Task.CompletedTask;
    FileStream? taken;
    GameRoot? game;

    /// <summary>
    /// Lies in the folder, so that each has its own, whatever name leads there. Windows keeps pipes elsewhere, but takes any path as a name.
    /// </summary>
    string Pipe => Path.Combine(folder, "game.pipe");

    /// <summary>False: no other game is running, or it hangs. This one then opens a window.</summary>
    public bool TryShow(string? link)
    {
        for (var start = DateTime.UtcNow; !TryTake() && DateTime.UtcNow < start + LongestStart; Thread.Sleep(20))
            try
            {
                using var pipe = new NamedPipeClientStream(".", Pipe, PipeDirection.InOut, Options);
                pipe.Connect(0);
                // On Windows, only the program that the player has just started can bring a window to the front, or let others do so.
                if (OperatingSystem.IsWindows()) _ = AllowSetForegroundWindow(-1);
                pipe.Write(Encoding.UTF8.GetBytes(link + "\n"));
                var answer = pipe.ReadAsync(new byte[1]).AsTask();
                if (Task.WaitAny([answer], LongestStart) < 0) return false;
                // A game that is just closing doesn't answer, and then releases its files.
                if (answer is { IsCompletedSuccessfully: true, Result: 1 }) return true;
            }
            catch (Exception error) when (error is IOException or TimeoutException) { }
            // It can't be called, for example because another user has opened it.
            catch (Exception error) when (error is UnauthorizedAccessException or ArgumentException) { return false; }
        return false;
    }

    /// <summary>The system releases the file when the program ends, even if it crashes.</summary>
    bool TryTake()
    {
        try
        {
            Device.MakeFolder(folder);
            taken = SafeFile.Open(Path.Combine(folder, "game.lock"), FileMode.OpenOrCreate, FileShare.None);
        }
        catch (IOException error) when (SafeFile.IsInUse(error)) { return false; }
        // The game will tell the player what is wrong with the folder.
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
        return true;
    }

    [DllImport("user32")]
    static extern int AllowSetForegroundWindow(int process);

    /// <summary>From now on this game answers. When another player signs in, theirs takes its place.</summary>
    internal void Answer(GameRoot game)
    {
        this.game = game;
        if (taken == null || !listening.IsCompleted) return;
        listening = Task.Run(Listen);
        listening.Forget();
    }

    async Task Listen()
    {
        while (!end.IsCancellationRequested)
        {
            using var pipe = TryOpenPipe();
            if (pipe == null) return;
            try
            {
                await pipe.WaitForConnectionAsync(end.Token);
                using var caller = new StreamReader(pipe);
                var link = await caller.ReadLineAsync(end.Token);
                await Task.Run(() => game!.Stage.Context.Send(_ => game.Show(link).Forget(), null)).WaitAsync(LongestStart, end.Token);
                pipe.WriteByte(1);
            }
            // The caller has gone, or is another user.
            catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
            // This game is ending, or hangs.
            catch (Exception error) when (error is OperationCanceledException or TimeoutException) { }
        }
    }

    /// <summary>Null: the folder's path is too long for one. Each start then opens a window of its own.</summary>
    NamedPipeServerStream? TryOpenPipe()
    {
        // With a limit of one, Windows would refuse the next pipe until the last caller has closed its end, too.
        const int Most = NamedPipeServerStream.MaxAllowedServerInstances;
        try { return new(Pipe, PipeDirection.InOut, Most, PipeTransmissionMode.Byte, Options); }
        catch (ArgumentOutOfRangeException) { return null; }
    }

    public void Dispose()
    {
        end.Cancel();
        Task.WaitAny(listening);
        taken?.Dispose();
    }
}
