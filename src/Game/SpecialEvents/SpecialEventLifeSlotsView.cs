namespace GinRummy.Game;

/// <summary>The lives of a climb: a row of hearts, full ones for the lives that are left.</summary>
sealed class SpecialEventLifeSlotsView : Component
{
    const float Size = 30, Gap = 4, Pause = 0.35f;

    readonly List<Image> slots = [];
    int lives;

    protected override void Created()
    {
        Object.Attach(new Line { Direction = Axis.Horizontal, Gap = Gap, SizesAlong = false, Alignment = Corner.Right });
    }

    public void Show(int slotCount, int lifeCount)
    {
        while (slots.Count < slotCount) slots.Add(Object.AddPicture("Heart", Size));
        lives = lifeCount;
        // More than four overlap.
        Object.Get<Line>()!.Gap = Math.Min(Gap, (Object.Width - slotCount * Size) / (slotCount - 1));
        foreach (var (i, slot) in slots.Index())
        {
            slot.StopTweens();
            slot.Object.Scale = new(1);
            Fill(slot.Hidden(i >= slotCount), i < lifeCount);
        }
    }

    /// <summary>Fills or empties the hearts one by one.</summary>
    public async Task ChangeTo(int lifeCount)
    {
        while (lives != lifeCount && !IsDestroyed)
        {
            var isGiven = lives < lifeCount;
            var slot = slots.ElementAtOrDefault(isGiven ? lives++ : --lives);
            await Stage.Delay(Pause);
            if (slot == null || IsDestroyed) continue;
            this.PlaySound(isGiven ? "reward" : "toggle");
            slot.Object.Scale = new(1.6f);
            Fill(slot, isGiven);
            await slot.ScaleTo(1, Pause).Ease(Easing.OutBack);
        }
    }

    static void Fill(Image slot, bool isAlive) => slot.Grey = isAlive ? 0 : 1;
}
