using Toybox.Client;

namespace Main;

/// <summary>A counter with a plus button. The owner sets the count.</summary>
public partial class resCell
{
    private int shownItem;

    public Action? m_onClick;

    private AnimatedCount Count => field ??= new(m_count, m_icon);

    public void setInfo(int itemId, long itemCount, Action? onClick)
    {
        m_icon.Url = UsefulStuff.toKitUrl(UsefulStuff.toItemCfg(itemId).icon);
        if (itemId == shownItem) Count.AnimateTo(itemCount);
        else Count.Set(itemCount);
        shownItem = itemId;
        // A larger area around the plus is easier to hit. Adding the same method again has no effect.
        m_plusArea.onClick.Add(addBtnOnClick);
        m_addBtn.onClick.Add(addBtnOnClick);
        m_onClick = onClick;
    }

    public void addBtnOnClick() => m_onClick?.Invoke();
}

/// <summary>A player's avatar.</summary>
public partial class headIcon
{
    /// <summary>The avatar of players who haven't chosen one.</summary>
    private const string FirstAvatar = "1";

    public void init(string avatarID) =>
        m_icon.Url = UsefulStuff.toKitUrl(CfgMgr.inst.playerHeadCfg.getItem(avatarID.Length == 0 ? FirstAvatar : avatarID).url);

    /// <summary>Shows the player's level below the avatar.</summary>
    public void init(string avatarID, int level)
    {
        init(avatarID);
        m_lvState.SelectedPage = "yes";
        m_userLvText.text = $"{level}";
    }
}

/// <summary>The six steps of a hero's rank.</summary>
public partial class rankLine
{
    public void setRank(int value)
    {
        UiObject[] pips = [m_rank1, m_rank2, m_rank3, m_rank4, m_rank5, m_rank6];
        for (int i = 0; i < pips.Length; i++) pips[i].visible = i < value;
    }
}
