using Toybox.Client;

namespace Main;

/// <summary>The screen for the dialogues of the story (剧情). A tap shows the next line.</summary>
public partial class GuidePlotUI
{
    /// <summary>A draw order above all other screens.</summary>
    private const int AboveAll = 110_000;

    private PlotInfo? plotInfo;
    /// <summary>The index of the next line.</summary>
    private int showIndex;

    public override void onStart() => DrawOrder = AboveAll;

    public void Init(PlotInfo plotInfo)
    {
        (this.plotInfo, showIndex) = (plotInfo, 0);
        m_start.Play();
        PlayPlot();
    }

    private void PlayPlot()
    {
        if (showIndex >= plotInfo!.messages.Length)
        {
            m_end.Play(EndPlot);
            return;
        }
        var line = plotInfo.messages[showIndex++];
        var speaker = CfgMgr.inst.roleCfg.getItem(line.Speaker);
        m_rolePicture.Url = UsefulStuff.toKitUrl(speaker.pic + "_draw");
        m_rolePicture.SetScale(line.IsMirrored ? -1 : 1, 1);
        m_name1.text = speaker.name;
        m_statement.text = line.text;
        m_side.SelectedPage = line.IsLeft ? "left" : "right";
        // Taps count only after the line has appeared.
        var appearance = line.IsLeft ? m_showLeft : m_showRight;
        appearance.Play(() => onClick.Set(ContinuePlot));
    }

    private void ContinuePlot()
    {
        onClick.Clear();
        m_hide.Play(PlayPlot);
    }

    private void EndPlot()
    {
        close();
        PlotManager.inst.OnFinishPlot();
    }
}
