using System.Numerics;

namespace GinRummy.Game;

/// <summary>A player's picture, with a hand of the cards that they play with.</summary>
/// <param name="side">The side of the table: <see cref="Above"/> or <see cref="Below"/>.</param>
sealed class MatchingSeat(int side) : Component
{
    public const int Above = 1, Below = -1;

    /// <summary>How far each player is from the middle.</summary>
    public const float Height = 215;

    const float Face = 140;

    readonly Image[] cards = new Image[Hand.Count];
    AvatarViewInterface avatar = null!;
    Label name = null!;

    protected override void Created()
    {
        this.Size(300, 300).At(0, side * Height);
        for (var i = 0; i < cards.Length; i++)
        {
            var place = Hand.PlaceOf(i, side);
            cards[i] = Object.Add<Image>($"Card{i}").Show("card-back").Size(Hand.CardWidth, Hand.CardWidth * 140 / 96)
                .At(place.X, place.Y).Turned(Hand.AngleOf(i, side));
        }
        avatar = Object.AddAvatar(Face);
        name = Object.AddPlayersText("", Look.Heading).Size(360, 32).At(0, side * 88);
        name.Fit = new(SingleLine: true);
    }

    public void Show(string player, ProfileUrls pictures)
    {
        name.Text = player;
        avatar.Show(pictures);
    }

    public void ShowLevel(long level) => avatar.ShowLevel(level);

    public void ShowCardback(string? picture) => Array.ForEach(cards, card => card.Show($"{picture}|card-back"));

    /// <summary>Moves to the player's place on the card table.</summary>
    public void GoToTable()
    {
        const float Seconds = 0.45f, Size = 58;
        var table = Stage.Canvas;
        name.FadeTo(0, 0.15f);
        avatar.Object.ScaleTo(Size / Face, Seconds).Ease(Easing.InOutCubic);
        avatar.Object.MoveTo(new Vector2(table.Left + 49, side == Above ? table.Top - 52 : table.Bottom + 52), Seconds)
            .Ease(Easing.InOutCubic);
    }
}

/// <summary>The cards of a <see cref="MatchingSeat"/>, and how they move.</summary>
static class Hand
{
    public const int Count = 5;
    public const float CardWidth = 84;

    static int FromMiddle(int card) => card - Count / 2;

    public static Vector2 PlaceOf(int card, int side) => new(FromMiddle(card) * 34, side * (5 * FromMiddle(card) * FromMiddle(card) - 82));
    public static float AngleOf(int card, int side) => FromMiddle(card) * side * 13;

    /// <summary>Spreads the cards from one behind the player's face to the whole fan.</summary>
    public static Clip Spread(this Clip clip, string seat, int side, float start)
    {
        const float Seconds = 0.35f;
        for (var i = 0; i < Count; i++)
        {
            var place = PlaceOf(i, side);
            clip.Fade($"{seat}/Card{i}", 1).During(start, 0.05f)
                .Move($"{seat}/Card{i}", 0, 0).From(-place.X, -place.Y * 0.7f).During(start, Seconds).Ease(Easing.OutBack)
                .Turn($"{seat}/Card{i}", AngleOf(i, side)).From(0).During(start, Seconds).Ease(Easing.OutBack);
        }
        return clip;
    }

    /// <summary>Hides the cards of a player who hasn't agreed to the match yet.</summary>
    public static Clip PutAway(this Clip clip, string seat)
    {
        for (var i = 0; i < Count; i++) clip.Fade($"{seat}/Card{i}", 0).During(0, 0.01f);
        return clip;
    }

    /// <summary>All cards fly together to where the stock will lie.</summary>
    public static Clip Gather(this Clip clip, string seat, int side)
    {
        const float Seconds = 0.35f;
        var stock = new Vector2(-78, 55 - side * MatchingSeat.Height);
        for (var i = 0; i < Count; i++)
        {
            var (way, start) = (stock - PlaceOf(i, side), 0.04f * i);
            clip.Move($"{seat}/Card{i}", way.X, way.Y).During(start, Seconds).Ease(Easing.InOutCubic)
                .Turn($"{seat}/Card{i}", 0).During(start, Seconds)
                .Scale($"{seat}/Card{i}", CardPictures.Size.X / CardWidth).During(start, Seconds);
        }
        return clip;
    }

    /// <summary>Moves the player's cards one after the other, as if fingers were drumming on them.</summary>
    public static Clip Drum(this Clip clip, float height)
    {
        for (var i = 0; i < Count; i++)
        {
            var start = height == 0 ? 0 : 0.8f + 0.09f * i;
            if (height > 0) clip.Move($"Player/Card{i}", 0, height).During(start, 0.12f);
            clip.Move($"Player/Card{i}", 0, 0).During(start + (height > 0 ? 0.12f : 0), 0.2f);
        }
        return clip;
    }
}
