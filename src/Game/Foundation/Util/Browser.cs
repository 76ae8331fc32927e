namespace GinRummy.Game;

/// <summary>Shows pages of the web. Where none opens, the player gets the address.</summary>
sealed class Browser(Stage stage, LocalizationService texts)
{
    /// <param name="page">A whole address. Null: there is no such page.</param>
    public void Open(string? page)
    {
        if (string.IsNullOrEmpty(page) || Device.Open(page)) return;
        Log.Warn($"{page} can't be shown");
        stage.Window.Clipboard = page;
        // Above all scenes, since the popup that led here may close.
        stage.Overlay.Canvas.Tell(texts.Say("browser.none"));
    }
}
