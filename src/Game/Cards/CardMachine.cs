namespace GinRummy.Game;

/// <summary>The animations of a single card, in layers that play at the same time.</summary>
static class CardMachine
{
    /// <summary>The scale of a card that is lifted off the table.</summary>
    const float Lifted = 1.08f;

    /// <summary>The seconds that a lifted card takes to fall.</summary>
    public const float FallTime = 0.16f;

    /// <summary>Triggers of which only one is active at a time.</summary>
    public static readonly string[]
        Attention = ["card_reminder", "card_focus", "card_tutorial_highlight", "card_normal"], Group = ["GroupOff", "Group1", "Group2"];

    public static readonly Machine Table = new Machine("Basic Interactions")
        .Any("Deal", "deal")
        .Any("PickupHand", "pickupHand")
        .Any("PickupStock.CardPickupStock_Start", "pickupStock_start")
        .Any("PickupStock.CardPickupStock_Player_End", "pickupStock_end")
        .Any("PickupDiscardPile.CardPickupDiscardPile", "pickupDiscardPile")
        .Any("Sort.SortStart", "sort_start")
        .Any("Sort.SortEnd", "sort_end")
        .Any("Discard", "discard")
        .State("Rest")
        .State("Deal", new Clip(0.34f)
            .Scale("Body", Lifted).During(0, 0.14f).Scale("Body", 1).During(0.18f, 0.16f)
            .Fade("Lift", 0.8f).During(0, 0.1f).Fade("Lift", 0).During(0.2f, 0.14f)).Then("Rest")
        .State("PickupHand", Lift(0.18f).Sound("card-take"))
        .State("PickupStock.CardPickupStock_Start", Lift(0.18f).Sound("card-take"))
        .State("PickupStock.CardPickupStock_Player_End", new Clip(0.3f)
            .Scale("Body", 1.24f).During(0, 0.16f).Scale("Body", Lifted).During(0.16f, 0.14f).Ease(Easing.InOutSine))
        .State("PickupDiscardPile.CardPickupDiscardPile", Lift(0.2f).Sound("card-take"))
        .State("Sort.SortStart", Lift(0.12f))
        .State("Sort.SortEnd", Land()).Then("Rest")
        .State("Discard", Land().Sound("card-place", 0.1f)).Then("Rest")

        .Layer("Group")
        .Any("Off", "GroupOff").Any("Group1", "Group1").Any("Group2", "Group2")
        .State("Off", new Clip(0.15f).Fade("Group1", 0).Fade("Group2", 0))
        .State("Group1", new Clip(0.2f).Fade("Group1", 1).Fade("Group2", 0))
        .State("Group2", new Clip(0.2f).Fade("Group1", 0).Fade("Group2", 1))

        .Layer("Darkener")
        .State("Bright", new Clip(0.2f).Fade("Shade", 0)).Go("Dark", "card_darkened")
        .State("Dark", new Clip(0.2f).Fade("Shade", 1)).Go("Bright", "!card_darkened")

        .Layer("Disturb")
        .Any("UpLeft", "disturbUpLeft").Any("UpRight", "disturbUpRight")
        .State("Normal", new Clip(0.22f).Move("Tilt", 0, 0).Turn("Tilt", 0))
        .State("UpLeft", new Clip(0.15f).Move("Tilt", -4, 4).Turn("Tilt", 3)).Go("Normal", "!disturbUpLeft", "!disturbUpRight")
        .State("UpRight", new Clip(0.15f).Move("Tilt", 4, 4).Turn("Tilt", -3)).Go("Normal", "!disturbUpLeft", "!disturbUpRight")

        .Layer("Attention")
        .Any("CardReminder", "card_reminder").Any("CardFocus", "card_focus")
        .Any("CardTutorialHighlight", "card_tutorial_highlight").Any("Normal", "card_normal")
        .State("Normal", new Clip(0.15f).Fade("Glow", 0).Move("Body", 0, 0)).Go("Offered", "card_offered")
        .State("Offered", new Clip(0.2f).Fade("Glow", 0.6f).Move("Body", 0, 0)).Go("Normal", "!card_offered")
        .State("CardReminder", new Clip(0.4f)
            .Move("Body", 0, 10).During(0, 0.16f).Move("Body", 0, 0).During(0.16f, 0.24f).Ease(Easing.InQuad)
            .Fade("Glow", 1).During(0, 0.12f).Fade("Glow", 0.3f).During(0.2f, 0.2f)).Then("Normal")
        .State("CardFocus", new Clip(0.12f).Fade("Glow", 0.55f))
        .State("CardTutorialHighlight", new Clip(1.2f).Fade("Glow", 1).During(0, 0.6f).Fade("Glow", 0.35f).During(0.6f, 0.6f).Loop())

        .Layer("MeldLock")
        .Any("CardError", "card_error")
        .State("Free", new Clip(0.15f).Fade("Lock", 0)).Go("Locked", "meld_locked")
        .State("Locked", new Clip(0.2f).Fade("Lock", 1)).Go("Free", "!meld_locked")
        .State("CardError", Shake(0.36f, 5)).Then("Locked", "meld_locked").Then("Free");

    static Clip Lift(float seconds) => new Clip(seconds).Scale("Body", Lifted).Fade("Lift", 1);

    /// <summary>The card drops faster and faster.</summary>
    static Clip Land() => new Clip(FallTime).Scale("Body", 1).Ease(Easing.InQuad).Fade("Lift", 0).Ease(Easing.InQuad);

    static Clip Shake(float seconds, float degrees)
    {
        var clip = new Clip(seconds);
        for (var i = 0; i < 5; i++) clip.Turn("Body", i == 4 ? 0 : i % 2 == 0 ? degrees : -degrees).During(i * seconds / 5, seconds / 5);
        return clip.Sound("error");
    }

    static Clip Sound(this Clip clip, string name, float time = 0) => clip.Call(time, card => card.PlaySound(name));
}
