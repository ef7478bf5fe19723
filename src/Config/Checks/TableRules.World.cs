using static Toybox.Config.E_SYSTEM_TYPE;

namespace Toybox.Config;

// Rules for features, texts, tasks, races and the seven-day event.
internal sealed partial class TableRules
{
    /// <summary>Where the first minutes lead, in which no stage has been won yet.</summary>
    private static readonly E_SYSTEM_TYPE[] TutorialNeeds =
        [Story, StroyBattle, Afk, Summon, HighSummon, Hero, HeroGrowth, HeroUpgrade, HeroEquip, Inventory];

    private void Features()
    {
        Needs(cfg.systemCfg, "system", "it is a feature of the game",
            Enum.GetValues<E_SYSTEM_TYPE>().Select(feature => (int)feature).Where(id => id > 0));
        foreach (var feature in cfg.systemCfg.cfgData)
        {
            if (feature.openType != 0 && feature.openDesc.Length == 0)
                Report("system", feature.id, "openDesc", "", "is empty: a tap on the locked feature must say when it opens");
            if (feature.openType == 1 && index.FindMistake("map", $"{feature.openValue}") is { } reason)
                Report("system", feature.id, "openValue", feature.openValue, reason);
            if (TutorialNeeds.Contains((E_SYSTEM_TYPE)feature.id) && !cfg.CheckSystemOpen(feature.id, 1))
                Report("system", feature.id, "openType", feature.openType, "is closed at stage 1, but the tutorial leads there");
        }
    }

    /// <summary>
    /// A feature must be usable when it opens. By then, heroes have about the level of their enemies, and the player has a hero with the most
    /// stars that summons give.
    /// </summary>
    private void FirstUses()
    {
        int mostStars = cfg.roleCfg.cfgData.Where(hero => hero.IsHero).Select(hero => hero.star).DefaultIfEmpty().Max();
        CheckFirstUse(E_SYSTEM_TYPE.RuneGrowth, E_GLOBALPAR.runeLevel, LevelAt(E_SYSTEM_TYPE.RuneGrowth), "a hero's level");
        CheckFirstUse(E_SYSTEM_TYPE.HeroAwake, E_GLOBALPAR.英雄觉醒条件共鸣等级, LevelAt(E_SYSTEM_TYPE.HeroAwake), "a level of the resonance");
        CheckFirstUse(E_SYSTEM_TYPE.HeroTalent, E_GLOBALPAR.talent1UnlockStar, mostStars, "a number of stars");

        // The level of the enemies in the stage that opens the feature.
        int LevelAt(E_SYSTEM_TYPE feature) => UsefulStuff.toCfgInt(cfg.mapCfg[cfg.systemCfg[(int)feature].openValue].enemy_info, 2, '|');

        void CheckFirstUse(E_SYSTEM_TYPE feature, E_GLOBALPAR row, int reached, string what)
        {
            if (cfg.Numbers(row) is [var needed, ..] && needed > reached)
                Report("system", (int)feature, "openValue", cfg.systemCfg[(int)feature].openValue,
                    $"is too early: row {(int)row} of globalPar asks for {needed}, {what} that players don't have there ({reached})");
        }
    }

    private void Texts()
    {
        Needs(cfg.msgCfg, "message", "the start screen shows it", 1);
        Needs(cfg.playerHeadCfg, "playerhead", "it is shown where a player has none", 1);
        NoGaps("emoji", cfg.emojiCfg.cfgDic.Keys, 1, cfg.emojiCfg.cfgData.LastOrDefault()?.id ?? 1, "the picker counts them");
        foreach (var emoji in cfg.emojiCfg.cfgData)
        {
            bool isInBrackets = emoji.code is ['[', _, .., ']'];
            bool isMarkup = emoji.code.StartsWith("[color", StringComparison.Ordinal) || emoji.code.StartsWith("[/", StringComparison.Ordinal);
            bool isTaken = cfg.emojiCfg.cfgData.Exists(other => other.id < emoji.id && other.code == emoji.code);
            if (!isInBrackets || isMarkup || isTaken)
                Report("emoji", emoji.id, "code", emoji.code, "must be a word of its own in square brackets");
        }
        if (cfg.Tables.Rows<GuideNameInfo>().Count == 0) Report("rename", "-", "id", "", "has no names");
    }

