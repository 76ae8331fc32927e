namespace GinRummy.Server;

partial record Settings
{
    /// <summary>By name.</summary>
    public required Dictionary<string, Temper> Tempers { get; init; }

    public required Habits Habits { get; init; }
}

/// <summary>What a computer player says by itself, with the probability of each sticker, and how it behaves.</summary>
/// <param name="Loss">After a round that the player has won.</param>
/// <param name="BadLoss">The same after a gin or an undercut.</param>
/// <param name="Win">After a round that it has won itself.</param>
/// <param name="Farewell">After the last round.</param>
/// <param name="Answers">The probability that it answers a sticker.</param>
/// <param name="GivesUp">The probability that it leaves a hopeless match, at the beginning of each round.</param>
sealed record Temper(
    Dictionary<string, double> Greeting, Dictionary<string, double> Loss, Dictionary<string, double> BadLoss,
    Dictionary<string, double> Win, Dictionary<string, double> Farewell, double Answers, double GivesUp);

/// <summary>What all computer players have in common.</summary>
/// <param name="Remarks">The most stickers that one sends by itself in a match, the last one at its end.</param>
/// <param name="Pause">The least time between them, in seconds.</param>
/// <param name="Answers">The most stickers that one answers in a match.</param>
/// <param name="Replies">The answers that fit each sticker.</param>
/// <param name="Teasing">Stickers that beginners don't get, nor players who have just lost a match.</param>
/// <param name="Beginner">After this many matches, a player is no beginner any more.</param>
/// <param name="Hurry">How long one thinks after an apology, as a factor.</param>
/// <param name="Hopeless">A match is hopeless with at most the first number of points against at least the second.</param>
sealed record Habits(
    int Remarks, double Pause, int Answers, Dictionary<string, string[]> Replies, string[] Teasing, int Beginner, double Hurry,
    int[] Hopeless);

/// <summary>
/// Makes a computer player somebody to play with: it greets, answers and sulks, and now and then it gives up. It throws dice of its own, and
/// others for what it says, so that the same cards are played whatever is said.
/// </summary>
sealed class Manners(
    Match match, int seat, Random dice, ITable table, Settings settings, ComputerPlayer computer, Player player, bool areFriends)
{
    public const string Friendly = "friendly";

    /// <summary>Said by whoever was too slow.</summary>
    const string Sorry = "oops";

    readonly Random words = new(dice.Next());
    readonly Habits habits = settings.Habits;
    readonly Waits waits = settings.Waits;

    /// <summary>The very first opponent is friendly, too, so that new players find out that one can talk here.</summary>
    readonly Temper temper = settings.Tempers[areFriends || player.MatchesPlayed == 0 ? Friendly : computer.Temper];

    readonly bool isBeginner = player.MatchesPlayed < settings.Habits.Beginner, hasJustLost = player.WinsInARow == 0;

    (int Own, int Other) score;
    int targetScore, remarks, answers;
    bool hasGreeted, hasJustTalked;

    /// <summary>What there is to say about the round that is ending.</summary>
    Dictionary<string, double>? comment;

    /// <summary>What it has said last.</summary>
    string? said;

    IDisposable? answer;

    /// <summary>How long it thinks, as a factor.</summary>
    public double Pace { get; private set; } = 1;

    public void Hear(object? message)
    {
        switch (message)
        {
            case GameSetup rules:
                targetScore = rules.TargetScore;
                break;
            case RoundSetup:
                Pace = 1;
                // It looks at its cards first.
                if (IsHopeless && dice.NextDouble() < temper.GivesUp) table.Later(waits.Dealing + Moment(dice), () => match.Leave(seat));
                break;
            case DrawRequest request when request.Responder == seat && !hasGreeted:
                hasGreeted = true;
                Remark(temper.Greeting);
                break;
            case KnockResponse knock:
                var isWon = knock.Total[seat] > score.Own;
                score = (knock.Total[seat], knock.Total[1 - seat]);
                comment = Math.Max(score.Own, score.Other) >= targetScore ? temper.Farewell
                    : isWon ? temper.Win
                    : knock.Result == "KNOCK" ? temper.Loss : temper.BadLoss;
                break;
            // Only now has the player surely heard of the knock, and after the end of a match nobody can talk any more.
            case RoundEnded when comment != null:
                Remark(comment);
                comment = null;
                break;
            case ChatMessage heard when heard.SrcUserIndex != seat:
                answer?.Dispose();
                answer = table.Later(Moment(words), () => Answer(heard.Message));
                break;
        }
    }

    bool IsHopeless => !isBeginner && score.Own <= habits.Hopeless[0] && score.Other >= habits.Hopeless[1];

    double Moment(Random dice) => waits.Answer[0] + (waits.Answer[1] - waits.Answer[0]) * dice.NextDouble();

    void Remark(Dictionary<string, double> sayings)
    {
        var chance = words.NextDouble();
        var sticker = sayings.FirstOrDefault(saying => (chance -= saying.Value) < 0).Key;
        // The last one is kept for the end of the match.
        var most = sayings == temper.Farewell ? habits.Remarks : habits.Remarks - 1;
        if (sticker == null || !Fits(sticker) || hasJustTalked || remarks >= most) return;
        remarks++;
        hasJustTalked = true;
        table.Later(habits.Pause, () => hasJustTalked = false);
        Say(sticker);
    }

    void Answer(string sticker)
    {
        var replies = Array.FindAll(habits.Replies.GetValueOrDefault(sticker, []), Fits);
        if (replies.Length == 0 || answers >= habits.Answers || words.NextDouble() >= temper.Answers) return;
        answers++;
        // "Good luck!" is answered with "Good luck!" only by who hasn't said it just before.
        if (Array.FindAll(replies, reply => reply != said) is { Length: > 0 } others) replies = others;
        var reply = replies[words.Next(replies.Length)];
        if (reply == Sorry) Pace = habits.Hurry;
        Say(reply);
    }

    void Say(string sticker)
    {
        said = sticker;
        match.Chat(seat, sticker);
    }

    bool Fits(string sticker) => !(isBeginner || hasJustLost) || !habits.Teasing.Contains(sticker);
}
