/*
 * Films the running game while a finger taps at a fixed pace, and counts the flashes in each part
 * of the picture. The tests prepare an account and open a screen, then AssertNoFlashes alternates
 * taps with pictures from a small offscreen window. BrightnessOfParts reduces each picture to one
 * average per part, and MostFlashes examines the course of each part over time.
 */
using System.Numerics;
using Main;
using SkiaSharp;
using Toybox.Client;
using Toybox.Config;
using Toybox.Desktop;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>However fast the player taps, nothing large may flash more than three times in a second, because that could cause a seizure.</summary>
[Collection(StartTests.WithWindow)]
public sealed class FlashTests : PlayerTest
{
    // The window is small, because only the average brightness of its fifteen parts matters. Each part counts as large.
    private const int Columns = 3, Rows = 5, PartWidth = 15, PartHeight = 16;
    /// <summary>
    /// The first is the time between two pictures, which gives 40 per second. The second is the
    /// part of each pace that the tap itself takes up.
    /// </summary>
    private const int PictureMs = 25, HoldMs = 50;

    [Fact]
    public void Summoned_heroes_do_not_flash()
    {
        int[] heroes = [.. CfgMgr.inst.roleCfg.cfgData.Where(static row => row.IsHero).Select(static row => row.id)];
        // The account gets the heroes beforehand, so that none of those drawn is new and the short
        // filming time suffices.
        Player.Change(account => Array.ForEach(heroes, hero => account.AddHero(hero)));
        AssertNoFlashesInSummons(SummonPools.Normal, "SummonUI.m_nSummonTagBtn", secondsForAHero: 0, 100, 250, 600);
    }

    /// <summary>Each of them is shown with all effects.</summary>
    [Fact]
    public void Heroes_whom_the_player_did_not_have_do_not_flash()
    {
        Player.Change(static account => account.SetStage(75));
        AssertNoFlashesInSummons(SummonPools.High, "SummonUI.m_hSummonTagBtn", secondsForAHero: 3, 400);
    }

    [Theory]
    [InlineData(E_SYSTEM_TYPE.Inventory, "InventoryUI.m_tagList[1]")]
    [InlineData(E_SYSTEM_TYPE.Hero, "StartUI.m_heroUI.m_checkBtn", "HeroBookUI.m_rightBtn")]
    [InlineData(E_SYSTEM_TYPE.Chat, "ChatWindow.m_sheet.m_chatInput.m_faceBtn")]
    public void Screens_do_not_flash(E_SYSTEM_TYPE feature, params string[] buttons)
    {
        Player.Change(AccountGrants.MakeVeteran);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)feature);
        Wait(1000);
        // These buttons only lead to the right place. The last one is looked up after them and
        // then tapped again and again.
        foreach (string button in buttons[..^1]) Tap(button, thenMs: 1000);
        AssertNoFlashes(TouchSimulator.PlaceOn(UiPath.Find(buttons[^1])), pace: 100, seconds: 2);
    }

    private void AssertNoFlashesInSummons(int pool, string tab, int secondsForAHero, params int[] paces)
    {
        // Pays in advance for one summon of ten per pace.
        Player.Item(SummonStock.Row(pool).item, SummonStock.Row(pool).num * SummonStock.Ten * paces.Length);
        OpenHub();
        UIMgr.Ins.jumpSystem((int)E_SYSTEM_TYPE.Summon);
        Wait(1000);
        Tap(tab);
        foreach (int pace in paces)
        {
            Tap("SummonUI.m_tenBtn", thenMs: 2500);
            // Integer arithmetic in milliseconds: with ten heroes, a pace of 250 gives 2 + 2500 /
            // 1000 = 4 seconds, and 3 seconds for a hero at a pace of 400 give 2 + 34 = 36.
            AssertNoFlashes(new(360, 900), pace, seconds: 2 + (secondsForAHero * 1000 + pace) * SummonStock.Ten / 1000);
            StartMgr.inst.skipSummon();
            Wait(500);
            Tap("SummonResult.m_okBtn", thenMs: 1500);
        }
    }

    /// <param name="pace">The time from one tap to the next one, in milliseconds.</param>
    private void AssertNoFlashes(Vector2 at, int pace, int seconds)
    {
        using var window = GameWindow.Offscreen(Columns * PartWidth, Rows * PartHeight);
        window.Layer = new StageLayer();
        window.Frame(Host, seconds: 0);
        window.RenderAllPhotos(Host);
        var film = new List<double[]>();
        // The number of pictures measures the time. Two seconds are 80 pictures, which at a pace
        // of 100 ms are 20 taps with 4 pictures each.
        while (film.Count * PictureMs < seconds * 1000)
        {
            new TouchSimulator(Film).Tap(at);
            Film(pace - HoldMs);
        }
        Assert.All(Enumerable.Range(0, Columns * Rows), part => Assert.InRange(MostFlashes(film.Select(picture => picture[part])), 0, 3));

        void Film(double ms)
        {
            for (double passed = 0; passed < ms; passed += PictureMs)
            {
                Wait(PictureMs);
                window.Show(Host);
                using var picture = window.Screenshot();
                film.Add(BrightnessOfParts(picture));
            }
        }
    }

    private static double[] BrightnessOfParts(SKBitmap picture)
    {
        var parts = new double[Columns * Rows];
        foreach (var (i, pixel) in picture.Pixels.Index())
        {
            // Pixels run row by row. In a picture 45 wide, pixel 700 is at x = 25 and y = 15,
            // hence in column 1 and row 0. The window must have exactly the size of all parts, or
            // the index leaves the array.
            var (column, row) = (i % picture.Width / PartWidth, i / picture.Width / PartHeight);
            // The power turns the stored value into approximately linear light. The division makes
            // the sum an average, so a white part gives 1.
            parts[row * Columns + column] += Math.Pow(pixel.Green / 255.0, 2.2) / (PartWidth * PartHeight);
        }
        return parts;
    }

    /// <summary>The most flashes in any second. A flash is a rise and a fall by at least a tenth of white.</summary>
    private static int MostFlashes(IEnumerable<double> brightness)
    {
        // Holds the numbers of the pictures at which the brightness turned round by at least a
        // tenth.
        var turns = new List<int>();
        var (last, direction) = (brightness.First(), 0);
        foreach (var (i, now) in brightness.Index())
        {
            int newDirection = Math.Sign(now - last);
            // A small step against the current direction is skipped without moving "last", which
            // therefore stays at the latest extreme, and slow changes add up. For 0, .05, .5, .45,
            // .1 the turns are at pictures 2 and 4, which is one flash.
            if (newDirection != direction && Math.Abs(now - last) < .1) continue;
            if (newDirection != direction) turns.Add(i);
            (last, direction) = (now, newDirection);
        }
        // Counts the turns in the second that starts at each turn, and halves the highest count,
        // because a flash has two turns. Seven turns give 3 and pass, eight give 4 and fail.
        // Without turns the result is 0.
        return turns.Select(first => turns.Count(turn => turn >= first && (turn - first) * PictureMs < 1000)).DefaultIfEmpty().Max() / 2;
    }
}
