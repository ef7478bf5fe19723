using Toybox.Client;

namespace Main;

/// <summary>
/// The strip for choosing the divine beast that joins the fights. The choice is
/// stored for each account. Until the player has chosen, the strongest beast joins.
/// </summary>
public partial class beastSelect
{
    // Stored instead of a beast's id: the player hasn't chosen yet, or wants to fight without a beast.
    private const int NotChosen = -1, NoBeast = 0;

    public bool isOpen => m_beastLine.visible;

    /// <summary>The beast that joins the fights; null if there is none.</summary>
    public static HttpBeastInfo? Chosen
    {
        get
        {
            if (NetworkMgr.inst.account == null) return null;
            int id = Preferences.GetInt(ChoiceKey, NotChosen);
            // A stored choice may come from a server on which the account has other beasts.
            return id == NoBeast ? null : FindAwake(id) ?? Strongest;
        }
    }

    private static HttpBeastInfo? Strongest =>
        NetworkMgr.inst.m_httpBeastInfo?.Where(static beast => beast.level > 0).MaxBy(static beast => beast.level);

    private static string ChoiceKey => "battleBeast" + NetworkMgr.inst.GetUserId();

    private beastBtn[] Buttons => [m_beastLine.m_beastBtn1, m_beastLine.m_beastBtn2, m_beastLine.m_beastBtn3];

    public override void onStart()
    {
        foreach (var button in Buttons)
        {
            // A loader also takes the plain name of a picture, without toKitUrl.
            button.m_beast.Url = $"head_beast{IdOf(button)}";
            button.onClick.Add(() => Choose(IdOf(button)));
            // The second tap of a double tap would remove the beast again.
            button.onClick.Add(button.MarkAsNew);
        }
    }

    public void init()
    {
        closeLine();
        Show();
    }

    public void openLine() => m_beastLine.visible = true;

    public void closeLine() => m_beastLine.visible = false;

    private void Choose(int beast)
    {
        // A tap on the chosen beast removes it.
        if (FindAwake(beast) == null) UIMgr.Ins.RefuseTap("神兽尚未解锁");
        else Preferences.SetInt(ChoiceKey, Chosen?.beast_id == beast ? NoBeast : beast);
        Show();
    }

    private void Show()
    {
        foreach (var button in Buttons)
        {
            button.m_lock.visible = FindAwake(IdOf(button)) == null;
            button.m_select.visible = IdOf(button) == Chosen?.beast_id;
        }
        m_beastSelectBtn.icon = UsefulStuff.toKitUrl(Chosen is { } beast ? $"head_beast{beast.beast_id}" : "beast");
    }

    private int IdOf(beastBtn button) => Array.IndexOf(Buttons, button) + 1;

    /// <summary>The beast with this id, if the player has woken it.</summary>
    private static HttpBeastInfo? FindAwake(int id) => NetworkMgr.inst.m_httpBeastInfo?.Find(beast => beast.beast_id == id && beast.level > 0);
}
