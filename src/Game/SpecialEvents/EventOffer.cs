namespace GinRummy.Game;

/// <summary>What the player can do in the event now, besides playing.</summary>
enum EventOffer { Nothing, Join, Save }

/// <summary>The way into a tower, or another heart for players who have lost them all.</summary>
sealed class EventOfferPanel
{
    public const float Height = 122;

    const float Seconds = 0.25f;

    readonly SceneObject panel;
    readonly Label note;
    readonly Button join, save, giveUp;
    readonly InventoryService inventory;
    readonly LocalizationService texts;

    string mode = "";
    EventOffer shown;
    Button? pressed;
    bool hasGivenUp;

    public EventOfferPanel(SceneObject canvas, InventoryService inventory, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.inventory, this.texts) = (inventory, texts);
        panel = canvas.Add<Image>("Offer").Show(Look.Menu).Size(500, Height)
            .At(Corner.Bottom, 0, BottomNavigationView.Height + 12).Object.Hidden();
        panel.Attach<TouchBlocker>();
        note = panel.AddText("", Look.OnTab).Along(Edge.Top, 24, 12, margin: 20);
        note.Fit = new(SingleLine: true, Shrinks: true);
        join = panel.AddButton("").Size(460, 64).At(Corner.Bottom, 0, 14)
            .OnClick(() => Press(join!, new SpecialEventJoinButtonAction(mode)));
        giveUp = panel.AddButton("specialEvent.save.deny", ButtonKind.Quiet).At(Corner.BottomLeft, 20, 14)
            .OnClick(() => Press(giveUp!, new SpecialEventRejoinButtonAction()));
        save = panel.AddButton("", ButtonKind.Gold).Size(278, 64).At(Corner.BottomRight, -20, 14)
            .OnClick(() => Press(save!, new SpecialEventSaveButtonAction(mode)));

        void Press(Button button, Action wish)
        {
            pressed = button;
            events.Enqueue(wish);
        }
    }

    public bool IsShown => panel.Active;

    /// <summary>Shows on the pressed button that the server is being asked, until the next offer is shown.</summary>
    /// <returns>Whether a button was pressed here.</returns>
    public bool SetBusy() => pressed?.SetBusy() != null;

    public void Show(SpecialEventMode its, EventOffer offer)
    {
        pressed?.SetBusy(false);
        hasGivenUp |= pressed == giveUp;
        pressed = null;
        mode = its.modeName;
        var wasShown = IsShown;
        panel.StopTweens();
        panel.Hidden(offer == EventOffer.Nothing).Shift = default;
        // The button that pays for the way back in appears where the player has just tapped to give up, perhaps more than once.
        if (offer != shown) panel.IgnoreTaps(hasGivenUp ? 1 : 0.5f);
        shown = offer;
        if (!IsShown) return;
        hasGivenUp = false;
        join.Hidden(offer != EventOffer.Join).Interactable = its.entryFeePurchasable != null || its.FindTicket(inventory) != null;
        // Not every tower sells hearts.
        var canSave = its.Climb?.purchasableForNewAttempt != null;
        save.Hidden(offer != EventOffer.Save || !canSave);
        giveUp.Hidden(offer != EventOffer.Save).Size(canSave ? 170 : 460, 64);
        join.SetText(texts.Say("specialEvent.join"));
        save.SetText(texts.Say("specialEvent.save"));
        note.SetText(texts.Say(offer == EventOffer.Join ? "specialEvent.join.note" : "specialEvent.save.note"));
        // The panel comes up from behind the bottom bar.
        if (!wasShown) panel.Stage.Tweens.Value(-Height, 0, Seconds, y => panel.Shift = new(0, y), panel).Ease(Easing.OutCubic);
    }
}
