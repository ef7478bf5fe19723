using Toybox.Client;

namespace Main;

/// <summary>The screen over a battlefield: health bars, damage numbers, the turn order, and the buttons of the fight.</summary>
public partial class BattleUI
{
    /// <summary>Seats count from 0, row by row from the front, with three in a row.</summary>
    private const int BackLeftSeat = 6;

    /// <summary>Whether the portrait of an ultimate is shown.</summary>
    private bool isShowDraw;

    /// <summary>The damage of the current skill so far.</summary>
    public float allHurt { get; private set; }

    private bool isAllHurt => allHurt > 0;

    public override void onStart()
    {
        base.onStart();
        m_spdBtn.onClick.Add(OnSpeed);
        m_skipBtn.onClick.Add(OnSkip);
        m_buffBtn.onClick.Add(OnBuff);
        m_phantomBuffBtn.onClick.Add(OnPhantomClick);
        m_lineupTrigger.TouchStarted.Add(OnMouseDown);
        m_lineupTrigger.TouchMoved.Add(OnMouseMove);
        m_lineupTrigger.TouchEnded.Add(OnMouseUp);
        m_lineupTrigger.onClick.Add(OnMouseClick);
    }

    public override void onOpened()
    {
        BattleControl.battleUIExt = this;
        m_phase.SelectedPage = "ready";
        m_lineupTrigger.touchable = true;
    }

    public override void onClosed()
    {
        base.onClosed();
        if (BattleControl.battleUIExt == this) BattleControl.battleUIExt = null;
        m_allHurts.KillTweener();
    }

