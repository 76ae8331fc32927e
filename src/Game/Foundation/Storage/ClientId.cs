namespace GinRummy.Game;

/// <summary>
/// The id by which the servers know this installation, and so the player. It has a file of its own, which is created once, so that the
/// player keeps their identity whatever happens to the settings.
/// </summary>
sealed class ClientId(Device device)
{
    readonly SureText stored = new(Path.Combine(device.DataFolder, "client-id"));

    public bool IsKnown => stored.Exists;

    /// <summary>The id, which is created when it is first needed.</summary>
    /// <exception cref="InvalidDataException">There is one, but it can't be read any more.</exception>
    public string Value => field ??= stored.ReadOrMake(() => Guid.NewGuid().ToString()) is { Length: > 0 } known ? known
        : throw new InvalidDataException($"{Path.Combine(device.DataFolder, "client-id")} is damaged.");

    /// <summary>Makes a tester another player from the next start on. If the id is blank, this is a new player.</summary>
    public void ReplaceAtNextStart(string id)
    {
        if (string.IsNullOrWhiteSpace(id)) stored.Delete();
        else stored.Write(id.Trim());
    }
}
