namespace GinRummy.Game;

/// <summary>Loads the pictures for the home screen while the game is still starting, but doesn't wait long for those from the web.</summary>
sealed class PreloadHomeProcess(
    Stage stage, Dispatcher dispatcher, IEnumerable<IHomeTile> tiles, IEnumerable<IHomeShortcut> shortcuts, IEnumerable<IHomePages> pages)
{
    const float LongestLoad = 1;

    public async Task Execute()
    {
        var state = dispatcher.AppState;
        string?[] names =
        [
            .. HomeView.Cards,
            .. tiles.SelectMany(feature => feature.Find(state)).Select(item => item.Picture),
            .. shortcuts.Select(feature => feature.Find(state)?.Picture),
            .. pages.SelectMany(feature => feature.Find(state)).Select(page => page.Picture),
        ];
        await Task.WhenAny(stage.Delay(LongestLoad), Task.WhenAll(
        [
            .. names.OfType<string>().Where(stage.Pictures.Has).Select(stage.Pictures.Load),
            Task.Run(() => stage.Pictures.Prepare([HomeView.Night])),
        ]));
    }
}
