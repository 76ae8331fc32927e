namespace GinRummy.Engine;

/// <summary>
/// How the player has left the window. This is in a small file of its own, since the window opens before anything has time to read the
/// preferences.
/// </summary>
/// <param name="Width">In the system's units, like the height. Both are 0 if they aren't known.</param>
readonly record struct WindowShape(int Width, int Height, bool IsMaximised)
{
    public static WindowShape Read(string file)
    {
        try
        {
            if (File.Exists(file) && File.ReadAllText(file).Split(' ') is [var width, var height, var isMaximised])
                return new(Number(width), Number(height), isMaximised == bool.TrueString);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
        return default;

        static int Number(string text) => int.TryParse(text, out var number) ? number : 0;
    }

    /// <summary>If that fails, the next window opens as this one did.</summary>
    public void Write(string file)
    {
        try { File.WriteAllText(file, $"{Width} {Height} {IsMaximised}"); }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
    }
}
