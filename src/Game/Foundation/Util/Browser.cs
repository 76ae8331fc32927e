namespace GinRummy.Game;

/// <summary>Opens web pages. If that isn't possible, the player gets the address.</summary>
sealed class Browser(Stage stage, Toasts toasts)
{
    /// <param name="page">A full address; null if there is no such page.</param>
    public void Open(string? page)
    {
        if (string.IsNullOrEmpty(page) || Device.Open(page)) return;
        Log.Warn($"{page} can't be opened in a browser");
        stage.Window.Clipboard = page;
        toasts.Tell("browser.none");
    }
}
