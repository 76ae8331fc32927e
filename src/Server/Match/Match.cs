namespace GinRummy.Server;

/// <summary>
/// A match between two seats: deals, asks each player in turn, and judges the answers. It doesn't know whether a person or the computer
/// sits there. With the same random numbers and the same moves, it repeats itself card by card.
/// </summary>
sealed class Match
{
    const int LeastStock = 2, MaxTimeouts = 2, MaxRepeated = 30;

    /// <summary>How much longer it takes to show a gin or an undercut than a knock.</summary>
    const double Celebration = 1.4;

    readonly string variant;
    readonly MatchRules rules;
    readonly Waits waits;
    readonly Random random;
    readonly ITable table;
    readonly Deck deck = new();
    readonly bool[] isReady = [false, false];
    readonly int[] scores = [0, 0], timeouts = [0, 0];

    /// <summary>The melds that the players have been shown in their hands.</summary>
    readonly IReadOnlyList<Meld>[] melds = [[], []];

    readonly List<WonRound> rounds = [];
    IDisposable clock;
    Step step;
    int round, dealer, turns, passes, limit;
    bool hasRound;

    /// <summary>Whether the clock that players see can have run out in this turn.</summary>
    bool isLate;

    /// <summary>Whose turn it is, and what they may do.</summary>
    int turn;
    string[] options = [];

    /// <summary>The card drawn in this turn, and where from.</summary>
    Card drawn;
    string drawnFrom = "";

    public Match(string variant, MatchRules rules, Waits waits, Random random, ITable table)
    {
        (this.variant, this.rules, this.waits, this.random, this.table) = (variant, rules, waits, random, table);
        dealer = random.Next(2);
        clock = table.Later(waits.Join, CallOff);
    }

    enum Step { Joining, Drawing, Discarding, Resting, Over }

    public bool IsOver => step == Step.Over;

    /// <summary>Where the cards lie: see <see cref="Deck.Places"/>. For tests and the backstage, not for players.</summary>
    public IReadOnlyList<Card>[] Cards => deck.Places;

    /// <summary>A card just taken from the discard pile may not go back there at once.</summary>
    Card? Taken => drawnFrom == Move.Pile ? drawn : null;

    public void Ready(int seat)
    {
        isReady[seat] = true;
        if (step != Step.Joining || isReady.Contains(false)) return;
        for (var player = 0; player < 2; player++)
            table.Tell(player, "gameSetup", new GameSetup(
                variant, player, Whole(waits.ShownTurn), Whole(waits.Turn), Whole(waits.Dealing), Whole(waits.Result),
                rules.TargetScore, rules.GinBonus, rules.BigGinBonus, rules.UndercutBonus, rules.RoundBonus));
        Deal();

        static int Whole(double seconds) => (int)Math.Ceiling(seconds);
    }

    /// <summary>A player has seen enough of how the round ended. The next one begins as soon as nobody is still looking.</summary>
    public void Skip(int seat)
    {
        isReady[seat] = true;
        if (step == Step.Resting && !isReady.Contains(false)) Deal();
    }

    public void Draw(int seat, string? response)
    {
        if (seat != turn || step is not (Step.Drawing or Step.Discarding)) return;
        // The same move may arrive twice over a bad connection.
        if (step == Step.Discarding && response == drawnFrom) return;
        if (step == Step.Discarding || !options.Contains(response))
        {
            Refuse("drawResponse", response);
            return;
        }
        if (response == Move.Pass) Pass();
        else DrawFrom(response!);
    }

    public void Discard(int seat, Card? card)
    {
        if (seat != turn || step is not (Step.Drawing or Step.Discarding)) return;
        if (step == Step.Discarding && card is { } held && held != Taken && deck.HandOf(seat).Contains(held)) Throw(held);
        else Refuse("discardResponse", Move.Discard);
    }

    public void Knock(int seat)
    {
        if (seat != turn || step is not (Step.Drawing or Step.Discarding)) return;
        if (step == Step.Discarding && options.Contains(Move.Knock)) LayOpen();
        else Refuse("discardResponse", Move.Knock);
    }

    /// <summary>
    /// The player's client says that their time is up. Over a bad connection this may arrive twice, or only in the player's next turn. That
    /// one has just begun then, and they keep it.
    /// </summary>
    public void TimeOut(int seat)
    {
        if (seat == turn && isLate && step is Step.Drawing or Step.Discarding) RunOut();
    }

