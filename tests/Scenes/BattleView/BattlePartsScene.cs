using Main;
using Toybox.Battle;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The banners and numbers of a fight, which pass too quickly to be judged in one.</summary>
public sealed class BattlePartsScene : WidgetScene
{
    protected override void Steps()
    {
        Step("banners and bars", () =>
        {
            Page("战斗部件");
            At(BattleBossWarning.CreateInstance(), 0, 20).m_roll.Play();
            At(BattleWaveWarning.CreateInstance(), 0, 260).m_waveCount.text = "12";
            At(damageHUD.CreateInstance(), 40, 500).m_damageText.text = "3204";
            At(skillHUD.CreateInstance(), 340, 480).m_damageText.text = "12860";
            var bar = At(BlueProgress2.CreateInstance(), 60, 600);
            bar.m_isPercent.SelectedPage = "YES";
            bar.value = .4;
        });
        Step("numbers", () =>
        {
            foreach (var status in Enum.GetValues<WordStatus>())
            {
                var figure = At(InjuryFiguresExt.figurePool, (int)status % 2 * 320, 690 + (int)status / 2 * 110);
                figure.SetValue(status, 2480, static _ => { });
                foreach (var transition in figure.Transitions) transition.Stop(showsEnd: false);
                figure.m_body.SetScale(1, 1);
            }
        });
    }

    private static T At<T>(T part, float x, float y) where T : UiObject
    {
        UiRoot.Ins.AddChild(part);
        part.SetPosition(x, y + 80);
        return part;
    }
}
