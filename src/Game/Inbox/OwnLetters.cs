namespace GinRummy.Game;

/// <summary>Writes letters that follow from the state of the game. Features bind their own.</summary>
interface ILetterWriter
{
    /// <summary>A letter that isn't written again disappears: there is nothing left to do about it.</summary>
    IEnumerable<Letter> Write();
}

/// <summary>The letters that the game writes itself.</summary>
sealed class OwnLetters(AppInboxService inbox, InboxService messages, IEnumerable<ILetterWriter> writers) : IInitializable
{
    const string Prefix = "appInbox.message.custom.";

    public void Initialize() => messages.onInboxUpdate.AddListener(Update);

    public void Update() => inbox.SetOwnLetters(WriteAll());

    /// <summary>Marks a letter as unread again.</summary>
    public void Remind(string kind) => inbox.SetOwnLetters(WriteAll(), Prefix + kind);

    List<Letter> WriteAll() => [.. writers.SelectMany(writer => writer.Write())];

    /// <param name="about">Tells letters of the same kind apart: the id of a club or a player.</param>
    public static Letter Write(LocalizationService texts, string kind, long time, string? about = null) =>
        Letter.Write(texts, Prefix + kind, Prefix + kind + (about == null ? "" : "." + about), time);
}

sealed class UpdateOwnLettersCommand(OwnLetters letters) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => letters.Update();
}
