using System.Net;
using System.Security.Cryptography;
using System.Text;
using SkiaSharp;

namespace GinRummy.Game.Tests;

/// <summary>Serves files under https://localhost, and remembers the requests.</summary>
sealed class FileServer : HttpMessageHandler
{
    public const string Url = "https://localhost";

    public Dictionary<string, byte[]> Files { get; } = [];
    public List<string> Requests { get; } = [];

    /// <summary>Answers wait until this has completed.</summary>
    public TaskCompletionSource? Gate { get; set; }

    public void Put(string path, string text) => Files[path] = Encoding.UTF8.GetBytes(text);

    /// <summary>Adds a bundle with its list of files, each with its correct digest.</summary>
    public void PutBundle(string path, params (string Name, byte[] Bytes)[] files)
    {
        foreach (var (name, bytes) in files) Files[$"{path}/{name}"] = bytes;
        Put($"{path}/config.xml",
            $"<bundle>{string.Concat(files.Select(file => $"""<file path="{file.Name}" md5="{Digest(file.Bytes)}" />"""))}</bundle>");
    }

    public static string Digest(byte[] bytes) => Convert.ToHexStringLower(MD5.HashData(bytes));

    public static byte[] Picture(int width, int height)
    {
        using var bitmap = new SKBitmap(width, height);
        bitmap.Erase(SKColors.Gold);
        return bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray();
    }

    /// <summary>Plays until a task has ended. Answers and files come from other threads, which don't use the test's clock.</summary>
    public static void Await(Task task, TestStage stage, double secondsPerFrame = 0.1)
    {
        for (var frames = 0; !task.IsCompleted; Thread.Sleep(1))
        {
            Assert.True(++frames < 20_000, "It takes too long");
            stage.Frame(secondsPerFrame);
        }
    }

    protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
    {
        var path = request.RequestUri!.AbsolutePath.TrimStart('/');
        Requests.Add(path);
        if (Gate is { } gate) await gate.Task.WaitAsync(cancellation);
        return Files.TryGetValue(path, out var bytes)
            ? new(HttpStatusCode.OK) { Content = new ByteArrayContent(bytes) }
            : new(HttpStatusCode.NotFound);
    }
}
