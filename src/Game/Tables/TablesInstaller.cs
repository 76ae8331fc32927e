namespace GinRummy.Game;

/// <summary>Where matches begin: the choice of a table.</summary>
static class TablesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<TablesScene>(SceneNames.TableSelection, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<MaxTrophyPopup>(PopupNames.MaxTrophy);
        bindings.Screen<TableInfoPopup>(PopupNames.TableInfo);
        bindings.Screen<OklahomaPopup>(PopupNames.Oklahoma);
        bindings.Screen<TablePurchasePopup>(PopupNames.PurchaseTable);
        bindings.Single<TablesService>();
        bindings.Single<TableStakes>();
        bindings.Single<TableReload>();
        bindings.Link("goto=table_selection", link => new GoToTableSelectionDeeplinkAction(link.arguments),
            [.. LinkScenes.Usual, .. LinkScenes.Albums]);
        bindings.Push("table_opened", _ => new ReloadTablesAction("xp"));
        bindings.Map(app => app
            .Add<UserDataReadyAction, TableSelectionReducer, SetTablesCommand>()
            .AddCommand<GameResultReadyAction, UpdateTablesCommand>()
            .Add<GoToTableSelectionDeeplinkAction, TableLinkReducer, FollowTableLinkCommand>()
            .AddCommand<SoftCurrencyPurchaseSuccessAction, ReloadTablesCommand>()
            .AddCommand<ReloadTablesAction, ReloadTablesCommand>()
            .AddCommand<RequestTableSelectionSceneAction, GoToTablesCommand>()
            .Add<OpenTableAction, OpenTableReducer, OpenTableCommand>()
            .AddCommand<RepeatTablesTourAction, RepeatTablesTourCommand>());
        bindings.Lesson(Lessons.tables, "ChipsSingle", null, new RepeatTablesTourAction());
        bindings.Lesson(Lessons.oklahoma, "cards/diamonds-seven", OnboardingFlag.Oklahoma, new OpenLessonAction(PopupNames.Oklahoma));
        bindings.MapHome(home => home
            .AddCommand<SceneReadyAction, OfferTableCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, OfferTableCommand>()
            .AddCommand<InventoryUpdateSuccessAction, OfferTableCommand>()
            .AddCommand<UserDataTakenAction, OfferTableCommand>()
            .AddCommand<TablesReloadedAction, OfferTableCommand>()
            .AddCommand<TablesReloadedAction, UpdateHomeSceneCommand>()
            .Add<SelectedGameModeUpdateAction, TablesReducer, OfferTableCommand>());
        bindings.Single<IHomeShortcut>(game => new VariantShortcut(GameVariant.Classic, game.Resolve<TableStakes>()));
        bindings.Single<IHomeShortcut>(game => new VariantShortcut(GameVariant.Quick, game.Resolve<TableStakes>()));
        bindings.Single<IHomeShortcut>(game => new VariantShortcut(GameVariant.Oklahoma, game.Resolve<TableStakes>()));
        bindings.Single<LeagueTableTile>();
        bindings.Template("LeagueTableTile", LeagueTableTile.Panel);
    }
}

partial class SceneNames { public const string TableSelection = "TableSelection"; }

partial class LocaleDataKeys
{
    // These values describe the table whose texts are currently being written.
    public const string
        TableId = "tableId",
        TableGameMode = "table.gameMode.state",
        EntryFeeForTable = "entryFeeForTable",
        PrizeForTable = "prizeForTable",
        TableCurrentTrophies = "tableCurrentTrophies",
        TableMaxTrophies = "tableMaxTrophies",
        TableTrophiesForWin = "tableTrophiesForWin",
        TableTrophiesForLoss = "tableTrophiesForLoss",
        TableUnlockLevel = "tableUnlockLevel",
        TableXpMultiplier = "tableXpMultiplier",
        TablePurchasePrice = "tablePurchasePrice",
        TablePurchaseCurrency = "tablePurchaseCurrency",
        FreeEntryFeeTicketCount = "tableStakes.freeEntryFeeTicketCount",
        ShowsTablePrize = "tableStakesPrizeEnabled",
        TableDivision = "tableStakes.leagueDivision",
        TablePackModifier = "tableSelection.collections.modifier.type",
        TableAddsToWinStreak = "winStreak.tableSelection.displayReward",
        TableWinStreakGain = "winStreak.tableSelection.displayableReward.amount",
        IsOnWinStreak = "tableStakes.isOnWinStreak";

    public const string
        TableEntry = "tableEntry",
        TablePrize = "tablePrize",
        HasTableTicket = "tableStakes.hasFreeEntryFeeTicket",
        PurchasedTable = "purchaseTablePopup.table",
        PurchasedTableEntry = "purchaseTablePopup.entry",
        PurchasedTableCount = "purchaseTablePopup.tableCount",
        PurchasedTablePrice = "purchaseTablePopup.price",
        PurchasedTableCurrency = "purchaseTablePopup.currency",
        CheaperKeyPrice = "purchaseTablePopup.keyPrice";
}
