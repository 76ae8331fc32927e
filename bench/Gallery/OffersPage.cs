namespace GinRummy.Gallery;

/// <summary>The parts of a shop: tabs with pictures, ribbons, and offers that expire.</summary>
static class OffersPage
{
    public static void Build(SceneObject page)
    {
        var tabs = page.AddTabs<string>().Along(Edge.Top, 68, 0, margin: 20);
        foreach (var (name, picture) in new[] { ("Offers", "Gift"), ("Chips", "ChipsSingle"), ("Gems", "GemsSingle"),
            ("Boosters", "BoosterXpIcon"), ("Cards", "IconCardback"), ("Locked", "Lock") })
            tabs.Add(name, name, picture);
        tabs.MaySelect = name =>
        {
            if (name == "Locked") page.Tell("This opens at level 5");
            return name != "Locked";
        };
        tabs.Select("Offers");

        var column = page.AddScroll().Fill(20, 80, 20, 0).Content;
        var ends = DateTimeOffset.UtcNow.ToUnixTimeSeconds();
        Offer(column, "Reward_Bundle", "Evening pack", "Chips, gems and a card back", "4.99", ends + 75).AddRibbon("−50 %");
        Offer(column, "Reward_Chips", "A heap of chips", "<sprite=0> 250,000", "2.99", ends + 8000).AddRibbon("Best value", Tone.Gold);
        Offer(column, "Reward_Gems", "A bag of gems", "<sprite=1> 500", "1.99", ends + 5).AddRibbon("New", Tone.Information);
        Offer(column, "Reward_Boosters", "Boosters", "For ten games", "0.99", ends + 200_000);
    }

    static SceneObject Offer(SceneObject column, string picture, string title, string content, string price, long endTs)
    {
        var offer = column.AddPlace(150).AddPanel().Fill();
        offer.AddPicture(picture, 104).At(Corner.Left, 22, -4);
        offer.AddText(title, Look.Heading, Corner.Left).Fill(146, 18, 20, 102);
        offer.AddText(content, Look.Note, Corner.Left).Fill(146, 48, 20, 82);
        offer.AddCountdown().At(Corner.BottomLeft, 146, 22).Show(endTs).Finished.AddListener(() => offer.Tell($"{title}: over"));
        var buy = offer.AddButton(price, ButtonKind.Gold).Size(120, 52).At(Corner.BottomRight, -16, 16);
        buy.OnClick(() => buy.SetBusy().After(1.5f, () =>
        {
            buy.SetBusy(false);
            buy.Tell("Yours now");
        }));
        return offer;
    }
}
