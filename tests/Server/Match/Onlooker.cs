namespace GinRummy.Server.Tests;

/// <summary>Looks over a player's shoulder, and counts what no person would do.</summary>
sealed class Onlooker
{
    const int Soon = 3;

    readonly JumpingTable table;
    readonly int seat;

    /// <summary>The cards taken from the pile in this round, and in which turn.</summary>
    readonly Dictionary<Card, int> taken = [];

    /// <summary>The cards that have lain open in this round.</summary>
    ulong seen;

    /// <summary>The cards that the player has left on the pile in this round, though they would have saved points.</summary>
    ulong left;

    int turn;
    bool isOffered, isUseful;

    public Onlooker(JumpingTable table, int seat)
    {
        (this.table, this.seat) = (table, seat);
        var player = table.Players[seat];
        table.Players[seat] = (key, value) =>
        {
            Watch(value);
            player(key, value);
        };
    }

    public int Rounds { get; private set; }

    /// <summary>Third and fourth cards of a rank on the pile that would have saved points.</summary>
    public int Offered { get; private set; }

    /// <summary>Those of them that the player left there.</summary>
    public int Missed { get; private set; }

    /// <summary>Hands laid open that still lacked a card which the player had left on the pile.</summary>
    public int Overlooked { get; private set; }

    /// <summary>Cards taken from the pile.</summary>
    public int Taken { get; private set; }

    /// <summary>Those of them that count seven or more, joined no meld and allowed no knock.</summary>
    public int Useless { get; private set; }

    /// <summary>Those of them that were thrown back within three turns.</summary>
    public int ThrownBack { get; private set; }

    /// <summary>Aces and twos thrown away while a face card was kept that lay in no meld.</summary>
    public int LowThrown { get; private set; }

    /// <summary>Pairs torn apart while a card was kept that went with nothing and counted at least as much.</summary>
    public int PairsTorn { get; private set; }

    /// <summary>
    /// Cards thrown away that went with one that the other player had taken from the pile, while a safe one was kept that went with nothing
    /// and counted about as much.
    /// </summary>
    public int Fed { get; private set; }

    void Watch(object? message)
    {
        var hand = table.Match.Cards[seat];
        switch (message)
        {
            case RoundSetup round:
                Rounds++;
                taken.Clear();
                left = 0;
                seen = round.TopDiscardPileCard.Bit;
                break;
            case DrawRequest request when request.Responder == seat:
                var (cards, top) = (Card.Bits(hand), table.Match.Cards[^1][^1]);
                isUseful = request.Options.Contains(Move.Pile) && Deadwood.Of(cards | top.Bit) < Deadwood.Of(cards);
                isOffered = isUseful && hand.Count(card => card.Rank == top.Rank) > 1;
                break;
            case DrawResponse response when response.Responder == seat:
                if (isOffered) Offered++;
                if (response.Response == Move.Pile) break;
                if (isOffered) Missed++;
                if (isUseful) left |= table.Match.Cards[^1][^1].Bit;
                break;
            case DiscardRequest request:
                turn++;
                if (request.Response != Move.Pile) break;
                var card = request.DrawnCard;
                Taken++;
                taken[card] = turn;
                if (card.Points >= 7 && !request.Options.Contains(Move.Knock) && Arrangement.Of(hand, card).Deadwood.Contains(card)) Useless++;
                break;
            case DiscardResponse response:
                var thrown = response.DiscardedCard;
                seen |= thrown.Bit;
                if (response.Responder != seat) break;
                if (taken.Remove(thrown, out var since) && turn - since <= Soon) ThrownBack++;
                // What lies in a meld is no company for other cards.
                var loose = Arrangement.Of(hand).Deadwood;
                var single = loose.Where(one => !loose.Append(thrown).Any(other => Fit(one, other))).ToArray();
                if (thrown.Rank <= Rank.Two && loose.Any(one => one.Rank >= Rank.Jack)) LowThrown++;
                if (loose.Any(other => other.Rank == thrown.Rank) && single.Any(one => one.Points >= thrown.Points)) PairsTorn++;
                if (IsWanted(thrown) && single.Any(one => one.Points >= thrown.Points - 1 && !IsWanted(one))) Fed++;
                break;
            case KnockResponse:
                var shown = Card.Bits(hand);
                if (MeldSearch.CardsOf(left).Any(one => Deadwood.Of(shown | one.Bit) < Deadwood.Of(shown))) Overlooked++;
                break;
        }
    }

    bool IsWanted(Card card) => table.Match.Cards[1 - seat].Any(other => (other.Bit & seen) != 0 && Fit(card, other));

    static bool Fit(Card one, Card other) =>
        one != other && (one.Rank == other.Rank || one.Suit == other.Suit && Math.Abs(one.Rank - other.Rank) <= 2);
}
