using System.Reflection;

namespace GinRummy.Game;

/// <summary>
/// A value that the game remembers from one start to the next: a flag, a number, a text or an enum value. Features declare theirs as static
/// fields, and read and write them with <see cref="ILocalStorage"/>.
/// </summary>
/// <param name="Key">The name of the value in players' files, which is why it can't change.</param>
/// <param name="AtFirst">The value until it is set.</param>
sealed record Setting<T>(string Key, T? AtFirst = default) : Setting(Key)
{
    /// <summary>Whether the value is encrypted in its file.</summary>
    public bool IsSecret { get; init; }
}

abstract record Setting(string Key)
{
    /// <summary>Whether the value is about the player, and not about the device or how it is used. The next player begins without it.</summary>
    public bool IsPlayers { get; init; }

    /// <summary>The settings of all features.</summary>
    public static IEnumerable<Setting> All =>
        from type in typeof(Setting).Assembly.GetTypes()
        from member in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
        where member.FieldType.IsSubclassOf(typeof(Setting))
        select (Setting)member.GetValue(null)!;
}
