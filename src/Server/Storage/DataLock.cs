namespace GinRummy.Server;

/// <summary>Lets only one server at a time use a data folder, and tells the others where it is.</summary>
sealed class DataLock : IDisposable
{
    readonly string file, addressFile, keyFile;
    FileStream? taken;

    public DataLock(string folder)
    {
        if (OperatingSystem.IsWindows()) Directory.CreateDirectory(folder);
        else Directory.CreateDirectory(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        (file, addressFile, keyFile) =
            (Path.Combine(folder, "server.lock"), Path.Combine(folder, "server.address"), Path.Combine(folder, "server.key"));
    }

    /// <summary>
    /// The address of the server that is using the folder, and the key by which others recognise it. Null while that server starts: they are
    /// written one after the other, so the key is stored with the address that it is for.
    /// </summary>
    public (string Address, string Key)? Server
    {
        get
        {
            try
            {
                var address = File.ReadAllText(addressFile);
                return File.ReadAllText(keyFile).Split(' ') is [var known, var key] && known == address ? (address, key) : null;
            }
            // Windows denies access to a file that is just being replaced.
            catch (Exception error) when (error is IOException or UnauthorizedAccessException) { return null; }
        }
        set
        {
            Retry.WhileInUse(() => File.WriteAllText(keyFile, $"{value!.Value.Address} {value.Value.Key}"));
            File.WriteAllText(addressFile + ".new", value!.Value.Address);
            Retry.WhileInUse(() => File.Move(addressFile + ".new", addressFile, overwrite: true));
        }
    }

    /// <summary>False: another program is using the folder.</summary>
    /// <exception cref="UnauthorizedAccessException">The folder can't be written to.</exception>
    public bool TryTake()
    {
        try
        {
            taken = new(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            Retry.WhileInUse(() => File.Delete(addressFile));
            return true;
        }
        catch (IOException error) when (taken == null && Disk.IsInUse(error)) { return false; }
        catch (Exception error) when (error is UnauthorizedAccessException || error is IOException other && !Disk.IsFull(other))
        {
            taken?.Dispose();
            taken = null;
            throw new UnauthorizedAccessException($"The folder {Path.GetDirectoryName(file)} isn't writable.", error);
        }
    }

    /// <summary>Releases the folder, if it was taken.</summary>
    public void Dispose()
    {
        if (taken == null) return;
        Retry.WhileInUse(() => File.Delete(addressFile));
        taken.Dispose();
        taken = null;
    }
}
