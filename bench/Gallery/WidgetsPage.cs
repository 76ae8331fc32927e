using SkiaSharp;

namespace GinRummy.Gallery;

/// <summary>Buttons, text fields, pictures in all their states, and a popup before a blurred screen.</summary>
static class WidgetsPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Widgets", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);

        page.AddButton("Play").OnClick(() => page.Stage.Sounds.Play("reward")).At(Corner.Top, -112, -100);
        page.AddButton("Buy", ButtonKind.Gold).OnClick(() => page.Stage.Sounds.Play("coin")).At(Corner.Top, 112, -100);
        var closed = page.AddButton("Not now").OnClick(() => { }).At(Corner.Top, -112, -176);
        closed.Interactable = false;
        foreach (var image in closed.Object.All<Image>()) image.Grey = 1;
        page.AddButton("Jetzt kostenlos ausprobieren", ButtonKind.Gold).OnClick(() => Popup(page)).At(Corner.Top, 112, -176);

        var name = AddField(page, "Name", 270, "Your name", 48);
        name.Limit = 16;
        name.Accepts = letter => char.IsLetterOrDigit(letter) || letter is ' ' or '_';
        var count = page.Add<Label>("Count").Write("0 / 16", Look.Note, Corner.Right).Size(100, 20).At(Corner.TopRight, -24, -324);
        name.Changed.AddListener(text => count.Text = $"{text.Length} / 16");
        AddField(page, "Message", 352, "Say something. The enter key begins a new line.", 100).HasLines = true;

        for (var i = 0; i < 5; i++)
        {
            var card = page.Add<Image>("State").Show(CardPictures.Faces[24 + i]).Size(84, 122).At(Corner.Top, (i - 2) * 98, -486);
            if (i == 1) card.Tint = Look.Information;
            if (i == 2) card.Grey = 1;
            if (i == 3) card.Object.Opacity = 0.4f;
            if (i == 4) card.Turned(12);
            page.Add<Label>("Name").Write(new[] { "plain", "tinted", "grey", "faint", "turned" }[i], Look.Note).Size(96, 20).At(Corner.Top, (i - 2) * 98, -622);
        }

        var mixer = page.Stage.Sounds.Master;
        var music = page.Add<SoundSource>("Music").With("music-menu");
        music.Loops = true;
        page.AddButton("Music").OnClick(() => { if (music.IsPlaying) music.Stop(); else music.Play(); }).At(Corner.Top, -112, -668);
        page.AddButton("Quieter", ButtonKind.Gold).OnClick(() => mixer.Fade(mixer.Volume < 1 ? "VolumeUp" : "VolumeDown", 0.5f)).At(Corner.Top, 112, -668);
    }

    static TextField AddField(SceneObject page, string name, float offset, string placeholder, float height)
    {
        var field = page.Add<Image>(name).Show(Look.Field).Along(Edge.Top, height, offset, margin: 20).Object.Attach<TextField>();
        (field.Placeholder, field.Style) = (placeholder, Look.Body);
        return field;
    }

    static void Popup(SceneObject page)
    {
        var stage = page.Stage;
        var popup = stage.Ground.Canvas.Add("Popup").Fill();
        var behind = popup.Add<Image>("Behind").Show(stage.TakeBackdrop()).Size(stage.View.Width, stage.View.Height);
        behind.Tint = new SKColor(150, 160, 190);
        behind.Object.Attach<TouchBlocker>();
        var panel = popup.Add<Image>("Panel").Show(Look.Panel).Size(440, 260);
        panel.Object.Add<Label>("Title").Write("A popup", Look.Title).Size(380, 44).At(Corner.Top, 0, -28);
        panel.Object.Add<Label>("Text").Write("What stood on the screen is blurred behind it.", Look.Body).Size(300, 60).At(0, 10);
        panel.Object.AddButton("Close").OnClick(() => popup.FadeTo(0, 0.15f).Then(popup.Destroy)).At(Corner.Bottom, 0, 28);
        popup.Opacity = 0;
        popup.FadeTo(1, 0.15f);
        panel.Object.Scale = new(0.9f);
        panel.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }
}
