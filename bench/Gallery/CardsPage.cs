using System.Numerics;

namespace GinRummy.Gallery;

/// <summary>A hand of cards to drag around, and a deck that flies from place to place.</summary>
static class CardsPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Cards", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);
        page.Add<Label>("Note").Write("Drag them, tap them, or hold one down", Look.Note).Size(500, 20).At(Corner.Top, 0, -76);
        for (var i = 0; i < 10; i++)
        {
            var card = page.Add<Image>($"Card {i}").Show(CardPictures.Faces[i * 5 % 52]).Size(96, 140)
                .At((i - 4.5f) * 42, -230 - (i - 4.5f) * (i - 4.5f) * 2.2f);
            card.Turned((4.5f - i) * 2.4f).Object.Attach<Draggable>();
        }

        var deck = page.Add("Deck").At(0, 110).Size(1, 1);
        for (var i = 0; i < 18; i++) deck.Add<Image>("Card").Show(CardPictures.Faces[i * 3 % 52]).Size(96, 140).At(0, i * 0.5f);
        ShowTop(deck, 4);
        page.AddButton("Deal").OnClick(() => Deal(deck)).At(-112, -60);
        page.AddButton("Collect", ButtonKind.Gold).OnClick(() => Collect(deck)).At(112, -60);
    }

    static void Deal(SceneObject deck)
    {
        deck.PlaySound("shuffle");
        ShowTop(deck, deck.Children.Count);
        for (var i = 0; i < deck.Children.Count; i++)
        {
            var card = deck.Children[^(i + 1)];
            card.SlideTo(new Vector2((i % 9 - 4) * 52, 110 - i / 9 * 84), 0.35f).After(i * 0.03f).Ease(Easing.OutCubic);
            card.TurnTo((i * 7 % 11 - 5) * 1.2f, 0.35f).After(i * 0.03f);
        }
    }

    static void Collect(SceneObject deck)
    {
        deck.PlaySound("card-place");
        for (var i = 0; i < deck.Children.Count; i++)
        {
            deck.Children[i].SlideTo(new Vector2(0, i * 0.5f), 0.3f).Ease(Easing.InOutCubic);
            var turn = deck.Children[i].TurnTo(0, 0.3f);
            if (i == 0) turn.Then(() => ShowTop(deck, 4));
        }
    }

    /// <summary>Shows only the top cards of a deck, since all their shadows together would add up to black.</summary>
    static void ShowTop(SceneObject deck, int cards)
    {
        for (var i = 0; i < deck.Children.Count; i++) deck.Children[i].Get<Image>()!.Enabled = i >= deck.Children.Count - cards;
    }

    /// <summary>Follows the pointer at once; a tap turns the card, a long press lifts it.</summary>
    sealed class Draggable : Component, IPointerTarget
    {
        const float LongPress = 0.3f;

        Vector2 home;
        float angle;

        public bool Wants(PointerEventKind kind) =>
            kind is not (PointerEventKind.Enter or PointerEventKind.Exit or PointerEventKind.Scroll);

        protected override void Started() => (home, angle) = (Object.Position, Object.Rotation);

        public void On(PointerEvent touch)
        {
            switch (touch.Kind)
            {
                case PointerEventKind.Down:
                    this.After(LongPress, () => Stage.Pointer.BeginDrag());
                    break;
                case PointerEventKind.Up:
                    this.StopTweens();
                    break;
                case PointerEventKind.Click when !touch.IsDragging:
                    this.PlaySound("card-flip");
                    this.ScaleTo(new Vector2(0, 1), 0.12f).Then(() => this.ScaleTo(1, 0.12f));
                    break;
                case PointerEventKind.BeginDrag:
                    this.PlaySound("card-take");
                    this.StopTweens();
                    Object.ToFront();
                    this.ScaleTo(1.15f, 0.1f);
                    this.TurnTo(0, 0.1f);
                    break;
                case PointerEventKind.Drag:
                    Object.WorldPosition += touch.Delta;
                    break;
                case PointerEventKind.EndDrag:
                    this.PlaySound("card-place");
                    this.StopTweens();
                    this.ScaleTo(1, 0.15f);
                    this.TurnTo(angle, 0.25f);
                    this.SlideTo(home, 0.25f).Ease(Easing.OutCubic);
                    break;
            }
        }
    }
}
