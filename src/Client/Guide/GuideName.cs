using Toybox.Client;

namespace Main;

/// <summary>The first question to a new player: his name. Only an accepted name closes the dialog.</summary>
public partial class GuideName
{
    private const int TipDelayMs = 200;

    private static GuideManager Guide => GuideManager.inst;

    public override void onStart()
    {
        m_confirm.onClick.Add(DoClose);
        // Another name costs diamonds, so impatient taps on the loading screen must not accept the first one.
        m_confirm.IsCostly = true;
        // Enter in the field counts as a tap on the button.
        m_input.SubmitBy(m_confirm);
        m_random.onClick.Add(RandomName);
    }

    public override void onOpened()
    {
        PubUtils.openDialog(this);
        RandomName();
    }

    /// <summary>Called by the hub after it has opened this dialog, in the first node of the forced guide.</summary>
    public void Init()
    {
        // A tap on the backdrop would close the dialog without a name.
        UIMgr.Ins.dialogBgs[this].onClick.Clear();
        // Not forced, because the player must also be able to touch the input field and the button for a random name.
        Guide.laterCreateGuide(TipDelayMs, ForcedGuide.Name, guideDetailsIndex: 0, m_confirm, isForced: false,
            GuideHandStatus.RightUp, GuideTipStatus.Bottom);
    }

    public void RandomName()
    {
        var names = Guide.nameList;
        if (names.Count == 0) return;
        // Each entry has a first and a second half, which fit together with those of all others.
        string firstHalf = names[Dice.Global.Range(0, names.Count)].name1, secondHalf = names[Dice.Global.Range(0, names.Count)].name2;
        m_input.text = firstHalf + secondHalf;
    }

    /// <summary>Sends the name. The server may refuse it; then the dialog stays open.</summary>
    public async Task DoClose()
    {
        if (!await NetworkMgr.inst.updateDisplayName(m_input.text, showSuc: false)) return;
        if (Guide.CheckForcedGuide(ForcedGuide.Name, 0)) Guide.CloseGuide();
        PubUtils.closeDialog(this, close);
    }
}
