using System.Numerics;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A card with a present on it.</summary>
sealed class DailyBonusCardView(LocalizationService texts, RewardPictures pictures) : Component
{
    static readonly TextStyle AmountStyle = new(26, 800) { Colour = SKColor.Parse("#1C2333"), EqualDigits = true };

    static readonly Picture Light = Picture.Paint(220, 290, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, Color = Look.Gold.WithAlpha(190) };
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 13);
        paint.MaskFilter = blur;
        canvas.DrawRoundRect(SKRect.Create(35, 37, 150, 216), 14, 14, paint);
    });

    SceneObject sides = null!, face = null!;
    Image back = null!, glow = null!, paper = null!, icon = null!;
    Label amount = null!;
    Button button = null!;

    public Signal Clicked => button.Clicked;
    public bool Interactable { set => button.Interactable = value; }

    protected override void Created()
    {
        this.Size(146, 213);
        button = Object.Attach<Button>();
        button.Interactable = false;
        sides = Object.Add("Sides").Fill();
        back = sides.Add<Image>("Back").Show("card-back").Fill();
        face = sides.Add("Face").Fill();
        glow = face.Add<Image>("Glow").Show(Light).Size(220, 290).Hidden();
        paper = face.Add<Image>("Paper").Show("BonusCard0").Fill();
        icon = face.Add<Image>("Icon").Size(94, 94).At(0, 18);
        amount = face.AddText("", AmountStyle).Size(122, 32).At(0, -58);
        amount.Fit = new(SingleLine: true, Shrinks: true);
        face.Active = false;
    }

    public void ShowBack(string? picture) => back.Show($"{picture}|card-back");

    public void Show(DailyBonusCard card)
    {
        glow.Hidden(!card.Glows);
        paper.Show($"{card.Face}|BonusCard0");
        icon.Show(pictures.Of(card.Reward.name, card.Icon));
        texts.Describe(card);
        amount.Text = texts.Say("dailyBonus.card.reward");
    }

    public async Task Turn(bool isOpen, float delay = 0)
    {
        if (face.Active == isOpen) return;
        await sides.ScaleTo(new Vector2(0, 1.06f), 0.1f).After(delay).Ease(Easing.InQuad);
        if (Object.IsDestroyed) return;
        this.PlaySound("card-flip");
        (face.Active, back.Object.Active) = (isOpen, !isOpen);
        await sides.ScaleTo(1, 0.12f);
    }
}
