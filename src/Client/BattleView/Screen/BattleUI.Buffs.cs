using Toybox.Client;

namespace Main;

// The overview of all fighters' buffs, which opens over the fight.
public partial class BattleUI
{
    private BuffViewExt? buffView;
    /// <summary>The wave whose fighters the overview shows.</summary>
    private int buffWave;

    /// <summary>Opens the overview of all fighters' buffs. It is created again for each wave.</summary>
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

    /// <summary>Shows what a buff does.</summary>
    /// <param name="point">The position of the explanation on the canvas.</param>
    public void ExplainBuff(BuffNode node, Vector2 point)
    {
        var info = UiFactory.Current.Create<BuffInfoNodeExt>(BuffInfoNodeExt.URL);
        buffView!.AddChild(info);
        info.CoverCanvas();
        info.Init(node, point);
    }

    /// <summary>Also called at the end of a fight: nothing may cover the result.</summary>
    private void CloseBuffs()
    {
        buffView?.Dispose();
        buffView = null;
    }
}
