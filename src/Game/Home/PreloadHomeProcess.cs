namespace GinRummy.Game;

/// <summary>
/// Reads the pictures that the player will see at home while the game still starts. Pictures that don't exist are skipped here.
/// </summary>
sealed class PreloadHomeProcess(
    Stage stage, Dispatcher dispatcher, IEnumerable<IHomeTile> tiles, IEnumerable<IHomeShortcut> shortcuts, IEnumerable<IHomePages> pages)
{
    public Task Execute()
    {
        var state = dispatcher.AppState;
        string?[] names =
        [
            .. HomeView.Cards,
            .. tiles.SelectMany(feature => feature.Find(state)).Select(item => item.Picture),
            .. shortcuts.Select(feature => feature.Find(state)?.Picture),
            .. pages.SelectMany(feature => feature.Find(state)).Select(page => page.Picture),
        ];
        return Task.WhenAll(names.OfType<string>().Where(stage.Pictures.Has).Select(stage.Pictures.Load));
    }
}
