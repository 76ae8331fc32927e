namespace GinRummy.Game;

/// <summary>
/// The id by which the servers know this installation, and so the player. It has a file of its own, which is created once, so that the
/// player keeps their identity whatever happens to the settings.
/// </summary>
sealed class ClientId(Device device, Preferences preferences)
{
    /// <summary>Earlier versions kept it among the settings.</summary>
    const string FormerKey = "clientId";

    readonly string file = Path.Combine(device.DataFolder, "client-id");

    public bool IsKnown => File.Exists(file) || preferences.Has(FormerKey);

    /// <summary>The id, which is created when it is first needed.</summary>
    /// <exception cref="InvalidDataException">There is one, but it can't be read any more.</exception>
    public string Value => field ??= Read() is { Length: > 0 } known ? known : throw Damaged(file);

    /// <summary>Makes a tester another player from the next start on. If the id is blank, this is a new player.</summary>
    public void ReplaceAtNextStart(string id)
    {
        preferences.Delete(FormerKey);
        if (string.IsNullOrWhiteSpace(id)) File.Delete(file);
        else SafeFile.Write(file, id.Trim());
    }

    /// <summary>A damaged disk may return zeros. Taken for an id, they would be the same for everybody.</summary>
    string Read() => SafeFile.ReadOrMake(file, Make).Replace("\0", "").Trim();

    string Make() =>
        preferences.GetText(FormerKey) is { Length: > 0 } former ? former
        : preferences.IsDamaged ? throw Damaged("preferences.json")
        : Guid.NewGuid().ToString();

    InvalidDataException Damaged(string name) => new($"{Path.Combine(device.DataFolder, name)} is damaged.");
}
