namespace GinRummy.Game;

/// <summary>The player has won a card back or a tabletop. It is shown at full size before it joins their other things.</summary>
sealed class NewItem(SceneObject canvas, Earnings earnings, LocalizationService texts)
{
    const float Seconds = 0.4f;

    static readonly TextStyle Title = Look.Title with { Colour = Look.Gold };

    /// <summary>Shows the new thing. Done when the player has taken it.</summary>
    public async Task Show(Reward reward, string picture)
    {
        if (canvas.IsLeft) return;
        texts.DescribeWon(reward);
        var veil = canvas.AddVeil(new(4, 8, 20, 235), "New item");
        (veil.Object.Lift, veil.Object.Opacity) = (300, 0);
        veil.Object.Attach<BannerPause>();
        _ = veil.FadeTo(1, 0.2f);
        veil.Object.Add<Rays>("Rays").At(0, 76).FadeIn();
        veil.Object.AddText(texts.Say("specialEvent.list.reward.new"), Title).Size(480, 44).At(0, 318)
            .Fit = new(SingleLine: true, Shrinks: true);
        var item = veil.Object.AddPicture(picture, 420, 385).At(0, 76).Turned(-14);
        veil.Object.AddText($"inventory.tile.name.{reward.name}", Look.Heading).Size(480, 30).At(0, -158);
        veil.Object.AddText($"inventory.selectItemPopup.description.{reward.name}", Look.Body with { Colour = Look.Quiet }).Size(400, 50)
            .At(0, -202).Fit = new(Shrinks: true);
        var take = veil.Object.AddButton("specialEvent.list.reward.take").Size(260, 66).At(0, -288);

        canvas.PlaySound("box-open");
        item.Object.Scale = new(0.2f);
        _ = item.ScaleTo(1, Seconds).Ease(Easing.OutBack);
        _ = item.TurnTo(0, Seconds).Ease(Easing.OutBack);
        await take.Clicked.Next();
        var flight = earnings.Collect(item, [reward], _ => picture);
        _ = veil.FadeTo(0, 0.2f).Then(veil.Object.Destroy);
        await flight;
    }
}
