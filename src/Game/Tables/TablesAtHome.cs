using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Shows the table that suits the player on the home screen, with its prize and a button that leads there.</summary>
sealed class OfferTableCommand(TableStakes stakes, TablesService tables, LocalizationService texts, SceneService scenes)
    : ICommand<Action>, ICommand<SelectedGameModeUpdateAction>
{
    /// <summary>The player has come home, or may have got chips, a ticket, or another table.</summary>
    public void Execute(AppState state, Action action)
    {
        stakes.ChooseForPlayer(state);
        texts.Describe(stakes.FindMode(state));
        tables.Describe(tables.Find(tables.selectedTableId), texts);
    }

    public void Execute(AppState state, SelectedGameModeUpdateAction action) => scenes.Open(SceneNames.TableSelection);
}

/// <summary>Leads to the tables. Many pages have a button for it.</summary>
sealed class GoToTablesCommand(SceneService scenes) : ICommand<RequestTableSelectionSceneAction>
{
    public void Execute(AppState state, RequestTableSelectionSceneAction action) => scenes.Open(SceneNames.TableSelection);
}

/// <summary>Leads to the tables of one variant.</summary>
sealed class VariantShortcut(GameVariant mode, TableStakes stakes) : IHomeShortcut
{
    public string Name => PictureOf(mode);

    public static string PictureOf(GameVariant mode) => GameMode.Displayed(mode) switch
    {
        GameMode.Quick => "GameQuick",
        GameMode.Oklahoma => "GameOklahoma",
        _ => "GameClassic",
    };

    public HomeItem? Find(AppState state) => state.gameModes?.Contains(mode) == true && stakes.Has(mode)
        ? new(Name, $"tableStakes.tab.{(string?)mode}", $"home.variant.{(string?)mode}", new SelectedGameModeUpdateAction(mode))
        : null;
}

/// <summary>A league table that is open for only a few days.</summary>
sealed class LeagueTableTile(TablesService tables, StyleService styles, LocalizationService texts,
    IServerTimeService serverTime) : IHomeTile
{
    static readonly Picture Crimson = Shapes.Panel(22, SKColor.Parse("#8A3048"), SKColor.Parse("#4A172C"), Look.Gold.WithAlpha(150));

    /// <summary>The colours of the table itself.</summary>
    public static readonly ViewTemplate Panel = parent => parent.Add<Image>("Panel").Show(Crimson).Fill().Object;

    public HomeTileOrder Place => HomeTileOrder.LeagueTable;

    public IEnumerable<HomeItem> Find(AppState state)
    {
        var now = serverTime.Now;
        if (Array.Find(tables.tableList ?? [], table => table.leagueEventTable && table.IsOffered(state.selectedGameMode, now))
            is not { } table) yield break;
        texts.SetLocaleData(LocaleDataKeys.LeagueTablePrize, table.prize);
        var badge = $"{styles.GetLeagueTableBadge(state.league?.divisionId)}|IconTrophySmall";
        yield return new(badge, "home.leagueTable.title",
            table.possibleCollectionPacks.Count > 0 ? "home.leagueTable.packs" : "home.leagueTable.note",
            new RequestTableSelectionSceneAction())
        {
            EndTs = table.expireTs, EndText = LocaleDataKeys.LeagueTableEnd, Shines = true,
            Template = styles.Current.home?.leagueEventTablePrefabUrl,
        };
    }
}

partial class LocaleDataKeys
{
    public const string
        LeagueTablePrize = "leagueEventTable.chips.prize",
        LeagueTableEnd = "table.leagueEvent.expire.timer";
}
