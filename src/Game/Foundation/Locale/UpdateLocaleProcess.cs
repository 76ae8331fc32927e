namespace GinRummy.Game;

/// <summary>Downloads the texts that have changed since this version of the game was made.</summary>
sealed class UpdateLocaleProcess(LocalizationService texts, MediaFiles media)
{
    /// <summary>Returns false as soon as a file can't be downloaded. The others are still used, even if they arrive later.</summary>
    /// <param name="urls">The files' paths on the media server.</param>
    public async Task<bool> Execute(IReadOnlyCollection<string>? urls, string mediaUrl)
    {
        if (urls == null)
        {
            Log.Warn("could not load locale error was urls not set");
            return false;
        }
        await foreach (var update in Task.WhenEach(urls.Select(Update)))
            if (!await update) return false;
        return true;

        async Task<bool> Update(string url)
        {
            try { texts.ParseAndUpdate(await media.Load(mediaUrl, url), "locale", url); }
            catch (HttpRequestException error)
            {
                Log.Warn("could not load locale error was " + error.Message);
                return false;
            }
            return true;
        }
    }
}

/// <summary>Paths of text files, below the media address.</summary>
sealed record LocaleConfig { public List<string> locales = []; }

partial record VelloranConfiguration { public LocaleConfig? locale_config; }

partial struct AppState { public List<string>? locales; }

sealed class LocaleConfigReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { locales = action.configuration.locale_config?.locales ?? state.locales };
}
