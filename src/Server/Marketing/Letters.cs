namespace GinRummy.Server;

/// <summary>A letter from us to a player. The client has the text.</summary>
sealed class Letter
{
    public string Id { get; set; } = "";
    public long SentTs { get; set; }

    /// <summary>0: it stays until the player throws it away.</summary>
    public long ExpireTs { get; set; }

    public bool IsRead { get; set; }

    /// <summary>Kept, so that it isn't sent again.</summary>
    public bool IsThrownAway { get; set; }
}

partial class Player
{
    public List<Letter> Letters { get; set; } = [];
}

/// <summary>Stands in for a service that sends letters to players and remembers which were read.</summary>
sealed class Letters(World world) : Feature
{
    public override void Map(Routes routes) => routes.Call<Changes>("/letters", (visit, changes) =>
    {
        foreach (var letter in visit.Player.Letters)
        {
            letter.IsRead |= changes.Read?.Contains(letter.Id) == true;
            letter.IsThrownAway |= changes.ThrownAway?.Contains(letter.Id) == true;
        }
        return visit.Player.Letters.Where(letter => !letter.IsThrownAway && !IsDone(visit.Player, letter.Id))
            .Select(letter => new { letter.Id, letter.SentTs, letter.ExpireTs, letter.IsRead });
    });

    /// <summary>
    /// A letter can bring the present of a campaign of the same name, or offer something that is there only once. Whoever has it needs the
    /// letter no more.
    /// </summary>
    bool IsDone(Player player, string letter) => player.Campaigns.Contains(letter)
        || world.Settings.Marketing.Letters.GetValueOrDefault(letter)?.Offer is { } offer && player.Bought.ContainsKey(offer);

    /// <summary>
    /// Sends the letters that are due. The first one greets the player, and the days are counted from there. Whoever was away for a while
    /// gets one a day, and doesn't come back to a pile.
    /// </summary>
    public override void CatchUp(Player player)
    {
        if (player.Computer != null) return;
        // Letters that came while the machine's clock was ahead would hold up all others.
        foreach (var letter in player.Letters.Where(letter => world.IsFarAhead(letter.SentTs)))
        {
            if (letter.ExpireTs > 0) letter.ExpireTs += world.Now - letter.SentTs;
            letter.SentTs = world.Now;
        }
        var since = player.Letters.Count > 0 ? player.Letters[0].SentTs : world.Now;
        foreach (var (id, plan) in world.Settings.Marketing.Letters)
            if (since + plan.Day * World.Day <= world.Now && !player.Letters.Exists(letter => letter.Id == id)
                && (plan.Day == 0 || world.DayOf(player.Letters[^1].SentTs) != world.Today)
                && (plan.Feature == null || world.Settings.IsOpen(plan.Feature, player))
                && (plan.Booster == null || !world.Effects.IsFree(player, plan.Booster)))
            {
                player.Letters.Add(
                    new() { Id = id, SentTs = world.Now, ExpireTs = plan.Lasts == 0 ? 0 : world.In(TimeSpan.FromDays(plan.Lasts)) });
                // Whoever isn't here loads all letters when they come.
                if (world.Pushes.Reaches(player)) world.Messages.RefreshInbox(player);
            }
    }

    sealed record Changes(string[]? Read, string[]? ThrownAway);
}
