namespace GinRummy.SelfPlay;

/// <summary>Opens the result of a made-up match, to see what it looks like.</summary>
/// <param name="words">What is special about it; see <see cref="MadeUpResultReducer"/>.</param>
sealed class MadeUpResult(Guest guest, string[] words)
{
    public async Task Show()
    {
        await guest.UntilOpen(SceneNames.HomeOnboarding, 100);
        guest.Game!.Resolve<DispatcherConfig>().AddReducer<MadeUpResultAction, MadeUpResultReducer>();
        // From a newcomer's first match, there is only the way home.
        if (!words.Contains("first")) guest.Game.Resolve<OnboardingService>().SetFTUEFinished();
        guest.Game.Resolve<IEventStreamDispatcher>().Enqueue(new MadeUpResultAction([.. words]));
        await guest.Stage.NextFrame();
        guest.Game.Resolve<SceneService>().Open(SceneNames.Result, addToHistory: false);
        await guest.UntilOpen(SceneNames.Result);
        AddButtons();
    }

    /// <summary>With these, somebody plays the opponent and the lobby.</summary>
    void AddButtons()
    {
        var (table, count) = (new LobbyContinuousPlayValue("some", "thing"), 0);
        Add("Wants a rematch", new LobbyContinuousPlayAcceptedAction(table));
        Add("Leaves", new LobbyContinuousPlayRefusedAction(table));
        Add("Rematch starts", new LobbyStartGameAction(new()));
        Add("Table is ready", new LobbyTableCreatedAction(new("user1", "user2")));
        Add("Both want one", new LobbyContinuousPlayAcceptedAction(table), new RematchAcceptedAction());
        Add("Friend declines", new LobbyDirectChallengeCanceledAction(new()));

        void Add(string text, params Game.Action[] happenings)
        {
            // They leave the rest of the result in sight.
            var button = guest.Stage.Overlay.Canvas.Add<Button>(text).Size(118, 30)
                .At(Corner.TopLeft, 4 + count % 3 * 122, -4 - count++ / 3 * 34);
            button.Object.Add<Shade>("Back").Fill();
            button.Object.AddText(text, Look.Note).Fill(4, 0, 4, 0).Fit = new(SingleLine: true, Shrinks: true);
            button.OnClick(() => Array.ForEach(happenings, guest.Game!.Resolve<IEventStreamDispatcher>().Enqueue));
        }
    }
}

sealed record MadeUpResultAction(HashSet<string> words) : Game.Action;

sealed class MadeUpResultReducer(TablesService tables, WinStreakService streak, InventoryService inventory) : IReducer<MadeUpResultAction>
{
    public AppState Reduce(AppState state, MadeUpResultAction action)
    {
        var isWon = !Is("lost");
        var (table, next) = (tables.tableList![0], tables.tableList[1]);
        state.match = new() { variant = GameVariant.Classic, table = Is("challenge") ? null : table, isChallenge = Is("challenge") };
        streak.Initialize(
            streak.config! with { currentProgress = Is("streak") ? 3 : 0, lastGameLost = !isWon, lastRewardedTier = Is("reward") ? 0 : 3 });

        state.gameState = new()
        {
            opponentProfile = new() { name = Is("longNames") ? "Maximiliane von und zu Hohenfels" : "Otis", avatarUrl = "DEFAULT:5" }
        };
        state.online = true;
        state.continuousPlayEnabled = Is("rematch");
        state.rematchWaitTimeout = 60;
        if (Is("poor")) state.softCurrencyBalance = state.hardCurrencyBalance = 0;
        if (Is("boosters")) state.booster = new(true, 2, false);
        state.previousUserXpData = new(2500, 3, 350);
        state.currentUserXpData = Is("level") ? new(3000, 4, 400) : new(2500, 3, 1500);
        state.gameOutcomes = new()
        {
            gameOutcome = isWon ? new(true, 104, 61) : new(false, 61, 104),
            currencyOutcome = Is("challenge") ? new() : new((int)table.entryFee, isWon ? (int)table.prize : 0),
            trophyOutcome = isWon ? new(4, 4) : Is("protected") ? new(0, -2, trophyProtection: true) : new(-2, -2),
            leaguesOutcome = Is("up") ? new(4, 6, "1", 2) : Is("down") ? new(8, 6, "1", 2) : Is("stays") ? new(6, 6, "1", 2) : null,
            firstGameOutcome = new(Is("refund") ? table.entryFee : 0),
            tableUpsellOutcome = Is("higher") ? new(table.id, next.id) : null,
            xpOutcome = new()
            {
                increments = Experience(isWon, action.words),
                status = new() { level = 4 },
                rewards = Is("level") ? [Rewards(action.words)] : [],
                chestUpgrades = Is("richerBoxes") ? [new(4, upgraded: true)] : [],
            },
        };
        return state;

        bool Is(string word) => action.words.Contains(word);
    }

    static XpOutcomeIncrements Experience(bool isWon, HashSet<string> words)
    {
        List<XpOutcomeIncrementsDetail> parts = [new(isWon ? "win" : "loss", "500")];
        if (words.Contains("today")) parts.Add(new("firstWinOfTheDay", "1000"));
        if (words.Contains("again")) parts.Add(new("consecutiveGame", "2000"));
        if (words.Contains("booster")) parts.Add(new("xpBoostMultiplier", "3000"));
        return new() { xp = parts.Sum(part => int.Parse(part.value)), detail = parts };
    }

    XpOutcomeReward Rewards(HashSet<string> words) => new()
    {
        level = 4,
        features = [.. new[] { "booster", "missions", "leagues", "clubs", "collections" }.Where(words.Contains)],
        consumables =
        [
            new("box_common", 2),
            .. words.Contains("cards") && inventory.GetInventoryItemsByType("cardBack").LastOrDefault() is { } cards
                ? [new Reward(cards.name, 1)] : Array.Empty<Reward>(),
        ],
        tables = [.. tables.tableList!.Where(table => table.IsLocked() && words.Contains("table")).Take(1)
            .Select(table => new XpOutcomeRewardTables(table.id))],
    };
}
