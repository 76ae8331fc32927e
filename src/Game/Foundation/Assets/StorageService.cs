namespace GinRummy.Game;

/// <summary>
/// Downloaded files, in the folder "bundles" of the player's data. Their names come from the network, so none may lead out of that folder.
/// </summary>
sealed class StorageService(Device device)
{
    readonly string data = device.DataFolder,
        bundles = Path.GetFullPath(Path.Combine(device.DataFolder, "bundles")) + Path.DirectorySeparatorChar;

    /// <exception cref="InvalidDataException">The path leads out of the folder.</exception>
    public string PathOf(string path)
    {
        var full = Path.GetFullPath(Path.Combine(data, path.Replace('\\', '/')));
        return full.StartsWith(bundles, StringComparison.Ordinal)
            ? full : throw new InvalidDataException($"\"{path}\" lies outside the folder for downloads");
    }

    public void Save(string path, ReadOnlySpan<byte> bytes)
    {
        var file = PathOf(path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        SafeFile.Write(file, bytes);
    }

    public bool Exists(string path) => File.Exists(PathOf(path));

    /// <summary>Null if there is no such file.</summary>
    public byte[]? Get(string path) => Exists(path) ? File.ReadAllBytes(PathOf(path)) : null;

    public string? GetText(string path) => Exists(path) ? File.ReadAllText(PathOf(path)) : null;
}
