using System.Text.Json;

namespace GinRummy.Game;

/// <summary>The letters that the house writes to its players. A service knows which ones there are, and which were read; the words are in our texts.</summary>
sealed class LetterService(IBackendService backend, LocalizationService texts)
{
    const string Address = "social/rest/gin/letters";

    public List<AppInboxMessage> messages { get; private set; } = [];

    public Signal onChanged { get; } = new();

    /// <summary>Looks for new ones. If that fails, those that are here stay.</summary>
    public async Task Load()
    {
        if (await Ask(new()) is not { } letters) return;
        messages =
        [
            .. from letter in letters
               let key = "letter." + letter.id
               // Newer versions of the game may know more of them.
               where texts.HasContent(key + ".title")
               select AppInboxMessage.Write(texts, key, key, letter.sentTs) with { isRead = letter.isRead },
        ];
        onChanged.Invoke();
    }

    public void MarkAsRead(AppInboxMessage message) => Ask(new() { read = [IdOf(message)] }).Forget();

    public void Delete(AppInboxMessage message)
    {
        if (messages.Remove(message)) Ask(new() { thrownAway = [IdOf(message)] }).Forget();
    }

    static string IdOf(AppInboxMessage message) => message.messageId["letter.".Length..];

    /// <summary>What doesn't get through is as before at the next start.</summary>
    async Task<List<Letter>?> Ask(Changes changes)
    {
        try { return Json.Read<List<Letter>>((await backend.MakeRequest(new(Address) { body = JsonSerializer.Serialize(changes) })).Data); }
        catch (Exception error) when (error is ResponseException or JsonException)
        {
            error.Log();
            return null;
        }
    }

    sealed record Letter(string id = "", long sentTs = 0, bool isRead = false);

    sealed record Changes
    {
        public string[] read { get; init; } = [];
        public string[] thrownAway { get; init; } = [];
    }
}
