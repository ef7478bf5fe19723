using Toybox.Client;

namespace Main;

/// <summary>The button that shows the formation of a line-up, and opens the list of all six. Formations count from 0.</summary>
public partial class formSelect
{
    public bool isOpen => m_state.SelectedPage == "open";

    /// <summary>Called when the player chooses an unlocked formation.</summary>
    public Action<int>? Chosen { get; set; }

    private formBtn[] Forms => [m_form1, m_form2, m_form3, m_form4, m_form5, m_form6];

    public override void onStart()
    {
        m_formBtn.onClick.Add(formBtnOnClick);
        for (int i = 0; i < Forms.Length; i++)
        {
            int form = i; // A copy, because "i" changes after the lambda is made.
            Forms[i].m_picture.icon = Picture(form);
            Forms[i].onClick.Add(() => OnFormationClick(form));
        }
    }

    /// <summary>Closes the list, and locks the formations that need a higher level.</summary>
    public void initBtn()
    {
        closeForms();
        for (int i = 0; i < Forms.Length; i++) Forms[i].m_lockState.SelectedPage = IsUnlocked(i) ? "open" : "locked";
    }

    /// <summary>Shows which formation is chosen.</summary>
    public void Show(int form)
    {
        m_formBtn.icon = Picture(form);
        for (int i = 0; i < Forms.Length; i++) Forms[i].selected = i == form;
    }

    public void openForms()
    {
        m_state.SelectedPage = "open";
        m_openAni.Play();
    }

    public void closeForms() => m_state.SelectedPage = "closed";

    public void formBtnOnClick()
    {
        if (isOpen) closeForms();
        else openForms();
    }

    private void OnFormationClick(int form)
    {
        if (!IsUnlocked(form))
        {
            UIMgr.Ins.RefuseTap($"{CfgMgr.inst.GetFormUnlockLevel(form)}级解锁阵型");
            return;
        }
        Chosen?.Invoke(form);
        closeForms();
    }

    private static bool IsUnlocked(int form) => NetworkMgr.inst.UserLv >= CfgMgr.inst.GetFormUnlockLevel(form);
    private static string Picture(int form) => $"form{form + 1}";
}