    public void Chat(int seat, string text)
    {
        if (!IsOver) TellBoth("chatMessage", new ChatMessage(seat, text));
    }

    /// <summary>A player who leaves loses.</summary>
    public void Leave(int seat)
    {
        if (step == Step.Joining) CallOff();
        else if (!IsOver)
        {
            table.Tell(seat, "gameEnded", EndWithout(seat));
            Remove(seat);
        }
    }

    void Remove(int seat)
    {
        table.Tell(1 - seat, "playerLeft", $"{seat}");
        table.Tell(1 - seat, "gameEnded", EndWithout(seat));
        End(1 - seat);
    }

    /// <summary>Lists only the winner, since the client takes anybody in the results for the winner.</summary>
    GameEnded EndWithout(int seat)
    {
        PlayerScore[] winner = [new(1 - seat, scores[1 - seat])];
        return new("ONLY_ONE_PLAYER_REMAINING", winner, winner);
    }

    void CallOff()
    {
        TellBoth("joinTimeout");
        End(null);
    }

    void End(int? winner)
    {
        step = Step.Over;
        clock.Dispose();
        table.End(new(winner, scores, rounds) { HasRound = hasRound });
    }

    void Deal()
    {
        var upcard = deck.Deal(random);
        limit = rules.KnockLimit ?? upcard.Points;
        round++;
        for (var player = 0; player < 2; player++)
        {
            var (sortings, deadwood) = Sort(player);
            table.Tell(player, "roundSetup", new RoundSetup(round, upcard, sortings, deadwood, limit));
        }
        (turns, passes, dealer) = (0, 0, 1 - dealer);
        BeginTurn(1 - dealer);
    }

    /// <summary>The upcard is offered to both players before anybody may draw from the stock.</summary>
    void BeginTurn(int player)
    {
        (step, turn, drawnFrom) = (Step.Drawing, player, "");
        options = passes < turns ? [Move.Stock, Move.Pile] : turns < 2 ? [Move.Pile, Move.Pass] : [Move.Stock];
        TellBoth("drawRequest", new DrawRequest(turn, options));
        // Players hear of their turn before the clock here starts, so theirs may run out a moment earlier.
        var shown = 0.95 * waits.ShownTurn;
        var left = waits.Turn - shown + (turns < 2 ? waits.Dealing : 0);
        isLate = false;
        Wait(shown, () =>
        {
            isLate = true;
            Wait(left, RunOut);
        });
        turns++;
    }

    void Pass()
    {
        timeouts[turn] = 0;
        passes++;
        TellBoth("drawResponse", new DrawResponse(turn, Move.Pass, deck.Top));
        BeginTurn(1 - turn);
    }

    void DrawFrom(string source)
    {
        (step, drawnFrom, drawn) = (Step.Discarding, source, deck.Draw(turn, source));
        TellBoth("drawResponse", new DrawResponse(turn, source, deck.Top));
        options = Arrange(turn).EndingWithin(limit) == Ending.None ? [Move.Discard] : [Move.Discard, Move.Knock];
        AskForDiscard(source);
    }

    void AskForDiscard(string response)
    {
        var (sortings, deadwood) = Sort(turn);
        table.Tell(turn, "discardRequest", new DiscardRequest(turn, response, options, drawn, deck.Top, sortings, deadwood));
    }

    void Throw(Card card)
    {
        timeouts[turn] = 0;
        deck.Throw(turn, card);
        drawnFrom = "";
        var goesOn = deck.Left > LeastStock;
        var response = new DiscardResponse(turn, card, goesOn ? "CONTINUE" : "DRAW");
        var (sortings, deadwood) = Sort(turn);
        table.Tell(turn, "discardResponse", response with { Sortings = sortings, Deadwood = deadwood });
        table.Tell(1 - turn, "discardResponse", response);
        if (goesOn) BeginTurn(1 - turn);
        else EndRound(winner: null);
    }

