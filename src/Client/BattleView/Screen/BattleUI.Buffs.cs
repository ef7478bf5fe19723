using Toybox.Client;

namespace Main;

public partial class BattleUI
{
    private BuffViewExt? buffView;
    private int buffWave;

    /// <summary>Who carries which buffs. It is made anew for each wave.</summary>
    private void OnBuff()
    {
        int wave = Field.Fight?.curWave ?? 0;
        if (buffView == null || buffWave != wave)
        {
            CloseBuffs();
            buffView = UiFactory.Current.Create<BuffViewExt>(BuffViewExt.URL);
            buffView.Name = "BuffView";
            AddChild(buffView);
            buffView.CoverCanvas();
            buffView.Init();
            buffWave = wave;
        }
        buffView.Open();
    }

    /// <param name="point">Where on the canvas the explanation hangs.</param>
    public void ExplainBuff(BuffNode node, Vector2 point)
    {
        var info = UiFactory.Current.Create<BuffInfoNodeExt>(BuffInfoNodeExt.URL);
        buffView!.AddChild(info);
        info.CoverCanvas();
        info.Init(node, point);
    }

    /// <summary>Nothing lies over the end of a fight.</summary>
    private void CloseBuffs()
    {
        buffView?.Dispose();
        buffView = null;
    }
}
