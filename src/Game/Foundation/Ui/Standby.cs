namespace GinRummy.Game;

/// <summary>Shown in place of a list that has nothing to show, because it is loading, is empty, or couldn't be loaded.</summary>
/// <example><code>
/// friends.ShowLoading();
/// friends.Show(answer.friends, none: "friends.none");
/// friends.ShowFailed(Load);
/// </code></example>
sealed class Standby : Component
{
    /// <summary>The seconds until the spinner appears, so that it doesn't flash up if the list loads quickly.</summary>
    const float Delay = 0.3f;

    Spinner spinner = null!;
    SceneObject message = null!;
    Image picture = null!;
    Label text = null!;
    Button again = null!;
    System.Action? retry;

    protected override void Created()
    {
        this.Fill();
        spinner = Object.AddSpinner();
        message = Object.AddColumn(20).Size(320, 0);
        var place = message.AddPlace(88);
        place.Add<Image>("Light").Show(Look.Light).Size(88, 88);
        picture = place.Add<Image>("Picture").Size(44, 44);
        picture.Object.Opacity = 0.7f;
        text = message.AddText("", Look.Body with { Colour = Look.Quiet });
        again = message.AddPlace(56).AddButton("standby.again", ButtonKind.Quiet).Size(200, 56).OnClick(TryAgain);
    }

    public void Wait()
    {
        message.Active = false;
        spinner.Hidden(false).Object.Opacity = 0;
        spinner.FadeTo(1, 0.2f).After(Delay);
    }

    public void Say(string words, string sign, System.Action? retry = null)
    {
        spinner.Hidden();
        message.Active = true;
        text.SetText(words);
        picture.Show(sign);
        again.Object.Parent!.Active = retry != null;
        this.retry = retry;
    }

    public void TryAgain()
    {
        if (message.Active) retry?.Invoke();
    }
}

/// <summary>What couldn't be loaded without the network is loaded as soon as it is back.</summary>
sealed class LoadAgainCommand(Stage stage) : ICommand<OnlineAction>
{
    public void Execute(AppState state, OnlineAction action)
    {
        foreach (var standby in stage.Scenes.Loaded.SelectMany(scene => scene.Canvas.All<Standby>(inactiveToo: false)).ToArray())
            standby.TryAgain();
    }
}

static class Standbys
{
    /// <summary>Shows that something is loading. Existing content stays visible.</summary>
    public static void ShowLoading(this IPlaced it)
    {
        if (!it.HasRows()) it.Standby().Wait();
    }

    /// <summary>Says that something couldn't be loaded, and lets the player try again. Existing content stays visible.</summary>
    public static void ShowFailed(this IPlaced it, System.Action retry)
    {
        if (!it.HasRows()) it.Standby().Say("standby.failed", "Info", retry);
    }

    /// <summary>Fills a list, or says in a few words that it is empty.</summary>
    public static ListView<T> Show<T>(this ListView<T> list, IEnumerable<T> items, string none, string picture = "Search")
    {
        list.SetItems(items);
        list.SayIfNone(list.Items.Count, none, picture);
        return list;
    }

    /// <inheritdoc cref="Show{T}(ListView{T}, IEnumerable{T}, string, string)"/>
    public static GridView<T> Show<T>(this GridView<T> grid, IEnumerable<T> items, string none, string picture = "Search")
    {
        grid.SetItems(items);
        grid.SayIfNone(grid.Items.Count, none, picture);
        return grid;
    }

    static void SayIfNone(this IPlaced it, int count, string none, string picture)
    {
        if (count == 0) it.Standby().Say(none, picture);
        else it.Object.Child("Standby")?.Hidden();
    }

    static Standby Standby(this IPlaced it) =>
        (it.Object.Child("Standby")?.Get<Standby>() ?? it.Object.Add<Standby>("Standby")).Hidden(false);

    static bool HasRows(this IPlaced it) => it.Object.Find<Scroller>() is { ContentLength: > 0 };
}
