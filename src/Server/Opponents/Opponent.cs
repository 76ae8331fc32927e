namespace GinRummy.Server;

/// <summary>
/// Plays at a table for the computer. It is told what every player is told, and answers like every player: it knows its own hand and the
/// cards that lay open, and nothing else.
/// </summary>
abstract class Opponent(Match match, int seat, Random random, ITable table, double[] thinking)
{
    /// <summary>Choosing where to draw takes less time than choosing what to discard.</summary>
    const double Drawing = 0.5;

    IDisposable? thought;
    GameSetup? rules;

    /// <summary>Whether the cards of a round are still being dealt.</summary>
    bool isDealing;

    protected Memory Memory { get; } = new();
    protected int Limit { get; private set; }
    protected int TargetScore => rules!.TargetScore;
    protected int RoundBonus => rules!.RoundBonus;

    /// <summary>The points in the match, its own first.</summary>
    protected (int Own, int Other) Score { get; private set; }

    protected Random Random => random;

    /// <summary>Null for one who does nothing but play.</summary>
    public Manners? Manners { get; init; }

    /// <param name="doubt">From 0, for an obvious move, to 1.</param>
    /// <returns>One of the options.</returns>
    protected abstract string ChooseDraw(string[] options, out double doubt);

    /// <param name="open">The card just taken from the pile.</param>
    /// <returns>Null to knock.</returns>
    protected abstract Card? ChooseDiscard(Card? open, Arrangement sorted, bool canKnock, out double doubt);

    public void Hear(object? message)
    {
        Manners?.Hear(message);
        switch (message)
        {
            case GameSetup setup:
                rules = setup;
                break;
            case RoundSetup round:
                Memory.Begin(CardsOf(round.Sortings), round.TopDiscardPileCard);
                (Limit, isDealing) = (round.TargetDeadwood, true);
                break;
            case DrawRequest request when request.Responder == seat:
                var choice = ChooseDraw(request.Options, out var doubt);
                Think(doubt, () => match.Draw(seat, choice), Drawing);
                break;
            case DrawResponse response when response.Responder != seat:
                Memory.OtherDraws(response.Response);
                isDealing = false;
                break;
            case DiscardRequest request:
                if (request.Response != "") Memory.Draw(request.DrawnCard, request.Response);
                Discard(request);
                break;
            case DiscardResponse response:
                Memory.Put(response.DiscardedCard);
                if (response.Responder == seat) Memory.Hand &= ~response.DiscardedCard.Bit;
                break;
            case KnockResponse knock:
                Score = (knock.Total[seat], knock.Total[1 - seat]);
                break;
            case RoundEnded:
                match.Skip(seat);
                break;
            case GameEnded:
                thought?.Dispose();
                break;
        }
    }

    void Discard(DiscardRequest request)
    {
        Card? taken = request.Response == Move.Pile ? request.DrawnCard : null;
        var sorted = Arrangement.Of(MeldSearch.CardsOf(Memory.Hand), taken);
        var card = ChooseDiscard(taken, sorted, request.Options.Contains(Move.Knock), out var doubt);
        Think(doubt, () =>
        {
            if (card == null) match.Knock(seat);
            else match.Discard(seat, card);
        });
    }

    /// <summary>
    /// Makes a move after a while. Hard choices take longer, and now and then a player is lost in thought. Nobody moves before the cards
    /// have been dealt.
    /// </summary>
    /// <param name="share">What part of the usual time to take.</param>
    void Think(double doubt, Action act, double share = 1)
    {
        var (least, most) = (thinking[0], thinking[1]);
        var time = least + (most - least) * (0.6 * random.NextDouble() + 0.6 * doubt);
        if (random.Next(25) == 0) time += (most - least) * random.NextDouble();
        time *= share;
        if (isDealing) time += rules!.DealingTime;
        isDealing = false;
        thought?.Dispose();
        thought = table.Later(time * (Manners?.Pace ?? 1), act);
    }

    static ulong CardsOf(Group[][] sortings) => Card.Bits(sortings[0].SelectMany(group => group.Cards));
}
