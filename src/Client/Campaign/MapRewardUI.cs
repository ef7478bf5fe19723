using Toybox.Client;

namespace Main;

/// <summary>
/// The result of a fight or a sweep, for all modes except the arena. Opened with
/// true after a victory, false after a defeat, and null where only damage counts.
/// </summary>
public partial class MapRewardUI
{
    private const int RareQuality = 4;

    public E_BATTLE_STAGE m_ResultType = E_BATTLE_STAGE.Story;
    private BattleOutcome outcome = new([]);
    private IBattleOutcome? mode;

    public override void onStart()
    {
        m_okBtn.onClick.Add(okBtnOnClick);
        m_jumpList.m_jumpList.RowTapped.Add(jumpBtnOnClick);
    }

    public void onOpened(bool? won)
    {
        m_ResultType = StartMgr.inst.stage;
        ReadOutcome();
        bool? isWon = m_ResultType == E_BATTLE_STAGE.Phantom ? outcome.rewards.Count > 0 : won;
        m_headIcon.init(NetworkMgr.inst.Avater);
        refresh();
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

    public void refresh() => m_headIcon.m_userLvText.text = $"{NetworkMgr.inst.UserLv}";

    /// <summary>The player experience that the rewards contain.</summary>
    public static int ExperienceIn(IEnumerable<HttpResultItem> rewards) =>
        (int)(rewards.FirstOrDefault(static line => line is { itemType: (int)rewardItem.RewardType.道具1, itemTypeId: E_ITEM_EASY.playerExp })?.count
            ?? 0);

    private void setJumpList()
    {
        m_lossReason.SelectedPage = m_ResultType == E_BATTLE_STAGE.Explore ? "wounds" : BattleControl.IsLostByRounds ? "rounds" : "beaten";
        m_jumpList.init([E_JUMP_WHERE.Form, E_JUMP_WHERE.Hero, E_JUMP_WHERE.Equip]);
    }

    private void setItemList()
    {
        m_ItemList.initData(outcome.rewards);
        m_ItemList.m_itemList.Align = .5f;
        m_ItemList.y = m_band.y + (m_band.height - m_ItemList.height) / 2;
        m_ItemList.m_itemList.scrollPane?.IsDraggable = false;
        showListAni();
    }

    private void showListAni()
    {
        double delay = 0;
        foreach (var cell in m_ItemList.m_itemList._children.OfType<itemCell>())
        {
            cell.alpha = 0;
            cell.AnimateAlpha(1, .3).After(delay);
            // After a rare item, the next ones wait a little longer.
            delay += cell.m_quaState.selectedIndex < RareQuality ? .1 : .3;
        }
    }

    private void okBtnOnClick() => Leave(false);

    private void jumpBtnOnClick(UiEventArgs args)
    {
        if (args.Data is not jumpBtn advice) return;
        Leave(true);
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
