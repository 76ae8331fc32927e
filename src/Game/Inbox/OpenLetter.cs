using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A letter on paper, in front of the others.</summary>
sealed class OpenLetter
{
    static readonly SKColor Ink = SKColor.Parse("#1C2333"), Pale = SKColor.Parse("#6B7285");
    static readonly Picture Paper = Shapes.Panel(24, SKColors.White, SKColor.Parse("#F3EBD8"), new(255, 255, 255, 120), shadow: 16);

    /// <summary>For what is on at the house: coloured paper with a frame printed on it.</summary>
    public static readonly ViewTemplate Poster = place =>
    {
        place.Add<Image>("Poster").Show(Shapes.Panel(24, SKColor.Parse("#FFF0C9"), SKColor.Parse("#F3C98B"))).Fill();
        return place.Add<Image>("Frame").Show(Shapes.Panel(16, default, default, SKColor.Parse("#B9434A"))).Fill(7, 7, 7, 7).Object;
    };

    /// <summary>Seconds after a tap until the buttons can be used again, in case their link led nowhere.</summary>
    const float Rest = 3;

    readonly SceneObject layer;
    readonly IEventStreamDispatcher events;
    readonly Button main;
    readonly Button? other;

    public OpenLetter(SceneObject canvas, Letter letter, string time, IAssetManager assets, IEventStreamDispatcher events)
    {
        (Letter, this.events) = (letter, events);
        layer = canvas.Add("Letter").Fill();
        layer.Lift = 300;
        var panel = layer.AddDialog(460);
        panel.Get<Image>()!.Show(Paper);
        var paper = panel.Add("Paper").Fill();
        paper.Attach<FixedSize>().IgnoresGroup = true;
        paper.Attach(new TemplatePlace(assets)).Show(letter.prefab);
        if (string.IsNullOrWhiteSpace(letter.banner)) panel.AddPicture($"{letter.image}|Letter", 104);
        else panel.AddPicture($"{letter.banner}|Letter", 396, 154);
        panel.AddTitle("").Write(letter.title, new TextStyle(28, 700) { Colour = Ink, LineHeight = 1.15f });
        if (time != "") panel.AddText("", Look.Note with { Colour = Pale }).Text = time;
        panel.AddBody("").Write(letter.text!, Look.Body with { Colour = Ink, LineHeight = 1.4f }, Corner.Left);
        panel.AddPlace(4);
        var confirm = string.IsNullOrWhiteSpace(letter.confirmText) ? "appInbox.confirm.text" : letter.confirmText;
        if (string.IsNullOrWhiteSpace(letter.deeplink2)) main = panel.AddButton(confirm);
        else
            (other, main) =
                panel.AddChoice(string.IsNullOrWhiteSpace(letter.dismissText) ? "appInbox.dismiss.text" : letter.dismissText, confirm);
        main.OnClick(() => Follow(main, letter.deeplink));
        other?.OnClick(() => Follow(other, letter.deeplink2));
        // The cross is made for dark dialogs, and could hardly be seen on paper.
        panel.AddCloseButton().OnClick(Leave).Face!.Get<Image>()!.Tint = Pale;
    }

    public Letter Letter { get; }

    void Follow(Button button, string? links)
    {
        button.SetBusy();
        main.Object.Interactable = false;
        if (other != null) other.Object.Interactable = false;
        events.Enqueue(new AppInboxLinksAction(links ?? InternalDeeplinks.CloseActiveMessage));
        layer.After(Rest, () =>
        {
            main.SetBusy(false);
            other?.SetBusy(false);
        });
    }

    public void Leave() => events.Enqueue(new AppInboxLinksAction(Letter.deleteDeeplink ?? InternalDeeplinks.CloseActiveMessage));

    public void Close()
    {
        layer.Touchable = false;
        layer.FadeTo(0, 0.15f).Then(layer.Destroy);
    }
}

/// <summary>Links for buttons that do something to the letter itself.</summary>
static class InternalDeeplinks
{
    public const string CloseActiveMessage = "com.velloran.cardgame://?action=closeActiveInboxMessage";
}
