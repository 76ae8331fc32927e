namespace GinRummy.Game;

/// <summary>Makes the player's counters go up when the chips and gems land there, not when the server books them.</summary>
/// <param name="find">Finds the place that another item flies to, by the name of that place in the bottom bar.</param>
/// <param name="isQuiet">Only chips and gems can be heard when they land.</param>
sealed class Earnings(Counter chips, Counter gems, Func<string, IPlaced> find, bool isQuiet = false)
{
    const int MostCoins = 10, MostThings = 3;
    const float Pause = 0.2f;
    const string HomePlace = "home";

    int arriving;

    public static Earnings In(TopMenuBarView bar, BottomNavigationPresenter destinations, bool isQuiet = false) =>
        new(bar.Counters[CurrencyType.Chips], bar.Counters[CurrencyType.Gems],
            place => destinations.GetItemObject(place) ?? destinations.GetItemObject("inventory") ?? bar.Start, isQuiet);

    /// <summary>
    /// For popups, which cover the screen's own counters and its bottom bar. Most have no bar themselves, and show signs of its places.
    /// </summary>
    public static Earnings Over(SceneObject canvas)
    {
        var wallet = canvas.Add("Wallet").Along(Edge.Top, TopMenuBarView.Height);
        wallet.Attach(new BannerPlace(TopMenuBarView.Height));
        var earnings = new Earnings(wallet.AddBarBalance(CurrencyType.Chips), wallet.AddBarBalance(CurrencyType.Gems),
            place => canvas.Find<BottomNavigationView>() is { } bar
                ? bar.Find(place) ?? bar.Find("inventory") ?? bar.Object : AddPlace(canvas, place));
        earnings.Release();
        return earnings;
    }

    /// <summary>Shows a sign of the place, about where the bar has it, for as long as the things fly.</summary>
    static SceneObject AddPlace(SceneObject canvas, string name)
    {
        if (!canvas.Stage.Pictures.Has("Icon_" + name)) name = "inventory";
        var side = name switch { "inventory" => 1, HomePlace => 0, _ => -1 };
        var place = canvas.Add<Image>(name).Show(Look.Counter).Size(68, 68).At(Corner.Bottom, side * 150, 24).Object;
        place.AddPicture("Icon_" + name, 34).Tint = Look.Gold;
        place.Opacity = 0;
        _ = place.FadeTo(1, 0.2f);
        place.After(1.6f, () => place.FadeTo(0, 0.2f).Then(place.Destroy));
        return place;
    }

    public bool IsHeld { get; private set; }

    /// <summary>From now on the counters show the old balances.</summary>
    public void Hold()
    {
        if (IsHeld) return;
        IsHeld = true;
        chips.Hold();
        gems.Hold();
    }

    /// <summary>Holds the counters at the balances from before these goods, which the server has already booked.</summary>
    public void Hold(IEnumerable<GoodsUpdate> goods)
    {
        foreach (var parts in goods.GroupBy(good => good.item.name))
            Hold(parts.Key, parts.Max(good => good.item.amount) - parts.Sum(good => good.changeAmount));
    }

    /// <param name="amount">The balance to show.</param>
    public void Hold(string item, long amount)
    {
        Hold();
        if (CounterOf(item) is not { } counter) return;
        counter.Number.Localize("");
        counter.Show(amount);
    }

    Counter? CounterOf(string item) => item switch { CurrencyType.Chips => chips, CurrencyType.Gems => gems, _ => null };

    public void Release()
    {
        IsHeld = false;
        chips.Number.SetText("topBar.chips");
        gems.Number.SetText("topBar.gems");
    }

    /// <summary>The counter goes down by what the player has paid.</summary>
    public void Spend(string item, long amount)
    {
        if (IsHeld) CounterOf(item)?.CountOn(-amount);
    }

    /// <summary>
    /// Shows goods that the player already owns flying to their places. The counters go back to the old
    /// balances, and count up as the goods land.
    /// </summary>
    public async Task Bring(IPlaced from, IReadOnlyCollection<GoodsUpdate> goods, Func<string, string?> pictureOf)
    {
        if (!IsHeld) Hold(goods);
        arriving++;
        await Collect(from, goods.Select(good => good.reward), pictureOf);
        // The last goods to arrive release the counters.
        if (--arriving == 0) Release();
    }

