namespace GinRummy.Game.Tests;

public sealed class OnboardingTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;
    readonly OnboardingService onboarding;

    public OnboardingTests()
    {
        game = new(bindings =>
        {
            bindings.Instance(backend);
            OnboardingInstaller.Install(bindings);
        });
        onboarding = game.Game.Resolve<OnboardingService>();
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Introductions_that_are_switched_off_count_as_seen()
    {
        onboarding.SetData(new() { status = [new("boosters", false), new("oklahoma", false), new("chest_upgrade", true)] }, ["Oklahoma"]);
        Assert.Equal((false, false, true, true),
            (onboarding.IsDue(OnboardingFlag.BoosterOnboarding), onboarding.IsDue(OnboardingFlag.Oklahoma),
                onboarding.IsDue(OnboardingFlag.ChestUpgrade), onboarding.IsDue(OnboardingFlag.League)));
        Assert.Contains("""["BoosterOnboarding"]""", Assert.Single(backend.Requests));
    }

    [Fact]
    public void Players_of_old_versions_need_no_introduction()
    {
        onboarding.SetData(null, ["SecondRealGameFinished"]);
        Assert.Equal(FTUESteps.FtueFinished, onboarding.CurrentStep);
        Assert.Contains("FtueFinished", Assert.Single(backend.Requests));
    }

    [Fact]
    public void Newcomers_are_greeted_even_if_the_server_has_no_list_of_what_they_have_seen()
    {
        Load(experience: 500);
        Assert.False(onboarding.IsFtueActive());
        Load(experience: 0);
        Assert.True(onboarding.IsFtueActive());
        onboarding.SetFTUEFinished();
        backend.Answer("addOnboardingFlags", """{"data": {"addOnboardingFlags": null}}""");
        Load(experience: 0);
        Assert.False(onboarding.IsFtueActive());

        void Load(int experience)
        {
            game.Assume(state => state with { currentUserXpData = new(currentXpLevel: 1, currentXpValue: experience) });
            game.Enqueue(new UserDataReadyAction(new(), new(), null));
            game.Test.Frame();
        }
    }

    [Fact]
    public void Players_who_have_seen_the_leagues_are_offered_an_account_until_they_have_decided()
    {
        onboarding.SetData(null, []);
        Assert.False(onboarding.IsLoginDue);
        onboarding.SetLeagueDone();
        Assert.True(onboarding.IsLoginDue);
        onboarding.SetDone(OnboardingFlag.LoginDone);
        Assert.False(onboarding.IsLoginDue);
        backend.Answer("""["League"]""", """{"data": {"addOnboardingFlags": ["League"]}}""");
        game.Test.Frame();
        Assert.Contains("""["LoginPopupOnNextStart","LoginDone"]""", backend.Requests[^1]);
    }

    /// <summary>After a refusal the player's document is loaded again. If that led to the same request, it would never end.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void What_the_server_does_not_store_is_not_sent_again_by_itself(bool isRefused)
    {
        var isReloaded = false;
        game.App.AddListener<OutOfStepAction>((_, _) => isReloaded = true);
        onboarding.SetData(null, []);
        onboarding.SetDone(OnboardingFlag.Shop);
        if (isRefused) backend.Fail("addOnboardingFlags", status: 400);
        else backend.Answer("addOnboardingFlags", """{"data": {"addOnboardingFlags": null}}""");
        game.Test.Play(1);
        Assert.Equal(isRefused, isReloaded);
        onboarding.SetData(null, []);
        Assert.Single(backend.Requests);
    }
}
