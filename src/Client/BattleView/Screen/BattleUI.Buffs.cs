using Toybox.Client;

namespace Main;

public partial class BattleUI
{
    private BuffViewExt? buffView;
    private int buffWave;

    /// <summary>Who carries which buffs. It is made anew for each wave.</summary>
    private void OnBuff()
    {
        int wave = Field.fight?.curWave ?? 0;
        if (buffView == null || buffWave != wave)
        {
            CloseBuffs();
            buffView = UiFactory.Current.Create<BuffViewExt>(BuffViewExt.URL);
            buffView.name = "BuffView";
            AddChild(buffView);
            buffView.MakeFullScreen();
            buffView.Init();
            buffWave = wave;
        }
        buffView.Open();
    }

    public void ExplainBuff(BuffNode node)
    {
        var info = UiFactory.Current.Create<BuffInfoNodeExt>(BuffInfoNodeExt.URL);
        buffView!.AddChild(info);
        info.MakeFullScreen();
        info.Init(node);
    }

    /// <summary>Nothing lies over the end of a fight.</summary>
    private void CloseBuffs()
    {
        buffView?.Dispose();
        buffView = null;
    }
}
