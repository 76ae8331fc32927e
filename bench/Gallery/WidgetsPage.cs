namespace GinRummy.Gallery;

/// <summary>Buttons, text fields, pictures in all their states, and a popup in front of a blurred screen.</summary>
static class WidgetsPage
{
    public static void Build(SceneObject page)
    {
        page.Add<Label>("Title").Write("Widgets", Look.Title).Size(400, 44).At(Corner.Top, 0, -28);

        page.AddButton("Play").OnClick(() => page.PlaySound("reward")).At(Corner.Top, -112, -100);
        page.AddButton("Buy", ButtonKind.Gold).OnClick(() => page.PlaySound("coin")).At(Corner.Top, 112, -100);
        var closed = page.AddButton("Not now").OnClick(() => { }).At(Corner.Top, -112, -176);
        closed.Interactable = false;
        foreach (var image in closed.Object.All<Image>()) image.Grey = 1;
        page.AddButton("Jetzt kostenlos ausprobieren", ButtonKind.Gold).OnClick(() => Popup(page.Stage)).At(Corner.Top, 112, -176);

        var name = page.AddField("Your name", 16).Along(Edge.Top, 48, 270, margin: 20);
        name.Accepts = letter => char.IsLetterOrDigit(letter) || letter is ' ' or '_';
        var count = page.Add<Label>("Count").Write("0 / 16", Look.Note, Corner.Right).Size(100, 20).At(Corner.TopRight, -24, -324);
        name.Changed.AddListener(text => count.Text = $"{text.Length} / 16");
        page.AddField("Say something. The enter key begins a new line.").Along(Edge.Top, 100, 352, margin: 20).HasLines = true;

        for (var i = 0; i < 5; i++)
        {
            var card = page.Add<Image>("State").Show(CardPictures.Faces[24 + i]).Size(84, 122).At(Corner.Top, (i - 2) * 98, -486);
            if (i == 1) card.Tint = Look.Information;
            if (i == 2) card.Grey = 1;
            if (i == 3) card.Object.Opacity = 0.4f;
            if (i == 4) card.Turned(12);
            page.Add<Label>("Name").Write(new[] { "plain", "tinted", "grey", "faint", "turned" }[i], Look.Note).Size(96, 20)
                .At(Corner.Top, (i - 2) * 98, -622);
        }

        var mixer = page.Stage.Sounds.Master;
        var music = page.Add<SoundSource>("Music").With("music-menu");
        music.Loops = true;
        page.AddButton("Music").OnClick(() => { if (music.IsPlaying) music.Stop(); else music.Play(); }).At(Corner.Top, -112, -668);
        page.AddButton("Quieter", ButtonKind.Gold).OnClick(() => mixer.Fade(mixer.Volume < 1 ? "VolumeUp" : "VolumeDown", 0.5f))
            .At(Corner.Top, 112, -668);
    }

    /// <summary>A separate scene in front of a still picture of the one below.</summary>
    static async void Popup(Stage stage)
    {
        stage.Scenes.Register("Popup", scene =>
        {
            var panel = scene.Canvas.AddDialog();
            panel.AddTitle("A popup");
            panel.AddBody("What stood on the screen is blurred behind it.");
            panel.AddButton("Close").At(Corner.Bottom, 0, 28).OnClick(() =>
            {
                stage.Ground.IsFrozen = false;
                stage.Scenes.Unload(scene);
            });
        });
        await stage.Scenes.Load("Popup");
        stage.Ground.IsFrozen = true;
    }
}
