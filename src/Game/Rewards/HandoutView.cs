namespace GinRummy.Game;

/// <param name="Title">A text or its key, like the body.</param>
/// <param name="Find">Finds the pictures of the goods.</param>
/// <param name="FlightOf">How they fly to the player, if not as usual.</param>
/// <param name="NameOf">What they are called, if not as usual.</param>
sealed record Handout(
    string Picture, string Title, string Body, List<GoodsUpdate> Goods, Func<string, string> Find,
    Func<string, AnimationStyle?>? FlightOf = null, Func<Reward, string>? NameOf = null);

/// <summary>Hands out rewards that the player already owns, one page after another. Each waits for "Collect".</summary>
sealed class HandoutView
{
    const int PerLine = 3;
    const float LineHeight = 150, Room = 375;

    readonly SceneObject panel;
    readonly Earnings earnings;
    readonly LocalizationService texts;

    public HandoutView(SceneObject canvas, LocalizationService texts)
    {
        this.texts = texts;
        panel = canvas.AddDialog(460);
        earnings = Earnings.Over(canvas);
    }

    /// <summary>The counters show what the player had before all of these.</summary>
    public void Hold(IEnumerable<GoodsUpdate> goods) => earnings.Hold(goods);

    public async Task Show(Handout handout)
    {
        // Since the page before this one, a link may have led elsewhere.
        if (panel.IsLeft) return;
        panel.Scene.RestBottomBar();
        panel.DestroyChildren();
        panel.AddPicture(handout.Picture, 84);
        panel.AddTitle(handout.Title);
        if (handout.Goods.Count > 0) panel.AddBody(handout.Body);
        var prizes = new List<Prize>();
        var lines = handout.Goods.Chunk(PerLine).ToArray();
        // However many there are, the button stays above the bottom bar.
        var scale = Math.Min(1, Room / (LineHeight * lines.Length));
        foreach (var line in lines)
        {
            var place = panel.AddPlace(LineHeight * scale);
            place.Scale = new(scale);
            foreach (var (index, good) in line.Index())
                prizes.Add(place.AddPrize(handout.Find(good.item.name), handout.NameOf?.Invoke(good.reward) ?? texts.NameReward(good.reward))
                    .Size(130, 146).At((index - (line.Length - 1) / 2f) * 140, 0).Appear(prizes.Count));
        }
        var collect = panel.AddButton("rewards.collect");
        await collect.Clicked.Next();
        collect.Interactable = false;
        await Task.WhenAll(handout.Goods.Zip(prizes, (good, prize) => earnings.Collect(prize, good, handout.Find, handout.FlightOf)));
        await panel.Stage.Delay(0.3f);
    }
}
