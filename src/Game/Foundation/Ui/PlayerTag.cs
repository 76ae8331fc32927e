namespace GinRummy.Game;

/// <summary>A player's face and name, with a note below. Names are shown exactly as written, so tags in them have no effect.</summary>
/// <example><code>
/// player = row.AddPlayer().Fill(16, 0, 120, 0);
/// player.Show(friend.name, friend.profileUrls, "friends.online");
/// </code></example>
sealed class PlayerTag(float size) : Component
{
    public AvatarViewInterface Face { get; private set; } = null!;
    public Label Name { get; private set; } = null!;
    public Label Note { get; private set; } = null!;

    protected override void Created()
    {
        this.Size(240, size);
        Face = Object.AddAvatar(size);
        Face.Object.At(Corner.Left);
        var texts = Object.Add("Texts").Fill(size + 12, 0, 0, 0);
        texts.Attach(new Line { Alignment = Corner.Left, Gap = 2 });
        Name = texts.AddPlayersText("", Look.OnTab, Corner.Left);
        Note = texts.AddText("", Look.Note, Corner.Left);
        Name.Fit = Note.Fit = new(SingleLine: true);
    }

    public PlayerTag Show(string? name, ProfileUrls player, string note = "")
    {
        Name.Text = name ?? "";
        Note.SetText(note).Hidden(note == "");
        Face.Show(player);
        return this;
    }
}
