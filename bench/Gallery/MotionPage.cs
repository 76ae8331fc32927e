namespace GinRummy.Gallery;

/// <summary>Easings side by side, an animator that reports its states, and particles.</summary>
static class MotionPage
{
    static readonly (string Name, Func<float, float> Easing)[] Easings =
    [
        ("linear", Easing.Linear), ("out cubic", Easing.OutCubic), ("in cubic", Easing.InCubic),
        ("in-out cubic", Easing.InOutCubic), ("out back", Easing.OutBack),
    ];

    static readonly Machine Chest = new Machine()
        .State("Closed", new Clip().Scale("Card", 1).Turn("Card", 0)).Go("Shaking", "open")
        .State("Shaking", new Clip(0.5f).Turn("Card", 0).From(-14).Ease(Easing.OutBack)).Then("Rising")
        .State("Rising", new Clip(0.3f).Scale("Card", 1.4f).Ease(Easing.OutBack).Call<Particles>(0.1f, sparks => sparks.Burst(40)))
            .Then("Open")
        .State("Open", 0.8f).Then("Closing")
        .State("Closing", new Clip(0.25f).Scale("Card", 1)).Then("Closed");

    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Motion", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);

        var panel = page.Add<Image>("Easings").Show(Look.Panel).Along(Edge.Top, 250, offset: 92, margin: 20).Object;
        for (var i = 0; i < Easings.Length; i++)
        {
            panel.Add<Label>("Name").Write(Easings[i].Name, Look.Note, Corner.Left).Size(110, 20).At(Corner.TopLeft, 20, -24 - i * 44);
            var suit = panel.Add<Image>("Suit").Show(CardPictures.Suits[i % 4]).Size(28, 28).At(Corner.TopLeft, 140, -20 - i * 44);
            var start = suit.Object.WorldPosition.X;
            Swing(suit.Object, Easings[i].Easing, start + 300, start);
        }

        var chest = page.Add("Chest").Size(96, 140).At(0, -110);
        chest.Add<Image>("Card").Show(CardPictures.Faces[0]).Size(96, 140);
        var sparks = chest.Attach(new Particles { Picture = CardPictures.Suits[0], Target = panel, FreePart = 0.3f });
        var animator = chest.Attach(new Animator(Chest));
        var state = page.Add<Label>("State").Write("Closed", Look.Body).Size(300, 30).At(0, -236);
        animator.Entered.AddListener(entered => state.Text = entered.Name);
        page.AddButton("Open").OnClick(() =>
        {
            page.PlaySound("box-open");
            animator.SetTrigger("open");
        }).At(Corner.Bottom, 0, 40);
    }

    static void Swing(SceneObject it, Func<float, float> easing, float to, float back) =>
        it.MoveXTo(to, 1.2f).Ease(easing).After(0.3f).Then(() => Swing(it, easing, back, to));
}
