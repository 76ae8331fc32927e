using System.Text.Json;

namespace GinRummy.Game;

/// <summary>The answer of an outside account when a player has signed in.</summary>
/// <param name="expiresIn">Seconds until the login ends.</param>
sealed record AccountLogin(string id, string name, string token, long expiresIn)
{
    /// <summary>Keeps the token out of every log.</summary>
    public override string ToString() => $"login of {id}";
}

/// <summary>
/// The window in which players sign in to an outside account. Other companies' windows don't open here, so it leads to accounts that the
/// game's server keeps instead.
/// </summary>
sealed class AccountWindow(WebRequests web, RunTimeConfigService settings, IPopupService popups)
{
    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(15);

    TaskCompletionSource<AccountLogin?> asked = new();

    /// <returns>Null if the player has changed their mind.</returns>
    /// <exception cref="ResponseException">The accounts can't be reached.</exception>
    public Task<AccountLogin?> SignIn()
    {
        Leave();
        asked = new();
        popups.ShowSurely(PopupNames.AccountWindow);
        return asked.Task;
    }

    public void Leave() => asked.TrySetResult(null);

    /// <summary>Opens the account, or makes one if nobody has that name yet.</summary>
    /// <returns>The text that says why the player can't enter; null: they have.</returns>
    public async Task<string?> Enter(string name, string password)
    {
        var question = asked;
        var answer = await web.Send(new(settings.CurrentConfig.Server + "/accounts/sign-in")
        {
            Body = JsonSerializer.Serialize(new { name, password }),
            MaxRetries = 0,
            Timeout = Timeout,
        });
        if (answer.StatusCode == 403) return "account.window.wrong";
        if (answer.StatusCode == 429) return "account.window.wait";
        try
        {
            if (!answer.Success) throw new ResponseException(answer.ErrorMessage ?? "No answer", answer.StatusCode);
            question.TrySetResult(Json.Read<AccountLogin>(answer.Text!));
        }
        catch (ResponseException error) { question.TrySetException(error); }
        catch (JsonException error) { question.TrySetException(new ResponseException(error.Message, answer.StatusCode)); }
        return null;
    }
}

/// <summary>Asks for a name and a password.</summary>
sealed class AccountPopup : PopupScreen<AccountPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<BackButtonAction, ClosePopupCommand>()
        .AddCommand<ClosePopupAction, LeaveAccountWindowCommand>();
}

partial class PopupNames { public const string AccountWindow = "Popup_Account_Window"; }

/// <summary>Ends the sign-in when the window is closed, whichever way that happens.</summary>
sealed class LeaveAccountWindowCommand(AccountWindow window) : ICommand<ClosePopupAction>
{
    public void Execute(AppState state, ClosePopupAction action) => window.Leave();
}

sealed class AccountPopupView
{
    const int LeastPassword = 4, MostLetters = 40;

    readonly AccountWindow window;
    readonly Popup popup;
    readonly TextField name, password;
    readonly Label hint;
    readonly Button enter;

    public AccountPopupView(SceneObject canvas, LocalizationService texts, AccountWindow window, Popup popup)
    {
        (this.window, this.popup) = (window, popup);
        var panel = canvas.AddDialog();
        panel.AddTitle("account.window.title");
        panel.AddBody("account.window.body");
        name = AddField("account.window.name");
        password = AddField("account.window.password");
        password.IsSecret = true;
        hint = panel.AddText("account.window.hint", Look.Note);
        enter = panel.AddButton("account.window.enter").OnClick(() => Enter().Forget());
        panel.AddCloseButton().OnClick(popup.Close);
        name.Submitted.AddListener(_ => password.Focus());
        password.Submitted.AddListener(_ => Enter().Forget());
        CheckText("");

        TextField AddField(string placeholder)
        {
            var field = panel.AddPlace(52).AddField(texts.Say(placeholder), MostLetters).Fill();
            field.Changed.AddListener(CheckText);
            return field;
        }
    }

    void CheckText(string text)
    {
        enter.Interactable = !string.IsNullOrWhiteSpace(name.Text) && password.Text.Length >= LeastPassword;
        hint.SetText("account.window.hint").Colour = null;
    }

    async Task Enter()
    {
        if (!enter.Interactable) return;
        enter.SetBusy();
        if (await window.Enter(name.Text.Trim(), password.Text) is not { } trouble) popup.Close();
        else if (!enter.Object.IsDestroyed)
        {
            enter.SetBusy(false);
            hint.SetText(trouble).Colour = Look.AlertText;
            hint.PlaySound("error");
        }
    }
}
