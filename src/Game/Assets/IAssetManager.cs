namespace GinRummy.Game;

/// <summary>Finds pictures, templates and texts by name or web address: among the game's own, in downloaded bundles, or on the web.</summary>
interface IAssetManager
{
    /// <param name="timeout">In seconds.</param>
    Task<T> Get<T>(string identifier, float? timeout = null);
}
