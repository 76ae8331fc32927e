namespace GinRummy.Server;

/// <summary>Lets only one server at a time use a data folder, and tells the others where it is.</summary>
sealed class DataLock : IDisposable
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    readonly string file, addressFile;
    FileStream? taken;

    public DataLock(string folder)
    {
        if (OperatingSystem.IsWindows()) Directory.CreateDirectory(folder);
        else Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        (file, addressFile) = (Path.Combine(folder, "server.lock"), Path.Combine(folder, "server.address"));
    }

    public bool TryTake()
    {
        try { taken = new(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
        catch (IOException) { return false; }
        File.Delete(addressFile);
        return true;
    }

    public void WriteAddress(string address)
    {
        File.WriteAllText(addressFile + ".new", address);
        File.Move(addressFile + ".new", addressFile, overwrite: true);
    }

    /// <summary>The address of the server that has the folder. It may only just be starting.</summary>
    public async Task<string> ReadAddress()
    {
        for (var end = DateTime.UtcNow + Patience; ; await Task.Delay(20))
            try { return await File.ReadAllTextAsync(addressFile); }
            catch (IOException) when (DateTime.UtcNow < end) { }
    }

    public void Dispose()
    {
        if (taken == null) return;
        File.Delete(addressFile);
        taken.Dispose();
        taken = null;
    }
}
