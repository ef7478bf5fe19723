using Toybox.Client;

namespace Main;

/// <summary>The player's experience bar. New experience fills it up, within a second for each level.</summary>
public partial class playerExpLine
{
    private const double SecondsPerLevel = 1;

    /// <summary>How long the level-up dialog waits: a moment longer than the bar needs to fill up.</summary>
    private const double BeforeLevelUpMs = 1100;

    private Tween? running;

    /// <summary>Shows experience that the server has given already, then asks for the new level.</summary>
    public void play(int add)
    {
        var (player, levels) = (NetworkMgr.inst, CfgMgr.inst.playerLevelCfg);
        running?.Kill();
        m_expAdd.text = $"+{add}";
        playUpgrade(player.UserLv, player.UserExp, add);
        // A missing row has the id 0.
        bool hasNextLevel = levels.getItem(player.UserLv + 1).id > 0;
        bool isLevelDue = hasNextLevel && player.UserExp + add >= levels.getItem(player.UserLv).exp;
        RefreshPlayer(isLevelDue).Forget("the player's level");
    }

    private async Task RefreshPlayer(bool isLevelDue)
    {
        var player = NetworkMgr.inst;
        var before = (player.UserLv, player.UserExp);
        if (isLevelDue)
        {
            // The level-up dialog covers the screen, so show the rewards and the full bar before it opens.
            using var block = UiRoot.Ins.BlockTouches("the experience runs up to a new level");
            await GameTask.Delay(BeforeLevelUpMs);
        }
        try
        {
            await player.refreshUserInfo();
            if (IsDisposed || before != (player.UserLv, player.UserExp)) return;
            // Nothing has changed, so the values before already included this experience. Show the bar without it.
            running?.Kill();
            playUpgrade(player.UserLv, player.UserExp, add: 0);
        }
        catch (ServerError e)
        {
            // The level is read again with the next reward.
            Log.Warning(e.Message);
        }
    }

    /// <param name="lv">The level from which the bar starts.</param>
    /// <param name="ori">The experience in this level at the start.</param>
    /// <param name="add">The new experience. What is left after this level fills the next one.</param>
    private void playUpgrade(int lv, int ori, int add)
    {
        var levels = CfgMgr.inst.playerLevelCfg;
        int max = levels.getItem(lv).exp;
        bool isFilled = add >= max - ori, isLast = levels.getItem(lv + 1).id == 0;
        int to = isFilled ? max : ori + add;
        m_playerLv.text = $"{lv}";
        Show(ori);
        running = Tween.Run(ori, to, SecondsPerLevel, Show).Done(() =>
        {
            if (isFilled && !isLast) playUpgrade(lv + 1, ori: 0, add: add - (max - ori));
        });

        void Show(float now)
        {
            bool isFull = now >= max;
            m_expValue.text = isLast && isFull ? "已满级" : $"{(int)now}/{max}";
            m_expProBar.value = isFull ? 100 : now * 100 / max;
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        running?.Kill();
    }
}
