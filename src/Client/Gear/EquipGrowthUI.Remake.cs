using Toybox.Client;

namespace Main;

// The third page (重铸, remaking): changes the hero to whom an exclusive piece gives a bonus. The player pays with a "coin" for a random hero,
// or with a rarer one for a hero of his choice. The server keeps the result until the player saves or discards it.
public partial class EquipGrowthUI
{
    /// <summary>Whether the coin for a random hero is selected.</summary>
    public bool isRandomCoin;
    /// <summary>The effect that moves to the new hero.</summary>
    public SceneObjectHost? remakeWrapper;

    private int NeededCoins => Grade.RemakeStones(Target);
    /// <summary>Whether there is a result that isn't saved yet.</summary>
    private bool IsPending => Target.newExclusive > 0;
    /// <summary>
    /// Whether the hero who wears the piece has its bonus now. In the record of a piece, "heroId" is the wearer's own id; in that of a hero, it is
    /// his row in the table, like "exclusive".
    /// </summary>
    private bool WearerHasBonus => Player.getRoleInfo(Target.heroId)?.heroId == Target.exclusive;

    private void BindRemakePage()
    {
        m_randomCoinBtn.onClick.Add(randomCoinOnClick);
        m_chooseCoinBtn.onClick.Add(chooseCoinOnClick);
        m_remakeBtn.onClick.Add(remakeBtnOnClick);
        m_confirmBtn.onClick.Add(confirmBtnOnClick);
        m_cancelBtn.onClick.Add(cancelBtnOnClick);
    }

    /// <summary>Shows the hero who has the bonus now, and the one who would get it.</summary>
    public void setWishRoot()
    {
        bool hasHero = Target.exclusive > 0;
        m_herosRoot.visible = m_remakeArrow.visible = m_remakeRoot.visible = hasHero;
        m_noHeroText.visible = !hasHero;
        if (!hasHero) return;
        m_oldHero.initRole(Target.exclusive);
        m_oldHeroName.text = UsefulStuff.toRoleCfg(Target.exclusive).name;
        if (IsPending) m_newHero.initRole(Target.newExclusive);
        // A card with an unknown hero.
        else m_newHero.initMirror(E_ITEM_EASY.all5);
        m_newHeroName.text = IsPending ? UsefulStuff.toRoleCfg(Target.newExclusive).name : "会是谁呢";
        m_newHero.m_heroRace.visible = m_confirmBtn.visible = m_cancelBtn.visible = IsPending;
        m_remakeBtn.visible = !IsPending;
        if (!IsPending) Effects.Clear(remakeWrapper);
    }

    /// <summary>Shows the two coins, and selects the one for a random hero.</summary>
    public void setRemakeRoot()
    {
        randomCoinOnClick();
        ShowCoin(E_ITEM_EASY.equipRemakeRnd, NeededCoins, m_coinCell, m_coinText);
        ShowCoin(E_ITEM_EASY.equipRemakeChoose, needed: 1, m_chooseCoinCell, m_chooseCoinText);
        m_coinCell.onClick.Set(randomCoinOnClick);
        m_chooseCoinCell.onClick.Set(chooseCoinOnClick);
    }

    public void randomCoinOnClick() => ChooseCoin(isRandom: true);
    public void chooseCoinOnClick() => ChooseCoin(isRandom: false);

    public void remakeBtnOnClick()
    {
        if (isRandomCoin)
        {
            if (GrowthScreens.CheckCost(E_ITEM_EASY.equipRemakeRnd, NeededCoins)) remakeEquip();
        }
        else if (GrowthScreens.CheckCost(E_ITEM_EASY.equipRemakeChoose, count: 1))
            UIMgr.Ins.OpenView<SelectHeroCfgUI>(closeEvent: remakeTargetEquip).LeaveOut(Target.exclusive);
    }

    // An exclusive piece is never in a stack, so it has an id of its own for these requests.

    /// <summary>Asks the server for a random hero.</summary>
    public void remakeEquip() => Remake(() => Player.remakeEquip(Target.id)).Forget();

    /// <summary>Called when the list of heroes was closed.</summary>
    /// <param name="deadMsg">The row id of the chosen hero; null when none was chosen.</param>
    public void remakeTargetEquip(object? deadMsg)
    {
        if (deadMsg is int heroId) Remake(() => Player.remakeTargetEquip(Target.id, heroId)).Forget();
    }

    /// <summary>Saves the new hero.</summary>
    public void confirmBtnOnClick()
    {
        string? loss = WearerHasBonus ? $"{UsefulStuff.toRoleCfg(Target.exclusive).name}会失去这件装备的专属加成" : null;
        GrowthScreens.ConfirmLoss(loss, () => GrowthScreens.RunRequest(this, () => Player.remakeEquipConfirm(Target.id)).Forget());
    }

    /// <summary>Keeps the old hero.</summary>
    public void cancelBtnOnClick() => GrowthScreens.RunRequest(this, () => Player.remakeEquipCancel(Target.id)).Forget();

    /// <summary>Sends the request. When it has succeeded, a light moves from the old hero's card to the new one.</summary>
    private async Task Remake(Func<Task<bool>> request)
    {
        const double moveSeconds = .5, delaySeconds = .3;
        if (!await GrowthScreens.RunRequest(this, request)) return;
        Tween.KillAll(m_remakeVfx);
        m_remakeVfx.Position = m_oldHero.Position;
        m_remakeVfx.AnimatePosition(m_newHero.Position, moveSeconds).After(delaySeconds);
        Celebration.Burst(m_remakeArrow, "Eff_UIDirection", "ui_unlock");
        remakeWrapper = await Effects.Play("Eff_UIkuangHoldB", m_remakeVfx, remakeWrapper, scale: 1.35f);
    }

    private void ChooseCoin(bool isRandom)
    {
        // "Nike" is the layout's name for a check mark.
        isRandomCoin = m_randomCoinNike.visible = isRandom;
        m_chooseCoinNike.visible = !isRandom;
    }

    private static void ShowCoin(int item, int needed, itemCell cell, UiText count)
    {
        cell.init(Player.getItemInfo(item));
        count.text = $"{Player.getItemCount(item)}/{needed}";
    }
}
