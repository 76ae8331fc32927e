using GinRummy.Server;

namespace GinRummy.PracticeTable;

/// <summary>Judges the end of a round, as the game server does.</summary>
static class Referee
{
    public static DiscardResponseValue Judge(IReadOnlyList<GinRummy.Server.Card> knocker, IReadOnlyList<GinRummy.Server.Card> other,
        Game.Player by, Game.Card? thrown, int[] scores, RoundRules rules)
    {
        var (first, second) = (Arrangement.Of(knocker), Arrangement.Of(other));
        var melds = first.Melds.Select(meld => meld.Cards.ToList()).ToList();
        var left = first.Points == 0 ? [.. second.Deadwood] : LayOff(second.Deadwood, melds);
        var points = left.Sum(card => card.Points) - first.Points;
        var result = knocker.Count > 10 ? RoundResult.BigGin
            : first.Points == 0 ? RoundResult.Gin : points > 0 ? RoundResult.Knock : RoundResult.Undercut;
        var index = by == Game.Player.LocalPlayer ? 0 : 1;
        var winner = result == RoundResult.Undercut ? 1 - index : index;
        int[] score = [0, 0], total = [.. scores];
        score[winner] = Math.Abs(points);
        total[winner] += score[winner] + rules.BonusOf(result);
        return new()
        {
            responder = index,
            response = "KNOCK",
            discardedCard = thrown,
            result = result,
            score = score,
            total = total,
            meldsKnocker = [.. first.Melds.Select(meld => Group(MeldType.Set, meld.Cards)), Group(MeldType.DeadwoodRank, first.Deadwood)],
            meldsOpponent = [.. second.Melds.Select(meld => Group(MeldType.Set, meld.Cards)), Group(MeldType.Deadwood, second.Deadwood)],
            meldsTable = [.. melds.Select(meld => Group(MeldType.Set, meld))],
        };
    }

    /// <summary>Lays off all cards that fit the melds, and returns the rest.</summary>
    static List<GinRummy.Server.Card> LayOff(IEnumerable<GinRummy.Server.Card> deadwood, List<List<GinRummy.Server.Card>> melds)
    {
        List<GinRummy.Server.Card> left = [.. deadwood];
        while (left.Find(card => melds.Exists(meld => Fits(card, meld))) is var card
            && melds.Find(meld => left.Contains(card) && Fits(card, meld)) is { } found)
        {
            left.Remove(card);
            found.Add(card);
            found.Sort();
        }
        return left;
    }

    static bool Fits(GinRummy.Server.Card card, List<GinRummy.Server.Card> meld) =>
        meld[0].Rank == meld[1].Rank ? card.Rank == meld[0].Rank
        : card.Suit == meld[0].Suit && (card.Rank == meld[0].Rank - 1 || card.Rank == meld[^1].Rank + 1);

    static Game.Meld Group(MeldType type, IEnumerable<GinRummy.Server.Card> cards) =>
        new() { type = type, cards = [.. cards.Select(PracticeMatch.FromRules)] };
}

/// <summary>Cards that end a round in a certain way once the knocker has drawn.</summary>
sealed record StagedEnd(Game.Player Knocker, Game.Card[] Hand, Game.Card Drawn, Game.Card[] Other)
{
    public IEnumerable<Game.Card> All => [.. Hand, Drawn, .. Other];

    public static StagedEnd Of(RoundResult end, Game.Player knocker)
    {
        const string Melds = "7d 7s 7h 3c 4c 5c 9s ts js ";
        var (hand, drawn, other) = end switch
        {
            RoundResult.Gin => (Melds + "2d", "qs", "kd kc 8h 6d 5s 2h ah 9d 4s jd"),
            RoundResult.BigGin => (Melds + "7c", "qs", "kd kc 8h 6d 5s 2h ah 9d 4s jd"),
            RoundResult.Undercut => (Melds + "9d", "kd", "qd qs qh qc 2d 3d 4d 6c 8s ah"),
            _ => (Melds + "2d", "kd", "qd qs qh 2c ac 8s ah 4d 9h kc"),
        };
        return new(knocker, Read(hand), Read(drawn)[0], Read(other));
    }

    static Game.Card[] Read(string cards) =>
        [.. cards.Split(' ').Select(card => new Game.Card((CardRank)"a23456789tjqk".IndexOf(card[0]), (CardSuit)"dshc".IndexOf(card[1])))];
}
