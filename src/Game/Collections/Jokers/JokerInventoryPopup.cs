namespace GinRummy.Game;

/// <summary>The player's jokers: how many, what they can do, and when they expire.</summary>
sealed class JokerInventoryPopup : PopupScreen<JokerInventoryView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowJokersCommand>()
        .AddCommand<CollectionsChangedAction, ShowJokersCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

sealed class ShowJokersCommand(JokerInventoryView view, CollectionsService collections) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Show(collections.jokers);
}

sealed class JokerInventoryView
{
    readonly JokerRow jokers;

    public JokerInventoryView(SceneObject canvas, Popup popup, CollectionsStyleService styles, LocalizationService texts)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("collections.jokerInventory.title");
        panel.AddBody("collections.jokerInventory.body");
        jokers = panel.AddCells(JokerRow.Width, JokerRow.Height).Attach(new JokerRow(styles, texts));
        jokers.Object.Interactable = false;
        panel.AddButton("collections.jokerInventory.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public void Show(List<JokerDTO> all) => jokers.Show(all);
}

/// <summary>Jokers side by side, each with its amount and its remaining time. Those that the player doesn't have are dimmed.</summary>
sealed class JokerRow(CollectionsStyleService styles, LocalizationService texts) : Component
{
    public const float Width = 120, Height = 176;

    /// <summary>Raised when the player taps a joker that they have.</summary>
    public Signal<JokerDTO> Tapped { get; } = new();

    /// <param name="chosen">The name of the joker to highlight.</param>
    public void Show(List<JokerDTO> jokers, string? chosen = null)
    {
        Object.DestroyChildren();
        foreach (var joker in jokers)
        {
            texts.Describe(joker);
            var isThere = joker.amount > 0;
            var button = Object.Add<Button>(joker.name).WithFeedback();
            var face = button.Face = button.Object.Add("Face").Fill();
            if (joker.name == chosen) face.Add<Image>("Chosen").Show(Look.TabLight).Fill();
            var picture = face.Add<Image>("Picture").Show(styles.GetJokerImage(joker.name)).Size(112, 112).At(Corner.Top, 0, -8);
            picture.Object.Opacity = isThere ? 1 : 0.3f;
            if (isThere)
            {
                picture.Object.AddBadge().At(Corner.TopRight, -12, 0).Show(texts.Say("collections.jokerInventory.item.amount"));
                face.AddCountdown($"collections.{joker.name}.expire.timer").At(Corner.Bottom, 0, 12).Show(joker.expireTs);
                button.OnClick(() => Tapped.Invoke(joker));
            }
            button.Object.Interactable = isThere;
        }
    }
}
