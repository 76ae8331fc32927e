using System.Diagnostics;

namespace GinRummy.CardRoom;

/// <summary>The server as a separate program.</summary>
sealed class ServerProcess : IDisposable
{
    static int nextPort = 5110;

    readonly Process process;

    ServerProcess(string data, string[] options)
    {
        var server = Path.Combine(AppContext.BaseDirectory, "GinRummy.Server");
        process = Process.Start(new ProcessStartInfo(server, [$"{Port}", .. options])
        {
            Environment = { ["XDG_DATA_HOME"] = data },
            RedirectStandardOutput = true,
        })!;
    }

    public int Port { get; } = nextPort++;

    public TimeSpan Busy
    {
        get
        {
            process.Refresh();
            return process.TotalProcessorTime;
        }
    }

    public long Megabytes => process.WorkingSet64 / 1024 / 1024;

    public static async Task<ServerProcess> Start(string data, params string[] options)
    {
        var server = new ServerProcess(data, options);
        server.process.OutputDataReceived += (_, _) => { };
        server.process.BeginOutputReadLine();
        using var http = new HttpClient();
        while (true)
            try
            {
                await http.PostAsync(new Uri($"http://127.0.0.1:{server.Port}/backstage/crowd?guests=1000"), null);
                return server;
            }
            catch (HttpRequestException) when (!server.process.HasExited) { await Task.Delay(1); }
    }

    /// <summary>Lets the server finish its work, and returns its exit code.</summary>
    public async Task<int> Stop()
    {
        Process.Start("kill", [$"{process.Id}"]).Dispose();
        await process.WaitForExitAsync();
        return process.ExitCode;
    }

    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
    }

    public void Dispose()
    {
        if (!process.HasExited) Kill();
        process.Dispose();
    }
}
