namespace GinRummy.Game;

/// <summary>News about another player: a face, a few words, and the buttons to answer.</summary>
sealed class FriendBanner(Banners banners, LocalizationService texts)
{
    const float Height = 92, Seconds = 3, SecondsToAnswer = 8;

    Banner? banner;
    AvatarViewInterface face = null!;
    Label title = null!, note = null!;
    SceneObject words = null!;
    Button yes = null!, no = null!;
    Action<bool>? answer;
    TaskCompletionSource end = new();

    /// <summary>Whether the latest news can still be answered. It may be waiting for other banners to go.</summary>
    public bool IsOpen => !end.Task.IsCompleted;

    /// <summary>Ends when the banner has gone. An invitation to a match stays until it is answered or hidden.</summary>
    public async Task Show(SocialBaseNotification news, Action<bool> answered)
    {
        var (shown, type) = (banner ??= Build(), news.type);
        var isQuestion = type is SocialNotificationType.BuddyInvitationReceived or SocialNotificationType.ChallengeInvitationReceived;
        texts.Describe(news);
        var mine = end = new();
        answer = answered;
        face.Show(news.user.Pictures);
        if (news.user.xp?.status?.level is > 0 and var level) face.ShowLevel(level);
        else face.levelObject.Active = false;
        title.SetText($"friends.news.{type}");
        note.SetText($"friends.news.{type}.note");
        words.Fill(92, 0, isQuestion ? 136 : 20, 0);
        yes.Hidden(!isQuestion);
        no.Hidden(!isQuestion);

        await Task.WhenAny(shown.Show(), mine.Task);
        if (shown.IsShown) shown.PlaySound("notice");
        if (type != SocialNotificationType.ChallengeInvitationReceived)
            _ = shown.After(isQuestion ? SecondsToAnswer : Seconds, () => mine.TrySetResult());
        await mine.Task;
        await shown.Hide();
    }

    public void Hide() => end.TrySetResult();

    Banner Build()
    {
        var made = banners.Add("Friends", Height);
        face = made.Panel.AddAvatar(64);
        face.Object.At(Corner.Left, 16);
        words = made.Panel.Add("Words");
        words.Attach(new Line { Alignment = Corner.Left, Gap = 2 });
        title = words.AddText("", Look.OnTab, Corner.Left);
        note = words.AddText("", Look.Note, Corner.Left);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        (no, yes) = made.Panel.AddAnswers();
        yes.OnClick(() => Answer(true));
        no.OnClick(() => Answer(false));
        return made;

        void Answer(bool accepts)
        {
            if (end.TrySetResult()) answer!(accepts);
        }
    }
}
