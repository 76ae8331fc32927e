namespace GinRummy.Game;

/// <summary>The host at the door, the player's luggage, and what is in it.</summary>
sealed class MigrationView
{
    /// <summary>Seconds between two things that come out of the luggage.</summary>
    const float Pause = 1.3f;

    /// <summary>The texts about what comes along, in this order.</summary>
    static readonly string[] Goods = ["name", "chips", "cards"];

    readonly SceneObject welcome, player, words;
    readonly Label title, body, name;
    readonly AvatarViewInterface avatar;
    readonly Counter chips;
    readonly Image cards;
    readonly Spinner spinner;
    readonly Button main, link, other;
    readonly Dictionary<Button, System.Action> offers = [];
    readonly LocalizationService texts;
    readonly ITrackingService tracking;
    readonly IEventStreamDispatcher events;

    public MigrationView(SceneObject canvas, LocalizationService texts, ITrackingService tracking, IEventStreamDispatcher events)
    {
        (this.texts, this.tracking, this.events) = (texts, tracking, events);
        canvas.AddBackdrop(Look.Felt);
        canvas.AddPicture("table-ring", 480, 344).At(0, 190);
        welcome = canvas.Add("Welcome").Fill();
        welcome.AddPicture("AvatarBellhop", 210).At(-70, 190);
        welcome.AddPicture("RewardTier00_Medium", 170).At(95, 130);

        player = canvas.Add("Player").Fill();
        cards = player.Add<Image>("Cards").Size(118, 172).At(92, 240).Turned(-8).Hidden();
        avatar = player.AddAvatar(150);
        avatar.Object.At(0, 240);
        name = player.AddPlayersText("", Look.Title).Size(440, 44).At(0, 124);
        name.Fit = new(SingleLine: true, Shrinks: true);
        chips = player.AddCounter("ChipsSingle").At(0, 76).Hidden();

        words = canvas.Add<Image>("Words").Show(Look.Dialog).Size(470, 186).At(0, -75).Object;
        title = words.AddText("", Look.Title).Along(Edge.Top, 44, 24, margin: 24);
        body = words.AddText("", Look.Body with { Size = 19, LineHeight = 1.3f }).Fill(30, 72, 30, 20);
        title.Fit = new(SingleLine: true, Shrinks: true);
        body.Fit = new(Shrinks: true);
        spinner = canvas.AddSpinner().At(0, -230);
        main = canvas.AddButton("Main").Size(330, 74).At(Corner.Bottom, 0, 122);
        link = canvas.AddButton("Link", ButtonKind.Quiet).Size(290, 54).At(Corner.Bottom, 0, 112);
        other = canvas.AddButton("Other", ButtonKind.Quiet).Size(250, 54).At(Corner.Bottom, 0, 44);
        foreach (var button in new[] { main, link, other }) button.OnClick(() => offers[button]());
        foreach (var it in new[] { welcome, player, words, spinner.Object, main.Object, link.Object, other.Object }) it.Hidden();
    }

    /// <param name="canLink">The player can link an account during the move, to find everything again on another device.</param>
    public void ShowOffer(bool canLink)
    {
        Say("offer");
        Offer(main, "migration.copy", () => events.Enqueue(new MigrationCopyDataTriggeredAction()));
        Offer(other, "migration.skip", () => AskWhetherSure(canLink));
        if (!canLink) return;
        main.At(Corner.Bottom, 0, 186);
        Offer(link, "migration.link", () =>
            events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Migration)));
    }

    void AskWhetherSure(bool canLink)
    {
        Say("sure");
        Offer(main, "migration.sure.yes", () => events.Enqueue(new MigrationSkipAction()));
        Offer(other, "migration.sure.no", () =>
        {
            tracking.Track("Migration_Cancel_No_Migration", 1, null);
            ShowOffer(canLink);
        });
    }

    public void ShowWork(bool startsFresh)
    {
        Say(startsFresh ? "fresh" : "work");
        spinner.Hidden(false);
    }

    public void ShowPlayer(string playerName, ProfileUrls urls)
    {
        avatar.Show(urls);
        name.Text = playerName;
    }

    public void ShowNewStart() => ShowOutcome("new", isSkipped: true);

    /// <summary>Shows what came along, one thing after another. The player may go on before everything has been shown.</summary>
    public async Task ShowGoods(long balance, string? cardback)
    {
        ShowOutcome("name", isSkipped: false);
        await player.Stage.Delay(Pause);
        Write("chips");
        chips.Show(0).Hidden(false);
        _ = chips.CountTo(balance, 1);
        await player.Stage.Delay(Pause);
        if (string.IsNullOrEmpty(cardback)) return;
        cards.Show($"{cardback}|card-back").Hidden(false);
        Write("cards");
        (cards.Object.Opacity, cards.Object.Scale) = (0, new(0.6f));
        _ = cards.FadeTo(1, 0.15f);
        _ = cards.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        _ = avatar.Object.SlideXTo(-82, 0.3f).Ease(Easing.OutCubic);
    }

    void ShowOutcome(string text, bool isSkipped)
    {
        Say(text);
        welcome.Hidden();
        player.Hidden(false);
        Offer(main, "migration.done", () => events.Enqueue(new MigrationCloseAction(isSkipped)));
    }

    /// <summary>Shows a text without any buttons.</summary>
    void Say(string text)
    {
        foreach (var it in new[] { spinner.Object, main.Object, link.Object, other.Object }) it.Hidden();
        welcome.Hidden(false);
        words.Hidden(false);
        Write(text);
        main.At(Corner.Bottom, 0, 122);
    }

    void Write(string text)
    {
        if (Array.IndexOf(Goods, text) is >= 0 and var step) texts.SetLocaleData(LocaleDataKeys.MoverStep, $"index_{step}");
        title.SetText($"migration.{text}.title");
        body.SetText($"migration.{text}.body");
        (words.Opacity, words.Scale) = (0, new(0.94f));
        words.FadeTo(1, 0.2f);
        words.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
    }

    void Offer(Button button, string text, System.Action chosen)
    {
        button.SetText(text).Hidden(false);
        button.Object.IgnoreTaps();
        offers[button] = chosen;
    }
}
