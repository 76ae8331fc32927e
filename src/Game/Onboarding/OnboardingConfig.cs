namespace GinRummy.Game;

/// <summary>Which introductions are shown, and the variant of the first real match.</summary>
sealed record OnboardingConfig
{
    public OnboardingConfigStatus[] status = [];
    public TableStakeOnboardingConfig tableStakeOnboarding = new();
}

sealed record OnboardingConfigStatus(string name = "", bool enabled = false);

sealed record TableStakeOnboardingConfig(string? gameMode = null);

partial record VelloranConfiguration { public OnboardingConfig? onboarding_config; }
