using Toybox.Client;

namespace Main;

/// <summary>The screen over a battlefield: health bars, damage numbers, the turn order, and the buttons of the fight.</summary>
public partial class BattleUI
{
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

    /// <summary>The lower edge of the turn order. Everything above it is covered.</summary>
    public float BelowBars => m_heroLine.y + m_heroLine.m_lineBg.y + m_heroLine.m_lineBg.height;

    public void PlayEnd()
    {
        m_end.Play();
        m_heroLine.m_end.Play();
        m_phase.SelectedPage = "over";
        CloseBuffs();
        UIMgr.Ins.CloseView<PhantomStatusUI>();
    }

    public BloodExt CreateBlood(FieldRole role)
    {
        var blood = BloodExt.Create();
        blood.Init(role);
        m_bloodBox.AddChild(blood);
        blood.UpdatePos();
        return blood;
    }

    public void ShowRound(int round, int maxRound, IReadOnlyList<BattleProperties> order)
    {
        m_heroLine.m_roundText.text = $"{round}/{maxRound}";
        m_heroLine.ChangeHeroList(order);
    }

    public void SetSelectedIndex(int index) => m_heroLine.ChangeSelected(index);

    /// <summary>Modes that count their waves show the number; the others only warn of the last one.</summary>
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

    /// <summary>Shows the hero's portrait for an ultimate.</summary>
    public void PlayDraw(FieldRole role, SkillInfo skill)
    {
        isShowDraw = true;
        m_draw.m_hero.Url = "card_" + role.build.Info?.cfg.pic;
        m_draw.m_skill.text = skill.name;
        m_draw.m_say.text = role.build.Info?.cfg.fight_say ?? "";
        m_draw.visible = true;
        foreach (var hiding in new[] { m_draw.m_HideDraw, m_draw.m_hideRight }) hiding.Stop(showsEnd: false);
        bool isCovered = role.side == TeamSide.OwnSide && FieldPlan.Row(role.Seat.seatId) == 2 && FieldPlan.Column(role.Seat.seatId) == 0;
        m_draw.m_side.SelectedPage = isCovered ? "right" : "left";
        (isCovered ? m_draw.m_showRight : m_draw.m_showDraw).Play();
    }

    public void HideDraw()
    {
        if (!isShowDraw) return;
        isShowDraw = false;
        m_draw.m_showDraw.Stop();
        m_draw.m_showRight.Stop();
        (m_draw.m_side.SelectedPage == "right" ? m_draw.m_hideRight : m_draw.m_HideDraw).Play(() => m_draw.visible = isShowDraw);
    }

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

    private static bool MaySkip => UsefulStuff.checkOpen((int)E_SYSTEM_TYPE.BattleSkip)
        && CfgMgr.inst.Numbers(E_GLOBALPAR.玩法战斗允许跳过).ElementAtOrDefault(Math.Max((int)StartMgr.inst.stage - 1, 1)) == 1;
}