    private void Tasks()
    {
        foreach (var task in cfg.taskCfg.cfgData)
        {
            // The code sorts the tasks into lists by these numbers.
            if ((task.groupId == TaskGroup.Milestones) != (task.id / 100 == 4))
                Report("task", task.id, "showui", task.groupId, "and the id must agree: stage milestones, and nothing else, have ids 400 to 499");
            if ((task.groupId == TaskGroup.Online) != (task.id / 100 == 7))
                Report("task", task.id, "showui", task.groupId, "and the id must agree: online rewards, and nothing else, have ids 700 to 799");
            if (task.id >= 100_000) Report("task", task.id, "id", task.id, "must be below 100000");
            if (task.groupId == TaskGroup.Milestones && task.text.Length < 3)
                Report("task", task.id, "text", task.text, "needs more than two characters: the first two are cut off");
            if (task.function > 0 && !FeatureWays.Exists(task.function))
                Report("task", task.id, "function", task.function, "has no way of its own: the go button would do nothing");
            if (task.previous > 0 && HasLoop(task.id, id => cfg.taskCfg[id].previous))
                Report("task", task.id, "previous", task.previous, "leads back to this task");
        }
        NeedsGroup(TaskGroup.Calendar, 30, "the calendar has 30 days");
        NeedsGroup(TaskGroup.Newcomer, 7, "the check-in has seven days");
        foreach (var day in cfg.taskCfg.getGroup(TaskGroup.Newcomer) ?? [])
            if (day.Reward?.Count > 2)
                Report("task", day.id, "reward", day.Reward.Count, "has more than the two gifts for which the check-in has places");
        foreach (int group in new[]
        {
            TaskGroup.Screen, TaskGroup.Milestones, TaskGroup.GrowRoad, TaskGroup.Online, TaskGroup.SummonRace, TaskGroup.UpStar,
        })
            if (cfg.taskCfg.getGroup(group) is null) Report("task", "-", "showui", group, "has no tasks");
        foreach (var day in cfg.taskCfg.getGroup(TaskGroup.Calendar) ?? [])
            if (day.Reward is not [{ type: 1 or 3 }, ..])
                Report("task", day.id, "reward", "", "must begin with an item or a piece of equipment: the calendar shows its picture");

        void NeedsGroup(int group, int count, string why)
        {
            int[] ids = [.. (cfg.taskCfg.getGroup(group) ?? []).Select(task => task.id)];
            if (ids.Length != count || ids[^1] - ids[0] != count - 1)
                Report("task", "-", "showui", group, $"has {ids.Length} tasks and needs {count} with consecutive ids: {why}");
        }
    }

    private void Races()
    {
        foreach (int board in new[] { Board.SummonRace, Board.StageRace })
        {
            int next = 1;
            foreach (var row in cfg.rankingCfg.getGroup(board) ?? [])
            {
                if (row.Ranking[0] != next || row.Ranking[^1] < next)
                    Report("rankingList", row.id, "ranking", string.Join('|', row.Ranking), $"doesn't go on with place {next}");
                next = row.Ranking[^1] + 1;
                if (board == Board.StageRace && index.FindMistake("map", $"{row.parameter}") is { } reason)
                    Report("rankingList", row.id, "parameter", row.parameter, reason);
            }
            if (next <= Board.RacePlaces)
                Report("rankingList", "-", "ranking", next - 1, $"is the last place of board {board}; {Board.RacePlaces} are shown");
        }
    }

    private void SevenDays()
    {
        foreach (int day in Enumerable.Range(1, 7))
            foreach (int page in Enumerable.Range(1, 4))
                if (!cfg.activity7Cfg.cfgData.Exists(row => row.day == day && row.mode == page))
                    Report("activitySevenDay", "-", "mode", page, $"has nothing on day {day}");
        foreach (var row in cfg.activity7Cfg.cfgData)
            if (index.FindMistake(row.mode == SevenDayEntry.ShopMode ? "shop" : "task", $"{row.taksId}") is { } reason)
                Report("activitySevenDay", row.id, "taksId", row.taksId, reason);
    }
}
