using Toybox.Client;

namespace Main;

// The third page: rolls another exclusive hero. The server keeps the result until the player saves or discards it.
public partial class EquipGrowthUI
{
    public bool isRandomCoin;
    public SceneObjectHost? remakeWrapper;

    private int CoinsNeeded => Level.RemakeStones(Target);
    private bool IsPending => Target.newExclusive > 0;
    private bool FavoursWearer => Player.getRoleInfo(Target.heroId)?.heroId == Target.exclusive;

    private void BindRemakePage()
    {
        m_randomCoinBtn.onClick.Add(randomCoinOnClick);
        m_chooseCoinBtn.onClick.Add(chooseCoinOnClick);
        m_remakeBtn.onClick.Add(remakeBtnOnClick);
        m_confirmBtn.onClick.Add(confirmBtnOnClick);
        m_cancelBtn.onClick.Add(cancelBtnOnClick);
    }

    public void setWishRoot()
    {
        bool hasHero = Target.exclusive > 0;
        m_herosRoot.visible = m_remakeArrow.visible = m_remakeRoot.visible = hasHero;
        m_noHeroText.visible = !hasHero;
        if (!hasHero) return;
        m_oldHero.initRole(Target.exclusive);
        m_oldHeroName.text = UsefulStuff.toRoleCfg(Target.exclusive).name;
        if (IsPending) m_newHero.initRole(Target.newExclusive);
        else m_newHero.initMirror(E_ITEM_EASY.all5);
        m_newHeroName.text = IsPending ? UsefulStuff.toRoleCfg(Target.newExclusive).name : "会是谁呢";
        m_newHero.m_heroRace.visible = m_confirmBtn.visible = m_cancelBtn.visible = IsPending;
        m_remakeBtn.visible = !IsPending;
        if (!IsPending) Effects.Clear(remakeWrapper);
    }

    public void setRemakeRoot()
    {
        randomCoinOnClick();
        ShowCoin(E_ITEM_EASY.equipRemakeRnd, CoinsNeeded, m_coinCell, m_coinText);
        ShowCoin(E_ITEM_EASY.equipRemakeChoose, 1, m_chooseCoinCell, m_chooseCoinText);
        m_coinCell.onClick.Set(randomCoinOnClick);
        m_chooseCoinCell.onClick.Set(chooseCoinOnClick);
    }

    public void randomCoinOnClick() => ChooseCoin(isRandom: true);
    public void chooseCoinOnClick() => ChooseCoin(isRandom: false);

    public void remakeBtnOnClick()
    {
        if (isRandomCoin)
        {
            if (GrowthScreens.CheckCost(E_ITEM_EASY.equipRemakeRnd, CoinsNeeded)) remakeEquip();
        }
        else if (GrowthScreens.CheckCost(E_ITEM_EASY.equipRemakeChoose, 1))
            UIMgr.Ins.OpenView<SelectHeroCfgUI>(closeEvent: remakeTargetEquip).Without(Target.exclusive);
    }

    public void remakeEquip() => Remake(() => Player.remakeEquip(Target.id)).Forget();

    public void remakeTargetEquip(object? deadMsg)
    {
        if (deadMsg is int heroId) Remake(() => Player.remakeTargetEquip(Target.id, heroId)).Forget();
    }

    public void confirmBtnOnClick() => GrowthScreens.ConfirmLoss(
        FavoursWearer ? $"{UsefulStuff.toRoleCfg(Target.exclusive).name}会失去这件装备的专属加成" : null,
        () => GrowthScreens.RunRequest(this, () => Player.remakeEquipConfirm(Target.id)).Forget());

    public void cancelBtnOnClick() => GrowthScreens.RunRequest(this, () => Player.remakeEquipCancel(Target.id)).Forget();

    /// <summary>A light circles the old hero's card and moves to the new one.</summary>
    private async Task Remake(Func<Task<bool>> request)
    {
        if (!await GrowthScreens.RunRequest(this, request)) return;
        Tween.KillAll(m_remakeVfx);
        m_remakeVfx.Position = m_oldHero.Position;
        m_remakeVfx.AnimatePosition(m_newHero.Position, .5).After(.3);
        Celebration.Burst(m_remakeArrow, "Eff_UIDirection", "ui_unlock");
        remakeWrapper = await Effects.Play("Eff_UIkuangHoldB", m_remakeVfx, remakeWrapper, scale: 1.35f);
    }

    private void ChooseCoin(bool isRandom)
    {
        isRandomCoin = m_randomCoinNike.visible = isRandom;
        m_chooseCoinNike.visible = !isRandom;
    }

    private static void ShowCoin(int item, int need, itemCell cell, UiText count)
    {
        cell.init(Player.getItemInfo(item));
        count.text = $"{Player.getItemCount(item)}/{need}";
    }
}
