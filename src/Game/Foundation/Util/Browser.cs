namespace GinRummy.Game;

/// <summary>Shows pages of the web. Where none opens, the player gets the address.</summary>
sealed class Browser(Stage stage, Toasts toasts)
{
    /// <param name="page">A whole address. Null: there is no such page.</param>
    public void Open(string? page)
    {
        if (string.IsNullOrEmpty(page) || Device.Open(page)) return;
        Log.Warn($"{page} can't be shown");
        stage.Window.Clipboard = page;
        toasts.Tell("browser.none");
    }
}
