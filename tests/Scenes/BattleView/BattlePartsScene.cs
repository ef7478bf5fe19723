using Main;
using Toybox.Battle;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>Shows the banners and numbers of a fight side by side, because in a real fight they disappear too quickly to judge their look.</summary>
public sealed class BattlePartsScene : WidgetScene
{
    protected override void Steps()
    {
        Step("banners and bars", () =>
        {
            StartPage("战斗部件"); // Parts of a fight.
            Add(BattleBossWarning.CreateInstance(), 0, 20).m_roll.Play();
            Add(BattleWaveWarning.CreateInstance(), 0, 260).m_waveCount.text = "12";
            Add(damageHUD.CreateInstance(), 40, 500).m_damageText.text = "3204";
            Add(skillHUD.CreateInstance(), 340, 480).m_damageText.text = "12860";
            var bar = Add(BlueProgress2.CreateInstance(), 60, 600);
            bar.m_isPercent.SelectedPage = "YES";
            bar.value = .4;
        });
        Step("numbers", () =>
        {
            foreach (var status in Enum.GetValues<WordStatus>())
            {
                int column = (int)status % 2, row = (int)status / 2;
                // This property takes a number from the pool.
                var number = Add(InjuryFiguresExt.figurePool, column * 320, 690 + row * 110);
                number.SetValue(status, 2480, onFinish: static _ => { });
                // Without its animation, the number stays visible.
                foreach (var transition in number.Transitions) transition.Stop(showsEnd: false);
                number.m_body.SetScale(1, 1);
            }
        });
    }

    /// <summary>Adds a part to the page, below the page's title.</summary>
    private static T Add<T>(T part, float x, float y) where T : UiObject
    {
        const float titleHeight = 80;
        UiRoot.Ins.AddChild(part);
        part.SetPosition(x, y + titleHeight);
        return part;
    }
}
