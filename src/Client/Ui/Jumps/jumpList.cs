using Toybox.Client;

namespace Main;

/// <summary>What the player can improve after a defeat.</summary>
public enum E_JUMP_WHERE { Form = 0, Hero = 1, Equip = 2 }

/// <summary>Suggestions after a defeat. The owner handles the taps on the list.</summary>
public partial class jumpList
{
    /// <summary>The shown suggestions. In spite of its name, this isn't an element of the layout.</summary>
    public E_JUMP_WHERE[] m_jumpWheres = [];

    /// <summary>Leaves out suggestions whose feature isn't unlocked.</summary>
    public void init(E_JUMP_WHERE[] jumpWheres)
    {
        m_jumpWheres = Array.FindAll(jumpWheres, static where => UsefulStuff.checkOpen((int)jumpBtn.FeatureOf(where)));
        m_jumpList.FillRow = renderJumpList;
        m_jumpList.numItems = m_jumpWheres.Length;
    }

    public void renderJumpList(int index, UiObject row) => (row as jumpBtn)?.initJump(m_jumpWheres[index]);
}

/// <summary>One suggestion, which leads to the feature that improves the team.</summary>
public partial class jumpBtn
{
    /// <summary>The suggestion. In spite of its name, this isn't an element of the layout.</summary>
    public E_JUMP_WHERE m_type;

    public void initJump(E_JUMP_WHERE type)
    {
        m_type = type;
        title = type switch { E_JUMP_WHERE.Form => "调整阵容", E_JUMP_WHERE.Hero => "提升英雄等级", E_JUMP_WHERE.Equip => "强化装备", _ => title };
        icon = FeatureIcons.Of(FeatureOf(type));
    }

    public void jumpOnClick() => UIMgr.Ins.jumpSystem((int)FeatureOf(m_type));

    internal static E_SYSTEM_TYPE FeatureOf(E_JUMP_WHERE where) => where switch
    {
        E_JUMP_WHERE.Form => E_SYSTEM_TYPE.HeroForm,
        E_JUMP_WHERE.Hero => E_SYSTEM_TYPE.HeroUpgrade,
        _ => E_SYSTEM_TYPE.HeroEquip,
    };
}
