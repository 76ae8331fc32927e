namespace GinRummy.Game;

/// <summary>Explains the rules of a variant and what can be won, using one table as an example.</summary>
sealed class TableInfoPopup : PopupScreen<TableInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowTableInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string TableInfo = "Popup_TableInfo"; }

sealed class TableInfoView
{
    readonly Image variant;

    public TableInfoView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("tableStakes.info.title");
        variant = panel.AddPlace(84).Add<Image>("Variant").Size(84, 84);
        panel.AddBody("tableStakes.info.text1");
        panel.AddBody("tableStakes.info.text2");
        AddExample("Reward_Chips", "win");
        AddExample("StickerCry", "loss");
        AddExample("IconTrophySmall", "trophies");
        var (learn, close) = panel.AddChoice("lessons.open", "tableStakes.info.button");
        learn.OnClick(() => events.Enqueue(new OpenTutorialAction()));
        close.OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
        panel.AddHelpButton().OnClick(popup.Close);

        void AddExample(string picture, string key) => panel.AddTopic(picture, $"tableStakes.info.{key}.title", $"tableStakes.info.{key}");
    }

    public void Show(GameVariant mode) => variant.Show(VariantShortcut.PictureOf(mode));
}

sealed class ShowTableInfoCommand(SceneObject canvas, TableInfoView view, Popup popup, TablesService tables, TableStakes stakes,
    LocalizationService texts, ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        // The texts say which table is the example, by its position among all tables. It may not be there in this variant.
        _ = int.TryParse(texts.LocalizeString("tableStakes.info.tableId"), out var place);
        var (wanted, offered) = (tables.tableList?.ElementAtOrDefault(place), stakes.Of(state, state.selectedGameMode));
        if ((offered.Find(stake => stake.table == wanted) ?? offered.FirstOrDefault()) is not { } example)
        {
            popup.Close();
            return;
        }
        example.Describe(texts);
        canvas.WriteOnce(texts);
        view.Show(state.selectedGameMode);
        tracking.Track("Open_Info", 1, new() { ["feature"] = "game_modes" });
    }
}
