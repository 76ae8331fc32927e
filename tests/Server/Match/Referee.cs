namespace GinRummy.Server.Tests;

/// <summary>
/// Watches a match and checks it by the book: slowly, and without looking at how the server does it. Throws when something is wrong.
/// </summary>
sealed class Referee
{
    readonly JumpingTable table;
    readonly MatchRules rules;
    readonly Card[][] hands = [[], []];
    readonly int[] scores = [0, 0];
    Card? taken;
    int limit, winner = -1;

    public Referee(JumpingTable table, MatchRules rules)
    {
        (this.table, this.rules) = (table, rules);
        for (var i = 0; i < 2; i++)
        {
            var (seat, player) = (i, table.Players[i]);
            table.Players[i] = (key, value) =>
            {
                Watch(seat, value);
                player(key, value);
            };
        }
    }

    public int Rounds { get; private set; }

    public void CheckCards()
    {
        var all = table.Match.Cards.SelectMany(cards => cards).ToArray();
        Check(all.Length == 52 && all.Distinct().Count() == 52, "A card is in two places, or in none.");
    }

    public void CheckEnd(Verdict verdict)
    {
        Check(verdict.Winner == winner && scores[winner] >= rules.TargetScore && scores[1 - winner] < rules.TargetScore,
            "The match ended at the wrong time.");
        for (var seat = 0; seat < 2; seat++)
            Check(verdict.Rounds.Where(round => round.Winner == seat).Sum(round => round.Points) == scores[seat],
                "The rounds don't add up.");
    }

    void Watch(int seat, object? message)
    {
        switch (message)
        {
            case RoundSetup round:
                hands[seat] = CardsOf(round.Sortings[0]);
                limit = rules.KnockLimit ?? Points(round.TopDiscardPileCard);
                Check(round.TargetDeadwood == limit && hands[seat].Length == 10, "The deal is wrong.");
                Check(seat == 0 || !hands[0].Intersect(hands[1]).Any(), "Both have the same card.");
                if (seat == 0) Rounds++;
                break;
            case DiscardRequest request:
                taken = request.Response == Move.Pile ? request.DrawnCard : null;
                hands[seat] = [.. hands[seat], request.DrawnCard];
                Check(hands[seat].ToHashSet().SetEquals(CardsOf(request.Sortings[0])), "The player is shown other cards than they have.");
                Check(request.Deadwood == Least([.. hands[seat].Order()], [], AfterDiscard),
                    "The player is told another number than counts.");
                Check(request.Options.Contains(Move.Knock) == request.Deadwood <= limit, "Knocking is offered wrongly.");
                break;
            case DiscardResponse response when response.Responder == seat:
                Check(response.DiscardedCard != taken && hands[seat].Contains(response.DiscardedCard), "This card can't be thrown away.");
                Check(response.Result == "DRAW" == table.Match.Cards[2].Count <= 2, "With two cards in the stock, the round is a draw.");
                hands[seat] = [.. hands[seat].Where(card => card != response.DiscardedCard)];
                break;
            case KnockResponse knock when knock.Responder == seat:
                Judge(knock);
                break;
        }
    }

    void Judge(KnockResponse knock)
    {
        var (own, other) = (hands[knock.Responder], hands[1 - knock.Responder]);
        var left = Least([.. own.Order()], [], AfterDiscard);
        if (knock.DiscardedCard != null) own = [.. own.Where(card => card != knock.DiscardedCard)];
        Check(knock.DiscardedCard == null || knock.DiscardedCard != taken, "The card just taken stays.");
        Check(Least([.. own.Order()], [], loose => loose.Sum(Points)) == left, "The knocker threw away the wrong card.");
        Check(left <= limit, "Nobody may knock with so much.");
        Card[][] melds =
            left == 0 ? [] : [.. knock.MeldsKnocker.Where(group => group.Type != "DEADWOOD_RANK").Select(group => group.Cards.ToArray())];
        Check(melds.All(IsMeld), "The knocker's melds are none.");
        var rest = Least([.. other.Order()], [], loose => LayOff(loose, melds));
        var (result, bonus) = left == 0 && own.Length == 11 ? ("BIG_GIN", rules.BigGinBonus)
            : left == 0 ? ("GIN", rules.GinBonus)
            : rest <= left ? ("UNDERCUT", rules.UndercutBonus)
            : ("KNOCK", 0);
        winner = result == "UNDERCUT" ? 1 - knock.Responder : knock.Responder;
        scores[winner] += Math.Abs(rest - left) + bonus + rules.RoundBonus;
        Check(knock.Result == result && knock.Deadwood == left && knock.Score[winner] == Math.Abs(rest - left)
            && knock.Score[1 - winner] == 0, "The round is judged wrongly.");
        Check(knock.Total.SequenceEqual(scores), "The points are added up wrongly.");
        Check(knock.MeldsTable.All(group => IsMeld([.. group.Cards])), "What lies on the table is no meld.");
        Check(CardsOf(knock.MeldsOpponent).ToHashSet().SetEquals(other), "The other hand isn't laid open.");
    }

    int AfterDiscard(Card[] loose) => loose.Length == 0 ? 0
        : loose.All(card => card == taken) ? int.MaxValue
        : loose.Sum(Points) - loose.Where(card => card != taken).Max(Points);

    /// <summary>Tries every card in every meld and without one.</summary>
    /// <param name="hand">Sorted.</param>
    /// <param name="count">What the loose cards count.</param>
    static int Least(Card[] hand, Card[] loose, Func<Card[], int> count)
    {
        if (hand is not [var first, .. var others]) return count(loose);
        var least = Least(others, [.. loose, first], count);
        var alike = others.Where(card => card.Rank == first.Rank).ToArray();
        var run = others.Where(card => card.Suit == first.Suit).TakeWhile((card, i) => card.Rank == first.Rank + i + 1).ToArray();
        var melds = alike.Select(missing => alike.Where(card => card != missing).ToArray()).Append(alike)
            .Concat(run.Select((_, i) => run[..(i + 1)]));
        foreach (var meld in melds.Where(meld => meld.Length >= 2)) least = Math.Min(least, Least([.. others.Except(meld)], loose, count));
        return least;
    }

    static int LayOff(Card[] loose, Card[][] table)
    {
        var least = loose.Sum(Points);
        foreach (var card in loose)
            for (var i = 0; i < table.Length; i++)
                if (IsMeld([.. table[i], card]))
                    least = Math.Min(least,
                        LayOff([.. loose.Where(other => other != card)], [.. table[..i], [.. table[i], card], .. table[(i + 1)..]]));
        return least;
    }

    static bool IsMeld(Card[] cards)
    {
        var ranks = cards.Select(card => (int)card.Rank).Order().ToArray();
        return cards.Length >= 3
            && (ranks[0] == ranks[^1]
                || (cards.All(card => card.Suit == cards[0].Suit) && ranks.SequenceEqual(Enumerable.Range(ranks[0], ranks.Length))));
    }

    static int Points(Card card) => card.Rank >= Rank.Ten ? 10 : (int)card.Rank + 1;

    static Card[] CardsOf(Group[] groups) => [.. groups.SelectMany(group => group.Cards)];

    static void Check(bool isRight, string complaint)
    {
        if (!isRight) throw new InvalidOperationException(complaint);
    }
}
