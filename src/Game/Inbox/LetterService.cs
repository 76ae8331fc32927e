using System.Text.Json;

namespace GinRummy.Game;

/// <summary>
/// The letters that the house sends to its players. The server knows which ones there are and which have been
/// read; what they say is in the game's own texts.
/// </summary>
sealed class LetterService(IBackendService backend, Queries queries, Mutations mutations, LocalizationService texts)
{
    const string Address = "social/rest/gin/letters";

    /// <summary>Ids of letters that the player has read or thrown away, until the server knows about it.</summary>
    readonly HashSet<string> read = [], thrownAway = [];

    readonly Reload reload = new();

    public List<Letter> All { get; private set; } = [];

    public Signal onChanged { get; } = new();

    /// <summary>Loads the letters. If that fails, the old ones stay.</summary>
    public Task Load() => reload.Run(async () =>
    {
        try { Take(await queries.AskFresh(async () => (await backend.MakeRequest(Write(new()))).Data)); }
        catch (ResponseException error) { error.Log(); }
    });

    void Take(string answer)
    {
        try
        {
            All =
            [
                .. from letter in Json.Read<List<Sent>>(answer) ?? []
                   let key = "letter." + letter.id
                   // Letters without texts are meant for newer versions of the game.
                   where texts.HasContent(key + ".title") && !thrownAway.Contains(letter.id)
                   select Letter.Write(texts, key, key, letter.sentTs) with
                   {
                       expirationTimestamp = letter.expireTs, isRead = letter.isRead || read.Contains(letter.id),
                   },
            ];
            onChanged.Invoke();
        }
        catch (JsonException error) { error.Log(); }
    }

    public void MarkAsRead(Letter letter) => Tell(read, IdOf(letter), id => new() { read = [id] }).Forget();

    public void Delete(Letter letter)
    {
        if (All.Remove(letter)) Tell(thrownAway, IdOf(letter), id => new() { thrownAway = [id] }).Forget();
    }

    static string IdOf(Letter letter) => letter.id["letter.".Length..];

    async Task Tell(HashSet<string> untold, string id, Func<string, Deed> deed)
    {
        untold.Add(id);
        try { await mutations.Send(Write(deed(id))); }
        finally { untold.Remove(id); }
    }

    static Request Write(Deed deed) => new(Address) { body = JsonSerializer.Serialize(deed) };

    sealed record Sent(string id = "", long sentTs = 0, long expireTs = 0, bool isRead = false);

    /// <summary>What the player has done with their letters.</summary>
    sealed record Deed
    {
        public string[] read { get; init; } = [];
        public string[] thrownAway { get; init; } = [];
    }
}
