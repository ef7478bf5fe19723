using Toybox.Client;

namespace Main;

/// <summary>The result screen after a fight or a sweep, for all modes except the arena.</summary>
public partial class MapRewardUI
{
    /// <summary>The lowest quality for which the list of rewards makes a short pause.</summary>
    private const int RareQuality = 4;

    /// <summary>The mode of the fight.</summary>
    public E_BATTLE_STAGE m_ResultType = E_BATTLE_STAGE.Story;
    private BattleOutcome outcome = new(rewards: []);
    /// <summary>The rules of the mode for this screen; null for the story.</summary>
    private IBattleOutcome? mode;

    public override void onStart()
    {
        m_okBtn.onClick.Add(okBtnOnClick);
        m_jumpList.m_jumpList.RowTapped.Add(jumpBtnOnClick);
    }

    /// <param name="won">True after a victory, false after a defeat; null for the world boss, where only the damage counts.</param>
    public void onOpened(bool? won)
    {
        m_ResultType = StartMgr.inst.stage;
        ReadOutcome();
        // A fight in the phantom realm has several waves, so a lost one may give rewards too. It is then shown as a victory.
        bool? isWon = m_ResultType == E_BATTLE_STAGE.Phantom ? outcome.rewards.Count > 0 : won;
        m_headIcon.init(NetworkMgr.inst.Avater);
        refresh();
        // The layout has a page for each mode. The modes are numbered from 1.
        m_stage.selectedIndex = (int)m_ResultType - 1;
        m_resultState.SelectedPage = isWon switch { true => "win", false => "loss", null => "damage" };
        if (isWon == false) setJumpList();
        else setItemList();
        if (isWon == null) SetBossDamage();
        else setLevel();
        if (isWon == true && m_ResultType == E_BATTLE_STAGE.Story) m_playeExpLine.play(ExperienceIn(outcome.rewards));
        EventMgr.Ins.On(E_HttpEvent.REFRESH_USERINFO, this, refresh);
        CheckGuide();
    }

    /// <summary>Shows the player's level, which the rewards may have raised.</summary>
    public void refresh() => m_headIcon.m_userLvText.text = $"{NetworkMgr.inst.UserLv}";

    /// <summary>The player experience that the rewards contain.</summary>
    public static int ExperienceIn(IEnumerable<HttpResultItem> rewards)
    {
        var experience = rewards.FirstOrDefault(static reward =>
            reward is { itemType: (int)rewardItem.RewardType.道具1, itemTypeId: E_ITEM_EASY.playerExp });
        return (int)(experience?.count ?? 0);
    }

    /// <summary>After a defeat: says why the fight was lost, and offers screens on which the player can improve his team.</summary>
    private void setJumpList()
    {
        string reason = BattleControl.IsLostByRounds ? "rounds" : "beaten";
        m_lossReason.SelectedPage = m_ResultType == E_BATTLE_STAGE.Explore ? "wounds" : reason;
        m_jumpList.init([E_JUMP_WHERE.Form, E_JUMP_WHERE.Hero, E_JUMP_WHERE.Equip]);
    }

    private void setItemList()
    {
        m_ItemList.initData(outcome.rewards);
        m_ItemList.m_itemList.Align = .5f;
        // In the middle of the band.
        m_ItemList.y = m_band.y + (m_band.height - m_ItemList.height) / 2;
        m_ItemList.m_itemList.scrollPane?.IsDraggable = false;
        showListAni();
    }

    private void showListAni()
    {
        const double fadeSeconds = .3, afterCommon = .1, afterRare = .3;
        double delay = 0;
        foreach (var cell in m_ItemList.m_itemList._children.OfType<itemCell>())
        {
            cell.alpha = 0;
            cell.AnimateAlpha(1, fadeSeconds).After(delay);
            // The pages of this controller are the qualities.
            int quality = cell.m_quaState.selectedIndex;
            delay += quality < RareQuality ? afterCommon : afterRare;
        }
    }

    private void okBtnOnClick() => Leave(opensOtherScreen: false);

    private void jumpBtnOnClick(UiEventArgs args)
    {
        if (args.Data is not jumpBtn advice) return;
        if (advice.m_type == E_JUMP_WHERE.Form)
        {
            close();
            StartMgr.inst.PrepareAgain().Forget("the way back to the line-up");
            return;
        }
        Leave(opensOtherScreen: true);
        advice.jumpOnClick();
    }

    private void Leave(bool opensOtherScreen)
    {
        close();
        if (outcome.IsSweep) return;
        if (mode != null) mode.Leave(opensOtherScreen);
        else StartMgr.inst.EndBattle();
    }
}
