using System.Numerics;

namespace GinRummy.Game;

/// <summary>The rewards of a new level, three to a page, in front of the result.</summary>
sealed class LevelUpView(
    SceneObject canvas, RewardPictures pictures, IAssetManager assets, TablesService tables, OnboardingService onboarding,
    LocalizationService texts)
{
    const int PerPage = 3;

    /// <summary>When the number on the badge changes, in seconds. Everything else comes after that.</summary>
    const float Change = 0.55f;

    static readonly TextStyle Number = new(52, 800) { Shadow = new(0, 0, 0, 110) };

    /// <summary>Begins to load new card backs while the player is still reading the result.</summary>
    public void Prepare(List<XPReward> rewards) =>
        assets.Preload(rewards.Where(reward => reward.type == XPRewardType.Cardback).Select(reward => pictures.Find(reward.name)));

    /// <returns>Whether the player went on before everything had appeared.</returns>
    public async Task<bool> Show(long level, List<XPReward> rewards)
    {
        texts.SetLocaleData(LocaleDataKeys.ResultLevel, level);
        var ground = HideResult();
        var isSkipped = false;
        foreach (var (i, page) in (rewards.Count == 0 ? [[]] : rewards.Chunk(PerPage)).Index())
            isSkipped |= await ShowPage(i == 0 ? level - 1 : level, level, page);
        ground.Destroy();
        return isSkipped;
    }

    /// <summary>The result's title, score and button would show around the dialog.</summary>
    SceneObject HideResult()
    {
        var ground = canvas.AddBackdrop(Look.Night).Object;
        ground.Opacity = 0;
        _ = ground.FadeTo(1, 0.15f);
        return ground;
    }

    async Task<bool> ShowPage(long before, long level, XPReward[] page)
    {
        var layer = canvas.Add("Level up").Fill();
        var panel = layer.AddDialog(480);
        AddBadge(panel, before, level);
        panel.AddTitle("result.levelUp.title").Colour = Look.Gold;
        panel.AddBody(page.Length == 0 ? "result.levelUp.body" : "result.levelUp.rewards");
        Prize? news = null;
        if (page.Length > 0)
        {
            var place = panel.AddPlace(174);
            for (var i = 0; i < page.Length; i++)
            {
                var tile = AddTile(place, page[i]).At((i - (page.Length - 1) / 2f) * 136, 12);
                Reveal(tile, Change + 0.2f + 0.18f * i);
                if (page[i].type == XPRewardType.ChestUpgrade && onboarding.IsDue(OnboardingFlag.ChestUpgrade)) news = tile;
            }
        }
        var all = canvas.Stage.Delay(Change + 0.25f + 0.18f * page.Length);
        var next = panel.AddWayOn("result.next");
        if (news != null) await ExplainBoxes(news, next, all);
        await next.Clicked.Next();
        layer.Destroy();
        return !all.IsCompleted;
    }

    /// <summary>A badge above the dialog, which is turned over like a coin to show the new level.</summary>
    static void AddBadge(SceneObject panel, long before, long level)
    {
        var badge = panel.AddPlace(64).AddPicture("LevelBadge", 190).At(0, 52);
        var number = badge.Object.AddText("", Number).Write($"{before}").Size(92, 70).At(0, -3);
        number.Fit = new(SingleLine: true, Shrinks: true);
        badge.ScaleTo(new Vector2(0, 1.1f), 0.12f).Ease(Easing.InQuad).After(Change - 0.12f).Then(() =>
        {
            number.Text = $"{level}";
            badge.ScaleTo(1, 0.5f).Ease(Easing.OutBack);
            panel.Celebrate(badge);
            panel.PlaySound("reward");
        });
    }

    /// <summary>Explains that boxes get better with the level, the first time that this happens.</summary>
    async Task ExplainBoxes(Prize tile, Button next, Task shown)
    {
        next.Interactable = false;
        await shown;
        await canvas.Stage.Delay(0.4f);
        if (canvas.IsLeft) return;
        await canvas.Teach([Step("Base Layer.Step 1"), Step("Base Layer.Step 2")]);
        onboarding.SetDone(OnboardingFlag.ChestUpgrade);
        next.Interactable = true;

        LessonStep Step(string name) => new("result.chestUpgrade.lesson", tile)
        {
            Begun = () => texts.SetLocaleData(LocaleDataKeys.ChestUpgradeStep, name),
        };
    }

    static void Reveal(Prize tile, float after) => tile.After(after, () =>
    {
        tile.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        tile.PlaySound("tick");
    });

    Prize AddTile(SceneObject place, XPReward reward)
    {
        texts.SetLocaleData(LocaleDataKeys.LevelRewardAmount, reward.amount);
        var (picture, text) = reward.type switch
        {
            _ when reward.chips > 0 => (pictures.Of(reward.name), texts.DescribeWithSprite(CurrencyType.Chips, reward.chips)),
            XPRewardType.Suitcase =>
                (pictures.Of(reward.name), Name(SuitcaseUtil.GetSuitcaseTierPrefix(reward.name).Replace("box_", "suitcase."))),
            // New texts can have a name for it that is only used here.
            XPRewardType.Cardback => (pictures.Of(reward.name),
                texts.LocalizeString("item.name.cardback." + reward.name) ?? texts.NameReward(new(reward.name, 1))),
            XPRewardType.TableUnlock => ($"{PictureOf(tables.Find(reward.name))}|Reward_Chips",
                texts.Say("tableName_" + reward.name)),
            XPRewardType.ChestUpgrade => ("RewardTier04_Open", texts.Say("result.reward.chestUpgrade")),
            _ => (PictureOf(reward.name), Name(reward.name == "booster" ? "boostersUnlock" : reward.name + "Unlock")),
        };
        if (reward.amount > 1) text += " " + texts.Say("result.levelUp.reward.bannerText");
        var tile = place.AddPrize(picture, text).Size(128, 150);
        tile.Object.Scale = default;
        if (reward.chips > 0) tile.Object.AddText("result.reward.duplicate", Look.Note).Along(Edge.Bottom, 20, -20);
        tile.Object.WriteOnce(texts);
        return tile;

        string Name(string kind) => texts.Say("result.rewards.container.tileName." + kind);
    }

    static string PictureOf(TableConfigVo? table) =>
        table?.clientConfigsPerVariant.FirstOrDefault()?.clientConfig.defaultTableStakeImage ?? "Reward_Chips";

    static string PictureOf(string feature) => feature switch
    {
        "booster" => "BoostersGenericSmall",
        "doubleUp" => "Reward_Chips",
        "missions" => "Missions",
        "leagues" => "LeagueBadge1",
        "collections" => "AlbumGrandTour",
        "clubs" => "ClubInvitation",
        _ => "Icon_" + feature,
    };

    public async Task ShowRefund(long chips)
    {
        texts.SetLocaleData(LocaleDataKeys.FirstDefeatRefund, chips);
        var ground = HideResult();
        var layer = canvas.Add("Refund").Fill();
        var panel = layer.AddDialog();
        panel.AddTitle("result.refund.title");
        panel.AddBody("result.refund.body");
        panel.AddPlace(120).AddPrize("Reward_Chips", "result.refund.value").Size(120, 120).At(0, 0);
        await panel.AddWayOn("result.refund.collect").Clicked.Next();
        layer.Destroy();
        ground.Destroy();
    }
}

partial class LocaleDataKeys
{
    public const string
        ResultLevel = "result.level",
        LevelRewardAmount = "result.levelUp.reward.amount",
        ChestUpgradeStep = "result.chestUpgrade.onboarding.step",
        FirstDefeatRefund = "firstDefeatRefundValue";
}
