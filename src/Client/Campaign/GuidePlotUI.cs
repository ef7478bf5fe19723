using Toybox.Client;

namespace Main;

/// <summary>Shows a dialogue; a tap brings the next line.</summary>
public partial class GuidePlotUI
{
    private const int AboveAll = 110_000;

    private PlotInfo? plotInfo;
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
        (line.IsLeft ? m_showLeft : m_showRight).Play(() => onClick.Set(ContinuePlot));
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
