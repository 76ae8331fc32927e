using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Xml.Linq;
using Microsoft.Build.Framework;
using Microsoft.Build.Utilities;

/// <summary>
/// Lists the work of others that a published game contains, with the licences that have to be handed on. This is a step of the build, and
/// no part of the game. Some packages bring the text of their licence. Others only name it; then the text is in this folder.
/// </summary>
public sealed class WriteNotices : Task
{
    const string Line = "--------------------------------------------------------------------------------";

    /// <summary>All files of the published game.</summary>
    [Required]
    public ITaskItem[] Files { get; set; }

    /// <summary>What a package or our program contains without saying so.</summary>
    [Required]
    public ITaskItem[] Works { get; set; }

    /// <summary>The folder in which everything is ours.</summary>
    [Required]
    public string Ours { get; set; }

    [Required]
    public string Texts { get; set; }

    [Required]
    public string Target { get; set; }

    public override bool Execute()
    {
        var files = Files.Select(file => file.GetMetadata("FullPath")).ToLookup(PackageOf);
        var notices = WorksIn("GinRummy.Desktop")
            .Concat(files.Where(package => package.Key != "").SelectMany(package => NoticesOf(package.Key, package)));
        // Packages that belong together often bring the same text.
        var parts = notices.ToLookup(notice => notice.Text, notice => notice.Name).Select(part =>
            $"{Line}\n{string.Join("\n", part.Distinct())}\n{Line}\n\n{part.Key}\n");
        var text = "Gin Rummy contains the work of others. These are their notices and licences.\n\n" + string.Join("\n", parts);
        if (Log.HasLoggedErrors) return false;
        Directory.CreateDirectory(Path.GetDirectoryName(Target));
        File.WriteAllText(Target, text);
        return true;
    }

    /// <summary>The folder of the package that a file comes from, or nothing if the file is ours.</summary>
    string PackageOf(string file)
    {
        for (var folder = Path.GetDirectoryName(file); folder != null; folder = Path.GetDirectoryName(folder))
            if (Directory.EnumerateFiles(folder, "*.nuspec").Any()) return folder;
        if (!file.StartsWith(Path.GetFullPath(Ours), StringComparison.OrdinalIgnoreCase)) Log.LogError($"Whose work is {file}?");
        return "";
    }

    IEnumerable<(string Name, string Text)> NoticesOf(string package, IEnumerable<string> files)
    {
        var about = XDocument.Load(Directory.EnumerateFiles(package, "*.nuspec").First()).Descendants()
            .Where(element => !element.HasElements).ToLookup(element => element.Name.LocalName, element => element.Value);
        string Read(string name) => about[name].FirstOrDefault();
        var (id, name) = (Read("id"), $"{Read("id")} {Read("version")}");
        yield return (name, FilesIn(package, "LICENSE").FirstOrDefault()
            ?? $"{Read("copyright") ?? "Copyright (c) " + Read("authors")}\n\n{TextOf(Read("license"), name)}");
        var others = FilesIn(package, "THIRD-PARTY", "THIRDPARTY", "NOTICE").Select(text => ("Contained in " + name, text))
            .Concat(WorksIn(id)).ToArray();
        foreach (var other in others) yield return other;
        if (others.Length == 0 && files.Any(file => file.Replace('\\', '/').Contains("/native/")))
            Log.LogError($"{name} contains a native library. Desktop.csproj has to say whose work that is.");
    }

    IEnumerable<(string Name, string Text)> WorksIn(string package) =>
        from work in Works
        where work.ItemSpec == package
        let name = work.GetMetadata("Name")
        select (name, $"{work.GetMetadata("Copyright")}\n\n{TextOf(work.GetMetadata("Licence"), name)}".Trim());

    string TextOf(string licence, string name)
    {
        if (licence == "") return "";
        var file = Path.Combine(Texts, licence + ".txt");
        if (File.Exists(file)) return Read(file);
        Log.LogError($"{name} has the licence \"{licence}\", whose text has to be added as {file}");
        return "";
    }

    static IEnumerable<string> FilesIn(string package, params string[] names) =>
        from file in Directory.EnumerateFiles(package)
        where names.Any(name => Path.GetFileName(file).StartsWith(name, StringComparison.OrdinalIgnoreCase))
        select Read(file);

    static string Read(string file) => File.ReadAllText(file).Replace("\r", "").Trim();
}
