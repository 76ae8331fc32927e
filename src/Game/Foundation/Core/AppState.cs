using System.Runtime.InteropServices;

namespace GinRummy.Game;

/// <summary>
/// Everything that the game knows at this moment. Reducers and commands get copies; what a field refers to (lists, records) is shared by
/// all of them. Each feature declares its own fields beside its code.
/// </summary>
[StructLayout(LayoutKind.Auto)]
partial struct AppState;
