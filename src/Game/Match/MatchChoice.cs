using System.Runtime.InteropServices;

namespace GinRummy.Game;

/// <summary>
/// The match that the player has chosen. Each way to a match makes a whole new one, so nothing of the last one is left over.
/// </summary>
[StructLayout(LayoutKind.Auto)]
partial record struct MatchChoice
{
    /// <summary>The rules.</summary>
    public GameVariant variant;

    /// <summary>Null: the match isn't for a table's stakes, but one in a tower, or with a friend.</summary>
    public TableConfigVo? table;

    /// <summary>The number of the tower, which may be 0; null: the match isn't in one.</summary>
    public int? tower;

    /// <summary>Whether the match is one between friends, and whether the player invited the friend.</summary>
    public bool isChallenge, isHost;

    /// <summary>Names the invitation that the player has accepted, or their own once the lobby has received it.</summary>
    public string? challengeId;

    /// <summary>"xpcp" for a match that follows another one; else null.</summary>
    public string? tableType;

    /// <summary>See <see cref="ResultFlowMatchType"/>.</summary>
    public string? startedFrom;

    /// <summary>The search starts at once, with the boosters that were chosen before.</summary>
    public bool skipsBoosters;

    /// <summary>The first game, against the teacher. The server knows nothing of it.</summary>
    public bool isLesson;

    public readonly bool IsTower => tower != null;

    /// <summary>The player has never played against anybody.</summary>
    public readonly bool IsFirst => startedFrom == ResultFlowMatchType.FTUEFirstGame;

    /// <summary>The text with the name of the table or tower. Friends don't sit at any of the tables.</summary>
    public readonly string? Place => IsTower ? "specialEvent.tab.label" : table == null ? null : $"tableName_{table.id}";
}

partial struct AppState { public MatchChoice match; }