    /// <summary>Collects a prize from where it is shown.</summary>
    public Task Collect(Prize prize, GoodsUpdate good, Func<string, string?> pictureOf, Func<string, AnimationStyle?> styleOf)
    {
        var flight = Collect(prize.Picture, [good.reward], pictureOf, styleOf);
        // It may have yet to spring up.
        prize.StopTweens();
        prize.ScaleTo(0, 0.25f).Ease(Easing.InCubic);
        return flight;
    }

    /// <summary>Each kind of goods flies to its place, one shortly after the other.</summary>
    /// <param name="styleOf">How something flies, by its name, where the server says it.</param>
    public async Task Collect(IPlaced from, IEnumerable<Reward> goods, Func<string, string?> pictureOf,
        Func<string, AnimationStyle?>? styleOf = null)
    {
        var flights = new List<Task>();
        // Parts of one sum are counted together.
        foreach (var good in goods.GroupBy(good => good.name, (name, parts) => new Reward(name, parts.Sum(part => part.amount))))
        {
            // Whoever has left sees nothing of the rest.
            if (chips.Icon.Object.IsDestroyed) return;
            var style = styleOf?.Invoke(good.name);
            flights.Add(good.name switch
            {
                CurrencyType.Chips => Count(chips, Choose("ChipsSingle"), "chip", good),
                CurrencyType.Gems => Count(gems, Choose("GemsSingle"), "glint", good),
                _ => Store(good, Choose(pictureOf(good.name)), style?.animationTarget ?? PlaceOf(good.name)),
            });

            // The game's own pictures may be named by a path.
            string Choose(string? usual) =>
                $"{style?.animationIconUrl}|{Path.GetFileNameWithoutExtension(style?.animationIconUrl)}|{usual}";
            await from.Object.Stage.Delay(Pause);
        }
        await Task.WhenAll(flights);

        async Task Count(Counter counter, string picture, string sound, Reward good)
        {
            await from.Fly(counter.Icon, picture, (int)Math.Min(good.amount, MostCoins), sound);
            // More of the same may arrive in the meantime and take over the counting.
            if (IsHeld) await Task.WhenAny(counter.CountOn(good.amount).Task);
        }

        Task Store(Reward good, string picture, string place) => from.Object.Stage.Pictures.Has(picture)
            ? from.Fly(find(place), picture, (int)Math.Min(good.amount, MostThings), isQuiet ? null : "card-take")
            : Task.CompletedTask;
    }

    /// <summary>Boxes wait at home to be opened, and packs and jokers are kept with the albums.</summary>
    static string PlaceOf(string item) => SuitcaseUtil.IsSuitcase(item) ? HomePlace
        : item.Split('_')[0] is "pack" or "joker" ? "collections" : "inventory";
}

/// <summary>How something flies to the player. What isn't there is as usual.</summary>
/// <param name="animation">"chips" and "gems" fly as such.</param>
/// <param name="animationTarget">The item of the bottom bar that it flies to. Chips and gems always fly to their counters.</param>
/// <param name="animationIconUrl">The picture that flies.</param>
/// <param name="id">In a list of flights: the item that flies so, or "default".</param>
record AnimationStyle(string? animation = null, string? animationTarget = null, string? animationIconUrl = null, string id = "")
{
    public static AnimationStyle? Find(IReadOnlyList<AnimationStyle>? flights, string item) =>
        flights?.FirstOrDefault(flight => flight.id == item) ?? flights?.FirstOrDefault(flight => flight.id == "default");

    /// <summary>Reads "what::where to". If the first part is a picture, that is what flies.</summary>
    public static AnimationStyle Parse(string? text) => text?.Split("::", StringSplitOptions.RemoveEmptyEntries) switch
    {
        [var icon, var target, ..] when icon.EndsWith(".png", StringComparison.Ordinal) => new(null, target, icon),
        [var what, var target, ..] => new(what, target),
        _ => new(),
    };
}
