namespace GinRummy.Game;

/// <summary>The store's question whether to pay.</summary>
sealed class LocalStorePopup : PopupScreen<LocalStoreView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<BackButtonAction, ClosePopupCommand>()
        .AddCommand<ClosePopupAction, LocalStoreCancelCommand>();
}

partial class PopupNames
{
    public const string LocalStore = "Popup_LocalStore";
}

sealed class LocalStoreView
{
    public LocalStoreView(SceneObject canvas, LocalStore store, Popup popup, VLBuildConfig build, LocalizationService texts)
    {
        canvas.Attach<InvitationPause>();
        var panel = canvas.AddDialog(400);
        panel.AddText("store.heading", Look.Note);
        panel.AddTitle(store.Offered?.title ?? "");
        panel.AddText(texts.DescribeStorePrice(store.Offered?.PriceText ?? ""), Look.Heading with { Colour = Look.Gold });
        panel.AddBody("store.body");
        var (cancel, buy) = panel.AddChoice("store.cancel", "store.buy");
        Answers(cancel, StoreAnswer.Cancel);
        Answers(buy, StoreAnswer.Buy);
        if (!build.IsForPlayers) Answers(panel.AddButton("store.fail", ButtonKind.Quiet), StoreAnswer.Fail);

        void Answers(Button button, StoreAnswer answer) => button.OnClick(() =>
        {
            store.Answer(answer);
            popup.Close();
        });
    }
}

/// <summary>Leaving without an answer counts as a no.</summary>
sealed class LocalStoreCancelCommand(LocalStore store) : ICommand<ClosePopupAction>
{
    public void Execute(AppState state, ClosePopupAction action) => store.Answer(StoreAnswer.Cancel);
}
