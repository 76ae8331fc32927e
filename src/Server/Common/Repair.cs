using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Server;

/// <summary>
/// What becomes of records that were damaged on the disk. They are taken from the copy. Without one, a record that can still be read stays
/// as it is, and any other begins anew when it is next needed.
/// </summary>
sealed class Repair
{
    readonly Row[] copies;

    public Repair(Row[] damaged, Row[] copies, Action<string> complain)
    {
        this.copies = copies;
        foreach (var row in damaged)
        {
            complain($"The {row.Kind} '{row.Key}' was damaged.");
            if (Mend(row) is { } whole) Mended.Add(whole);
            else IsPlayerLost |= row.Kind == nameof(Player);
        }
    }

    public List<Row> Mended { get; } = [];
    public bool IsPlayerLost { get; }

    Row? Mend(Row row) =>
        copies.FirstOrDefault(copy => (copy.Kind, copy.Key) == (row.Kind, row.Key) && copy.IsWhole)
            // The record itself is intact, but not its name.
            ?? copies.Select(copy => row with { Kind = copy.Kind, Key = copy.Key }).FirstOrDefault(renamed => renamed.IsIntact)
            ?? (row.CanBeRead ? row : null);
}

/// <summary>A record as it is stored.</summary>
sealed record Row(string Kind, string Key, byte[] Stored)
{
    public byte[] State => Seal.Open(Stored);
    public bool IsIntact => Seal.IsIntact(Kind, Key, Stored);

    /// <summary>Records of earlier versions have no checksum.</summary>
    public bool IsOld => !Seal.IsClosed(Stored) && CanBeRead;

    public bool IsWhole => IsIntact || IsOld;

    public bool CanBeRead
    {
        get
        {
            var type = typeof(Row).Assembly.GetType($"{typeof(Row).Namespace}.{Kind}") ?? typeof(JsonNode);
            try { return JsonSerializer.Deserialize(State, type, Json.Stored) != null; }
            catch (JsonException) { return false; }
        }
    }
}
