using System.Runtime.InteropServices;

namespace GinRummy.Game;

/// <summary>
/// All that the game knows at this moment. Reducers and commands get copies; what a field refers to (lists, records) is shared by
/// all of them. Each feature declares its own fields beside its code.
/// </summary>
[StructLayout(LayoutKind.Auto)]
partial struct AppState
{
    public string? version;
    public VersionStatus appVersionStatus;

    public bool online;

    /// <summary>Whether the player is told of a lost network. Not before the start is over.</summary>
    public bool monitorOnlineState;
}

/// <summary>What the servers think of this version of the game.</summary>
enum VersionStatus { Undefined, Valid, UnkownDevice, AppTooOld, StatusCheckError, Maintenance, NotMarkedToCheck, Unknown }
