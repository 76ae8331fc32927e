namespace GinRummy.Game;

/// <summary>
/// The id by which the servers know this installation, and so the player. It has a file of its own, which is created once, so that the
/// player keeps their identity whatever happens to the settings.
/// </summary>
sealed class ClientId(Device device, Preferences preferences)
{
    /// <summary>Earlier versions kept it among the settings.</summary>
    const string FormerKey = "clientId";

    readonly SureText stored = new(Path.Combine(device.DataFolder, "client-id"));

    public bool IsKnown => stored.Exists || preferences.Has(FormerKey);

    /// <summary>The id, which is created when it is first needed.</summary>
    /// <exception cref="InvalidDataException">There is one, but it can't be read any more.</exception>
    public string Value => field ??= stored.ReadOrMake(Make) is { Length: > 0 } known ? known : throw Damaged("client-id");

    /// <summary>Makes a tester another player from the next start on. If the id is blank, this is a new player.</summary>
    public void ReplaceAtNextStart(string id)
    {
        preferences.Delete(FormerKey);
        if (string.IsNullOrWhiteSpace(id)) stored.Delete();
        else stored.Write(id.Trim());
    }

    string Make() =>
        preferences.GetText(FormerKey) is { Length: > 0 } former ? former
        : preferences.IsDamaged ? throw Damaged("preferences.json")
        : Guid.NewGuid().ToString();

    InvalidDataException Damaged(string name) => new($"{Path.Combine(device.DataFolder, name)} is damaged.");
}