    /// <summary>Called when the line-up is final: switches to the buttons of the fight.</summary>
    public void Init()
    {
        m_lineupTrigger.touchable = false;
        m_skipBtn.visible = MaySkip;
        m_phantomBuffBtn.visible = Field.mode is PhantomBattle;
        m_spdBtn.visible = UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.BattleSpeed);
        ShowSpeed();
        ShowBoss();
    }

    /// <summary>Shows the separate health bar of a world boss.</summary>
    private void ShowBoss()
    {
        m_boss.SelectedPage = "no";
        if (Field.mode is not ChallengeBattle { BossId: > 0 and var bossId }) return;
        if (Field.Roles.FirstOrDefault(role => role.side == TeamSide.OtherSide && role.build.HeroId == bossId)?.prop is not { } boss) return;
        m_boss.SelectedPage = "yes";
        m_bossBattleName.Init(boss);
    }

    /// <summary>Plays the opening of the fight. Completes when the fight may start.</summary>
    public async Task StartBattle(Fight fight)
    {
        m_phase.SelectedPage = "fight";
        ShowRound(fight.curRound, fight.maxRound, fight.actorOrder);
        m_heroLine.StartBattle();
        m_start.Play();
        var seen = new TaskCompletionSource();
        m_battle.Play(() => seen.TrySetResult());
        await seen.Task;
    }

    /// <summary>The lower edge of the turn order, which covers everything above it.</summary>
    public float TurnOrderBottom => m_heroLine.y + m_heroLine.m_lineBg.y + m_heroLine.m_lineBg.height;

    /// <summary>Hides the controls when the fight is over.</summary>
    public void PlayEnd()
    {
        m_end.Play();
        m_heroLine.m_end.Play();
        m_phase.SelectedPage = "over";
        CloseBuffs();
        UIMgr.Ins.CloseView<PhantomStatusUI>();
    }

    /// <summary>Adds a health bar for a fighter.</summary>
    public BloodExt CreateBlood(FieldRole role)
    {
        var blood = BloodExt.Create();
        blood.Init(role);
        m_bloodBox.AddChild(blood);
        blood.UpdatePos();
        return blood;
    }

    /// <summary>Shows the number of the round and its turn order.</summary>
    public void ShowRound(int round, int maxRound, IReadOnlyList<BattleProperties> order)
    {
        m_heroLine.m_roundText.text = $"{round}/{maxRound}";
        m_heroLine.ChangeHeroList(order);
    }

    /// <summary>Shows whose turn it is, by his place in the turn order.</summary>
    public void SetSelectedIndex(int index) => m_heroLine.ChangeSelected(index);

    /// <summary>The banner before a wave. Modes that announce every wave show its number; the others only warn of the last one.</summary>
    public void Announce(int wave, bool isLast)
    {
        if (Field.mode is { AnnouncesEveryWave: true })
        {
            m_waveWarning.m_waveCount.text = $"{wave}";
            m_waveWarning.visible = true;
            m_waveWarning.m_start.Play(() => m_waveWarning.visible = false);
        }
        else
        {
            m_warning.visible = true;
            m_warning.m_start.Play(() => m_warning.visible = false);
            m_warning.m_roll.Play();
        }
        if (isLast) SoundManager.inst.Play(_eSoundLayer.Effect, "sfx_boss");
    }

    /// <summary>Adds a hit to the damage of the current skill.</summary>
    public void AddHurt(float damage)
    {
        if (!isAllHurt) m_allHurts.ShowTotal();
        allHurt += damage;
        m_allHurts.ToValue(allHurt);
    }

    /// <summary>Called when a skill ends: shows its total damage once more, and resets the counter.</summary>
    public void EndHurts()
    {
        if (!isAllHurt) return;
        m_allHurts.SetValue(WordStatus.AllHurt, allHurt, static total => total.visible = false);
        allHurt = 0;
    }

    /// <summary>Shows the hero's portrait (his drawing) for an ultimate.</summary>
    public void PlayDraw(FieldRole role, SkillInfo skill)
    {
        isShowDraw = true;
        m_draw.m_hero.Url = "card_" + role.build.Info?.cfg.pic;
        m_draw.m_skill.text = skill.name;
        m_draw.m_say.text = role.build.Info?.cfg.fight_say ?? "";
        m_draw.visible = true;
        // The last portrait may still be leaving. It doesn't matter where it stops: the new one starts from the edge again.
        foreach (var hiding in new[] { m_draw.m_HideDraw, m_draw.m_hideRight }) hiding.Stop(showsEnd: false);
        // On the left, the portrait would cover this hero.
        bool isOnRight = role.side == TeamSide.OwnSide && role.Seat.seatId == BackLeftSeat;
        m_draw.m_side.SelectedPage = isOnRight ? "right" : "left";
        (isOnRight ? m_draw.m_showRight : m_draw.m_showDraw).Play();
    }

    /// <summary>Hides the portrait, on the side on which it is.</summary>
    public void HideDraw()
    {
        if (!isShowDraw) return;
        isShowDraw = false;
        m_draw.m_showDraw.Stop();
        m_draw.m_showRight.Stop();
        var hiding = m_draw.m_side.SelectedPage == "right" ? m_draw.m_hideRight : m_draw.m_HideDraw;
        // Stays visible if another portrait was shown during the animation.
        hiding.Play(() => m_draw.visible = isShowDraw);
    }

    /// <summary>Switches between normal and fast.</summary>
    private void OnSpeed()
    {
        float speed = BattleControl.TimeScale > 1 ? 1 : 1.5f;
        BattleControl.TimeScale = speed;
        GameClock.Current.TimeScale = speed;
        ShowSpeed();
    }

    private static void OnSkip() => BattleControl.Inst.Skip();

    private static void OnPhantomClick() => UIMgr.Ins.openDialog<PhantomStatusUI>();

    private void ShowSpeed() => m_speed.SelectedPage = BattleControl.TimeScale > 1 ? "1.5" : "1";

    /// <summary>Whether the player can skip the fights of this mode. The table has a flag, 1 or 0, for each mode.</summary>
    private static bool MaySkip
    {
        get
        {
            if (!UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.BattleSkip)) return false;
            // The story uses the arena's flag; the first one isn't read.
            int flag = Math.Max(StartMgr.inst.stage - E_BATTLE_STAGE.Story, E_BATTLE_STAGE.PVP - E_BATTLE_STAGE.Story);
            return CfgMgr.inst.Numbers(E_GLOBALPAR.玩法战斗允许跳过).ElementAtOrDefault(flag) == 1;
        }
    }
}
