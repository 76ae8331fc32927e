namespace GinRummy.Engine;

/// <summary>
/// The files with certain extensions in the program's assets folder. A name finds its file even if its folder or extension is missing.
/// </summary>
public sealed class AssetFolder(params string[] endings)
{
    readonly Lazy<Dictionary<string, string>> files = new(() => Index(Path.Combine(AppContext.BaseDirectory, "assets"), endings));

    /// <summary>The names of all files, without folders and extensions.</summary>
    public IEnumerable<string> Names => files.Value.Values.Distinct().Select(file => Path.GetFileNameWithoutExtension(file));

    /// <summary>The path of a file, or null if there is no such file.</summary>
    public string? Find(string name) => files.Value.GetValueOrDefault(KeyOf(name, endings));

    /// <summary>The files by name. If two share a name, the one whose extension is listed first counts.</summary>
    static Dictionary<string, string> Index(string folder, string[] endings)
    {
        var files = new Dictionary<string, string>();
        if (!Directory.Exists(folder)) return files;
        var all = Directory.GetFiles(folder, "*", SearchOption.AllDirectories);
        Array.Sort(all, StringComparer.Ordinal);
        foreach (var ending in endings)
            foreach (var file in all)
            {
                if (!file.EndsWith(ending, StringComparison.OrdinalIgnoreCase)) continue;
                if (!files.TryAdd(KeyOf(Path.GetRelativePath(folder, file), endings), file))
                    EngineConsole.Warn($"{Path.GetRelativePath(AppContext.BaseDirectory, file)} isn't used: another file has its name.");
                files.TryAdd(KeyOf(Path.GetFileName(file), endings), file);
            }
        return files;
    }

    static string KeyOf(string name, string[] endings)
    {
        name = name.Replace('\\', '/').ToLowerInvariant();
        return Array.Find(endings, ending => name.EndsWith(ending, StringComparison.Ordinal)) is { } known ? name[..^known.Length] : name;
    }
}
