using System.Globalization;
using System.Text.RegularExpressions;

namespace Toybox.Config;

// Checks the texts of skills.
public sealed partial class SkillChecks
{
    /// <summary>A skill's text must tell players what the skill does, and what its next level adds.</summary>
    private void CheckText(SkillInfo row)
    {
        if (row.des.Length == 0) return;
        string[] numbers = [.. Regex.Matches(row.des, @"\d+(\.\d+)?").Select(match => match.Value)];
        foreach (string stat in row.baseProp.Length == 0 ? [] : row.baseProp.Split('|'))
        {
            string amount = stat[(stat.IndexOf(':') + 1)..].TrimStart('-');
            if (!numbers.Contains(amount)) ReportMissing(stat + " in baseProp");
        }

        foreach (var result in row.startResults.Concat(row.baseResults).Concat(row.otherResults).OfType<ResultInfo>())
        {
            if (result.Probability is > 0 and < 1 && !IsInText(result.Probability))
                ReportMissing($"the chance {Percent(result.Probability)} of result {result.Id}");
            foreach (var effect in result.Effects)
                switch (effect.type)
                {
                    // 100 % doesn't need a number in the text.
                    case ResultType.Restore or ResultType.PhysHurt or ResultType.MatkHurt or ResultType.RealHurt or ResultType.Revive
                        when effect.prop.Length > 1 && effect.Float(1) is var share && share != 1 && !IsInText(share):
                        ReportMissing($"the {Percent(share)} of result {result.Id}");
                        break;
                    case ResultType.Addbuff:
                        foreach (string id in effect.prop)
                            if (int.TryParse(id, out int key) && key < BuffInfo.FirstOfOneSkill && buffs.GetValueOrDefault(key) is { } state
                                && !row.des.Contains(state.name, StringComparison.Ordinal))
                                ReportMissing($"the state {state.name} of result {result.Id}");
                        break;
                }
        }
        if (skills.GetValueOrDefault(row.id - 1) is { } before && before.name == row.name && before.des == row.des)
            Report(Skills, row.id, "des", row.des, "is the same text as for the level before: say what this level adds");

        bool IsInText(float share) => numbers.Contains(Percent(share));
        void ReportMissing(string what) => Report(Skills, row.id, "des", row.des, $"doesn't tell players of {what}");
    }

    private static string Percent(float share) => Math.Round(share * 100.0, 2).ToString(CultureInfo.InvariantCulture);
}
