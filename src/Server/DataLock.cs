namespace GinRummy.Server;

/// <summary>Lets only one server at a time use a data folder, and tells the others where it is.</summary>
sealed class DataLock : IDisposable
{
    const int DiskFull = 28, DiskFullOnWindows = 112;

    readonly string file, addressFile;
    FileStream? taken;

    public DataLock(string folder)
    {
        if (OperatingSystem.IsWindows()) Directory.CreateDirectory(folder);
        else Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        (file, addressFile) = (Path.Combine(folder, "server.lock"), Path.Combine(folder, "server.address"));
    }

    /// <summary>Of the server that has the folder. None while it starts.</summary>
    public string? Address
    {
        get
        {
            try { return File.ReadAllText(addressFile); }
            catch (IOException) { return null; }
        }
        set
        {
            File.WriteAllText(addressFile + ".new", value);
            File.Move(addressFile + ".new", addressFile, overwrite: true);
        }
    }

    public bool TryTake()
    {
        try { taken = new(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
        catch (IOException error) when ((error.HResult & 0xFFFF) is not (DiskFull or DiskFullOnWindows)) { return false; }
        File.Delete(addressFile);
        return true;
    }

    /// <summary>Gives the folder back, if it was taken.</summary>
    public void Dispose()
    {
        if (taken == null) return;
        File.Delete(addressFile);
        taken.Dispose();
        taken = null;
    }
}
