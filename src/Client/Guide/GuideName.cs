using Toybox.Client;

namespace Main;

/// <summary>The first question to a new player: his name. Only an accepted name closes the dialog.</summary>
public partial class GuideName
{
    private const int TipDelay = 200;

    private static GuideManager Guide => GuideManager.inst;

    public override void onStart()
    {
        m_confirm.onClick.Add(DoClose);
        m_input.SubmitBy(m_confirm);
        m_random.onClick.Add(RandomName);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this);
        RandomName();
    }

    public void Init()
    {
        UIMgr.Ins.dialogBgs[this].onClick.Clear();
        Guide.laterCreateGuide(TipDelay, GuideManager.NameNode, 0, m_confirm, false, GuideHandStatus.RightUp, GuideTipStatus.Bottom);
    }

    public void RandomName()
    {
        var names = Guide.nameList;
        if (names.Count > 0) m_input.text = names[Dice.Global.Range(0, names.Count)].name1 + names[Dice.Global.Range(0, names.Count)].name2;
    }

    public async Task DoClose()
    {
        if (!await NetworkMgr.inst.updateDisplayName(m_input.text, false)) return;
        if (Guide.CheckForcedGuide(GuideManager.NameNode, 0)) Guide.CloseGuide();
        PubUtils.closeDialog(this, close);
    }
}