    /// <summary>The knocker doesn't choose the card to throw away: it is the one that leaves the least deadwood.</summary>
    void LayOpen()
    {
        timeouts[turn] = 0;
        var knocker = Arrangement.Of(deck.HandOf(turn), Taken, laysOpen: true, melds[turn]);
        var showdown = new Showdown(knocker, deck.HandOf(1 - turn), melds[1 - turn]);
        var winner = showdown.Result == RoundResult.Undercut ? 1 - turn : turn;
        var score = new int[2];
        score[winner] = showdown.Points;
        rounds.Add(new(winner, showdown.Result, showdown.Points + rules.BonusFor(showdown.Result)));
        scores[winner] += rounds[^1].Points;
        if (knocker.Discard is { } card) deck.Throw(turn, card);
        TellBoth("discardResponse", new KnockResponse(
            turn, 1 - turn, knocker.Discard, WordFor(showdown.Result), knocker.Points, score, [.. scores],
            Group.Of([.. knocker.Deadwood.Where(loose => loose != knocker.Discard)], knocker.Melds),
            Group.Of(showdown.OthersLoose, showdown.OthersMelds, laidOpen: true),
            Group.Of([], showdown.Table)));
        EndRound(winner);
    }

    static string WordFor(RoundResult result) => result == RoundResult.BigGin ? "BIG_GIN" : result.ToString().ToUpperInvariant();

    void EndRound(int? winner)
    {
        PlayerScore[] results = [new(0, scores[0]), new(1, scores[1])];
        isReady[0] = isReady[1] = false;
        TellBoth("roundEnded", new RoundEnded(results, results));
        (step, hasRound) = (Step.Resting, true);
        if (winner is not { } player) Wait(waits.Draw, Deal);
        else if (scores[player] < rules.TargetScore)
            Wait(waits.Result * (rounds[^1].Result == RoundResult.Knock ? 1 : Celebration), Deal);
        else
        {
            TellBoth("gameEnded", new GameEnded("REGULAR_END", results, results));
            End(winner);
        }
    }

    /// <summary>The turn took too long, so the server ends it. A player who lets this happen twice in a row is out.</summary>
    void RunOut()
    {
        var (player, count) = (turn, timeouts[turn] + 1);
        if (count == MaxTimeouts)
        {
            table.Tell(player, "youTimedOut");
            table.Tell(1 - player, "turnTimeout", player);
            Remove(player);
            return;
        }
        TellBoth("turnTimeout", player);
        if (step == Step.Drawing && options.Contains(Move.Pass)) Pass();
        else
        {
            if (step == Step.Drawing) DrawFrom(Move.Stock);
            Throw(DiscardFrom(deck.HandOf(player)));
        }
        timeouts[player] = count;
    }

    /// <summary>The card without which the hand has the least deadwood. A hand that is all melds can often spare one.</summary>
    Card DiscardFrom(IReadOnlyList<Card> hand) => hand.Where(card => card != Taken).OrderDescending()
        .MinBy(card => Arrangement.Of(hand.Where(other => other != card)).Points);

    /// <summary>
    /// Tells a player that their move isn't allowed, and repeats the request, since their client waits for one. The table keeps what it has
    /// said, so it doesn't repeat a whole book.
    /// </summary>
    void Refuse(string eventName, string? response)
    {
        response = response?[..Math.Min(response.Length, MaxRepeated)];
        table.Tell(turn, "invalidMove",
            new InvalidMove(turn, new(eventName, turn, TurnBound: true, new { response }), string.Join(", ", options)));
        if (step == Step.Drawing) table.Tell(turn, "drawRequest", new DrawRequest(turn, options));
        else AskForDiscard("");
    }

    Arrangement Arrange(int player) => Arrangement.Of(deck.HandOf(player), player == turn ? Taken : null, lying: melds[player]);

    /// <returns>
    /// The hand as the client shows it, and the points of its deadwood: after a draw, what the best discard leaves. The points decide
    /// whether the player may knock.
    /// </returns>
    (Group[][] Sortings, int Deadwood) Sort(int player)
    {
        var sorted = Arrange(player);
        melds[player] = sorted.Melds;
        return ([Group.Of(sorted.Deadwood, sorted.Melds)], sorted.Points);
    }

    void TellBoth(string key, object? value = null)
    {
        table.Tell(0, key, value);
        table.Tell(1, key, value);
    }

    void Wait(double seconds, Action next)
    {
        clock.Dispose();
        clock = table.Later(seconds, next);
    }
}
