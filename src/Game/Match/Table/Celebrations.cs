using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The animations that celebrate the end of a round, one for each kind of win. Those for the opponent's are quieter.</summary>
sealed class Celebrations(SceneObject place, FeedbackView feedback)
{
    static readonly Picture Ring = Picture.Paint(300, 300, canvas =>
    {
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 7, Color = Look.Gold };
        canvas.DrawCircle(150, 150, 144, line);
    });

    static readonly Picture Band = Picture.Stretch(new(2, 0), (canvas, size) =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(default, new(0, size.Height),
                [Look.Deep.WithAlpha(0), Look.Deep.WithAlpha(215), Look.Deep.WithAlpha(215), Look.Deep.WithAlpha(0)], [0, 0.25f, 0.75f, 1],
                SKShaderTileMode.Clamp),
        };
        canvas.DrawRect(SKRect.Create(size), paint);
    });

    /// <summary>A streak of light, thin at both ends.</summary>
    static readonly Picture Cut = Picture.Paint(300, 14, canvas =>
    {
        using var light = new SKPaint { IsAntialias = true, Color = SKColors.White };
        using var blade = new SKPathBuilder();
        blade.MoveTo(0, 7);
        blade.QuadTo(150, 0, 300, 7);
        blade.QuadTo(150, 14, 0, 7);
        using var path = blade.Detach();
        canvas.DrawPath(path, light);
    });

    /// <summary>Two raps on the table, which send rings across the felt.</summary>
    public void Knock(RoundResult result, Player knocker)
    {
        place.PlaySound("knock");
        SendRings(place, 55);
        // If the gin is the player's own, a larger word follows.
        var isGin = result is RoundResult.Gin or RoundResult.BigGin;
        if (knocker == Player.Opponent || !isGin) SayWhoKnocks(knocker, isGin);
    }

    /// <summary>Shows who has knocked until the cards are laid open, or longer if no larger word follows.</summary>
    void SayWhoKnocks(Player knocker, bool isGin)
    {
        var (text, colour) =
            knocker == Player.LocalPlayer ? ("table.knocks", Look.Gold) : (feedback.Say("opponentKnocked"), SKColors.White);
        var word = place.AddText(text, new(54, 800) { Colour = colour, Shadow = new(0, 0, 0, 160) }).Size(500, 70).At(0, 188);
        word.Fit = new(SingleLine: true, Shrinks: true);
        word.Object.Opacity = 0;
        word.Object.Scale = new(0.5f);
        word.FadeTo(1, 0.1f);
        word.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        // While the hands open, the middle is free. That takes 1.25 seconds at least.
        if (!isGin) word.SlideYTo(0, 0.25f).After(0.8f).Ease(Easing.InOutCubic);
        word.FadeTo(0, 0.2f).After(isGin ? 0.85f : 1.8f).Then(word.Object.Destroy);
    }

    static void SendRings(SceneObject place, float height)
    {
        for (var i = 0; i < 2; i++)
        {
            var ring = place.Add<Image>("Ring").Show(Ring).Size(300, 300).At(0, height);
            ring.Object.Scale = new(0.2f);
            ring.Object.Opacity = 0;
            ring.FadeTo(0.9f, 0.01f).After(i * 0.15f);
            ring.ScaleTo(1.25f, 0.55f).After(i * 0.15f);
            ring.FadeTo(0, 0.4f).After(0.16f + i * 0.15f).Then(ring.Object.Destroy);
        }
    }

    /// <summary>A gin, a big gin or an undercut.</summary>
    public async Task Play(RoundResult result, Player winner)
    {
        var isPlayers = winner == Player.LocalPlayer;
        var show = place.Add($"{result}").Fill();
        var band = show.Add<Image>("Band").Show(Band).Size(2 * Look.Overhang, 250).Object;
        band.Opacity = 0;
        if (!isPlayers) band.AddText("table.opponent", Look.Heading with { Colour = Look.QuietOnFelt }).Size(400, 30).At(0, 82);
        var isCut = result == RoundResult.Undercut;
        var isFestive = isPlayers && !isCut;
        if (isFestive) show.Add<Image>("Rays").Show(Festive.Rays).Size(560, 560).Object.Opacity = 0;
        foreach (var (i, piece) in (isFestive ? Festive.Confetti : []).Index())
            show.Add<Particles>("Confetti").At(100 * i - 200, 0).Picture = piece;
        var style = new TextStyle(result switch { RoundResult.Gin => 124, RoundResult.BigGin => 96, _ => 88 }, 800);
        var (first, second) = (AddWord("First"), AddWord("Second"));
        var (left, right) = (first.PreferredWidth, second.PreferredWidth);
        var gap = isCut || right == 0 ? 0 : 44;
        first.Object.Parent!.At(-(right + gap) / 2, 0);
        second.Object.Parent!.At((left + gap) / 2, 0);
        if (isCut)
        {
            if (isPlayers) show.Add<Particles>("Sparks").At((left - right) / 2, 0).Picture = Festive.Spark;
            show.Add<Image>("Cut").Show(Cut).Size(300, 14).At((left - right) / 2, 0).Object.Turned(70).Opacity = 0;
        }

        var timeline = show.Attach(new Timeline(ClipOf(result, isPlayers)));
        show.PlaySound(!isPlayers
            ? "lose" : result switch { RoundResult.BigGin => "win", RoundResult.Gin => "gin", _ => "reward" });
        await timeline.Over;
        show.Destroy();

        // Large letters with a darker foot, like the buttons.
        Label AddWord(string name)
        {
            var word = show.Add(name).Size(10, 100);
            word.Opacity = 0;
            var text = $"table.{result}.{name}";
            word.AddText(text, style with { Colour = isPlayers ? Tone.Gold.Foot : Tone.Quiet.Foot }).Size(600, 160).At(0, -6);
            return word.AddText(text, style with { Colour = isPlayers ? Look.Gold : SKColors.White }).Size(600, 160);
        }
    }

    static Clip ClipOf(RoundResult result, bool isPlayers)
    {
        var length = result == RoundResult.BigGin ? 2.5f : 1.9f;
        var clip = new Clip(length).Fade("Band", 1).During(0, 0.2f);
        _ = result switch
        {
            // The word springs up.
            RoundResult.Gin => clip
                .Fade("First", 1).During(0.05f, 0.1f)
                .Scale("First", 1).From(0.2f).During(0.05f, 0.4f).Ease(Easing.OutBack),
            // The two words come in from either side, meet, and grow.
            RoundResult.BigGin => clip
                .Fade("First", 1).During(0.05f, 0.1f).Move("First", 0, 0).From(-420, 0).During(0.05f, 0.35f)
                .Fade("Second", 1).During(0.2f, 0.1f).Move("Second", 0, 0).From(420, 0).During(0.2f, 0.35f)
                .Scale("First", 1.14f).During(0.6f, 0.25f).Ease(Easing.OutBack)
                .Scale("Second", 1.14f).During(0.6f, 0.25f).Ease(Easing.OutBack),
            // One word, which is then cut through.
            _ => clip
                .Fade("First", 1).During(0.05f, 0.12f).Fade("Second", 1).During(0.05f, 0.12f)
                .Move("First", 0, 0).From(0, 70).During(0.05f, 0.25f).Move("Second", 0, 0).From(0, 70).During(0.05f, 0.25f)
                .Move("First", -10, 13).During(0.5f, 0.16f).Ease(Easing.OutBack).Turn("First", 4).During(0.5f, 0.16f).Ease(Easing.OutBack)
                .Move("Second", 10, -13).During(0.5f, 0.16f).Ease(Easing.OutBack)
                .Turn("Second", -4).During(0.5f, 0.16f).Ease(Easing.OutBack)
                .Fade("Cut", 1).During(0.42f, 0.03f).Move("Cut", -48, -132).From(48, 132).During(0.42f, 0.16f)
                .Fade("Cut", 0).During(0.54f, 0.12f)
                .Call(0.42f, show => show.PlaySound("swipe")),
        };
        if (isPlayers) clip.Call(result == RoundResult.Undercut ? 0.5f : 0.3f, show => Throw(show, result));
        if (isPlayers && result == RoundResult.BigGin) clip.Call(0.6f, show => SendRings(show, 0)).Call(1.1f, show => Throw(show, result));
        // They don't turn: at the table there is already much else to draw.
        if (isPlayers && result != RoundResult.Undercut)
            clip.Fade("Rays", 1).During(0.1f, 0.2f).Scale("Rays", 1).From(0.5f).During(0.1f, 0.4f).Ease(Easing.OutBack);
        return clip.Fade(0).During(length - 0.25f, 0.25f);
    }

    static void Throw(SceneObject show, RoundResult result) => show.Throw(result == RoundResult.Gin ? 14 : 26);
}
