using System.Net.WebSockets;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Something that a player's client is told without asking.</summary>
sealed record Push(int Id, string Type, string Key, JsonNode? Value);

partial class Player
{
    const int MaxUnseen = 200;

    /// <summary>The number of the latest push.</summary>
    [JsonPropertyName("lastMessage")] public int LastPush { get; set; }

    /// <summary>What the client hasn't acknowledged yet, oldest first.</summary>
    public List<Push> Unseen { get; set; } = [];

    public Push AddPush(string type, string key, object? value)
    {
        var push = new Push(++LastPush, type, key, JsonSerializer.SerializeToNode(value, Json.Options));
        Unseen.Add(push);
        if (Unseen.Count > MaxUnseen) Unseen.RemoveAt(0);
        return push;
    }
}

/// <summary>
/// Brings pushes to the players. They are numbered for each player, across connections and restarts, and kept until the client
/// acknowledges them, so that it can ask for what it missed while disconnected. A client that has just started doesn't ask for old ones and
/// isn't sent any: what happened before is in the player's document.
/// </summary>
sealed class Pushes(World world)
{
    const int MaxComplaints = 3, MaxNonsense = 20;

    readonly List<(long Player, Connection Connection)> listeners = [];

    /// <summary>To be called in a transaction.</summary>
    public void Send(Player player, string key, object? value, string type = "notification")
    {
        var push = player.AddPush(type, key, value);
        foreach (var (listener, connection) in listeners)
            if (listener == player.Id) Send(connection, push);
    }

    /// <summary>Tells everybody who is connected now, and nobody later.</summary>
    public void Announce(string key)
    {
        foreach (var (_, connection) in listeners) Send(connection, new(0, "notification", key, null));
    }

    public bool Reaches(Player player) => listeners.Exists(listener => listener.Player == player.Id);

    /// <summary>The address at which a player's client reaches us; null if they aren't connected.</summary>
    public HostString? HostOf(Player player) => listeners.FindLast(listener => listener.Player == player.Id).Connection?.Request.Host;

    /// <summary>All players who are connected.</summary>
    public long[] Listeners => [.. listeners.Select(listener => listener.Player).Distinct()];

    public void Map(Routes routes) => routes.Socket(
        Routes.Notifications + "/{device}",
        begin: (player, connection) => listeners.Add((player.Id, connection)),
        Receive,
        end: connection => listeners.RemoveAll(listener => listener.Connection == connection));

    void Receive(Player player, Connection connection, string text)
    {
        Reply? reply = null;
        try { reply = JsonSerializer.Deserialize<Reply>(text, Json.Options); }
        catch (JsonException) { }
        switch (reply)
        {
            case { Key: "ack", Value.Id: var id }:
                player.Unseen.RemoveAll(unseen => unseen.Id == id);
                break;
            case { Key: "replay" }:
                foreach (var unseen in player.Unseen) Send(connection, unseen);
                break;
            default:
                if (connection.Nonsense++ < MaxComplaints)
                    world.Log.Error(
                        $"A client sent an unknown message to its notification socket: {text[..Math.Min(text.Length, 200)]}");
                if (connection.Nonsense == MaxNonsense) connection.Close(WebSocketCloseStatus.PolicyViolation, "Nobody understands you");
                break;
        }
    }

    sealed record Reply(string? Key, Receipt? Value);

    sealed record Receipt(int Id);

    static void Send(Connection connection, Push push) => connection.Send(JsonSerializer.Serialize(push, Json.Options));
}
