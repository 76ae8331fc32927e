namespace GinRummy.Game;

/// <summary>
/// Loads everything that the first screen needs: first the player's document, then, in parallel, what the document refers to. Each
/// completed step moves the loading bar.
/// </summary>
sealed class SetupAppProcess(
    CheckAppVersionProcess version, LoadUserDataProcess userData, UpdateLocaleProcess locale, InitializeAssetManagerProcess assets,
    CheckLinkedAccountProcess linkedAccount, PreloadShopAssetsProcess shopAssets, PreloadHomeProcess home,
    ShopService shop, DeeplinkDispatcher links, LoadingProgressService progress, Dispatcher dispatcher,
    DispatcherConfig boot, IEventStreamDispatcher events)
{
    /// <summary>Ends with an <see cref="AppSetupProcessCompleteAction"/> or an <see cref="AppSetupFailedAction"/>.</summary>
    public async Task Execute()
    {
        var error = await Prepare();
        // The link that the game was opened with may decide which screen comes first.
        if (error == null) links.Initialize();
        events.Enqueue(error == null ? new AppSetupProcessCompleteAction() : new AppSetupFailedAction(error.Value));
    }

    async Task<BootError?> Prepare()
    {
        if (dispatcher.AppState.appVersionStatus == VersionStatus.AppTooOld) return BootError.InvalidVersion;
        if (await version.Execute() == VersionStatus.AppTooOld) return BootError.InvalidVersion;
        progress.StepComplete();

        // Loading the document also requests the prices. They may arrive before it is loaded, so start listening first.
        var prices = boot.Next<PaymentDataReadyAction>();
        if (!await userData.Execute()) return BootError.LoadingUserDataFailed;
        progress.StepComplete();

        var state = dispatcher.AppState;
        var media = state.urls?.media ?? "";
        var assetsReady =
            Vital(assets.Execute(media, state.assetManagerConfigUrl ?? "", progress.StepComplete), BootError.AssetManagerInitializeFailed);
        Task<BootError?>[] steps =
        [
            Vital(locale.Execute(state.locales, media), BootError.UpdatingLocaleFailed),
            WithAssets(linkedAccount.Execute),
            Extra(home.Execute()),
            WithAssets(PreloadShop),
            Extra(prices),
        ];
        await foreach (var step in Task.WhenEach(steps))
        {
            if (await step is { } error) return error;
            progress.StepComplete();
        }
        return null;

        async Task<BootError?> WithAssets(Func<Task> step) => await assetsReady ?? await Extra(step());

        async Task PreloadShop()
        {
            await prices;
            try { await shopAssets.Execute(shop.shopConfig); }
            catch
            {
                Log.Warn("failed preloading of shop assets");
                throw;
            }
        }
    }

    /// <summary>A step without which the game doesn't start.</summary>
    static async Task<BootError?> Vital(Task<bool> step, BootError error)
    {
        try { return await step ? null : error; }
        catch (Exception unexpected)
        {
            Log.Error(unexpected.ToString());
            return error;
        }
    }

    /// <summary>A step that the game waits for, but can start without if it fails.</summary>
    static async Task<BootError?> Extra(Task step)
    {
        try { await step; }
        catch (Exception error) { error.Log(); }
        return null;
    }
}
