namespace GinRummy.Game;

/// <summary>Adverts of our own, for systems without an advert network: a plain panel that can be closed after a moment.</summary>
sealed class HouseAdverts(Stage stage, Container game, Dispatcher dispatcher, IEventStreamDispatcher events) : IAdvertisingProvider
{
    const float Loading = 0.5f;
    const int Seconds = 5, Tips = 4;

    int shown;

    public void SetUserConsent(bool hasUserConsent) { }

    public async Task<AdInfo> Load(string adUnitId)
    {
        await stage.Delay(Loading);
        return new("tip", "house", adUnitId);
    }

    public async Task<bool> Show(string adUnitId, System.Action clicked)
    {
        var screen = stage.Overlay.Canvas.Add("Advert").Fill();
        screen.Attach<Context>().Use(game);
        var closed = new TaskCompletionSource<bool>();
        var left = Seconds;
        screen.AddBackdrop(Look.Night).Object.Attach<TouchBlocker>();
        screen.AddPicture("Logo", 220, 160).At(0, 110);
        screen.AddText("ads.house.title", Look.Title).Size(440, 44).At(0, -30);
        screen.AddText($"ads.house.tip{shown++ % Tips}", Look.Body).Size(400, 100).At(0, -106);
        var time = screen.AddPill($"{left}");
        time.Object.Parent!.At(Corner.TopLeft, 20, -20);
        screen.AddIconButton("Close").At(Corner.TopRight, -16, -16).OnClick(() => closed.TrySetResult(left <= 0));
        // An empty config on top keeps the back key from the screen below the advert.
        var keys = new DispatcherConfig(game, events);
        dispatcher.AddPopupConfig(keys);
        Tick();
        try
        {
            return await closed.Task;
        }
        finally
        {
            dispatcher.RemovePopupConfig(keys);
            screen.Destroy();
        }

        void Tick() => screen.After(1, () =>
        {
            time.SetText(--left > 0 ? $"{left}" : "ads.house.done");
            if (left > 0) Tick();
        });
    }
}
