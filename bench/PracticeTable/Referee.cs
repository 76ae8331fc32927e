using Rules = GinRummy.Server;

namespace GinRummy.PracticeTable;

/// <summary>Judges the end of a round, as the game server does.</summary>
static class Referee
{
    public static DiscardResponseValue Judge(
        Rules.Arrangement knocker, IEnumerable<Rules.Card> other, Player by, int[] scores, RoundRules worth)
    {
        var end = new Rules.Showdown(knocker, other);
        var result = Enum.Parse<RoundResult>($"{end.Result}");
        var winner = result == RoundResult.Undercut ? 1 - (int)by : (int)by;
        int[] score = [0, 0], total = [.. scores];
        score[winner] = end.Points;
        total[winner] += end.Points + worth.BonusOf(result);
        var loose = knocker.Deadwood.Where(card => card != knocker.Discard);
        return new()
        {
            responder = (int)by,
            response = "KNOCK",
            discardedCard = knocker.Discard is { } card ? PracticeMatch.FromRules(card) : null,
            result = result,
            score = score,
            total = total,
            meldsKnocker = [.. Groups(knocker.Melds), Group(MeldType.DeadwoodRank, loose)],
            meldsOpponent = [.. Groups(end.OthersMelds), Group(MeldType.Deadwood, end.OthersLoose)],
            meldsTable = [.. Groups(end.Table)],
        };
    }

    static IEnumerable<Meld> Groups(IEnumerable<Rules.Meld> melds) => melds.Select(meld => Group(MeldType.Set, meld.Cards));

    static Meld Group(MeldType type, IEnumerable<Rules.Card> cards) =>
        new() { type = type, cards = [.. cards.Select(PracticeMatch.FromRules)] };
}

/// <summary>Cards that end a round in a certain way once the knocker has drawn.</summary>
sealed record StagedEnd(Player Knocker, Card[] Hand, Card Drawn, Card[] Other)
{
    public IEnumerable<Card> All => [.. Hand, Drawn, .. Other];

    public static StagedEnd Of(RoundResult end, Player knocker)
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

    static Card[] Read(string cards) =>
        [.. cards.Split(' ').Select(card => new Card((CardRank)"a23456789tjqk".IndexOf(card[0]), (CardSuit)"dshc".IndexOf(card[1])))];
}
