/*
 * Gives small table files as strings to TableSources and compares the JSON that it makes of them,
 * or the mistakes that it reports. A file's name decides which table it fills until a "table" line
 * chooses another, which is why most samples are called item.txt. The last test does the same for
 * AssetKeys, whose short notation stands for many keys. Expected JSON is compared as text, so the
 * order of rows and columns and the left-out cells count too.
 */
using Toybox.Content;

namespace Toybox.Config.Tests;

/// <summary>How the text files of the tables are read. src/Content/Tables/README.md explains how they are written.</summary>
public sealed class SourceTests
{
    private static TableSources Sources(params (string name, string text)[] files) => new(files);

    /// <summary>
    /// Rows come out sorted by id, and "-" leaves a cell out. Later headings refine earlier ones:
    /// in the third sample row 2 first gets 10 * 2 = 20, then 20 + 1 = 21. A list such as "1; 2" is
    /// dealt out row by row and its last value repeats, so the rows 5, 7 and 9 get 1, 2 and 2.
    /// </summary>
    [Theory]
    [InlineData("[5]\nname: 面包 # 好吃\nvalue1 = 2 + 3 * 4", """[{"id":5,"name":"面包","value1":14}]""")]
    [InlineData("id  name    value1  value2\n2   \"a b\"  -  7\n1   b       {id * 3}", """[{"id":1,"name":"b","value1":3},{"id":2,"name":"a b","value2":7}]""")]
    [InlineData("[1..3]\nvalue1 = 10 * id\n[2]\nvalue1 = value1 + 1", """[{"id":1,"value1":10},{"id":2,"value1":21},{"id":3,"value1":30}]""")]
    [InlineData("[*]\nname: {value1}级\n[5..9 step 2]\nvalue1 = 1; 2", """[{"id":5,"name":"1级","value1":1},{"id":7,"name":"2级","value1":2},{"id":9,"name":"2级","value1":2}]""")]
    [InlineData("[1]\ndes: 一\n| 二 {1 + 1} {{x}}", """[{"id":1,"des":"一\n二 2 {x}"}]""")]
    [InlineData("let twice(x) = 2 * x\n[1]\ncamp: 凡人\ndes: {join('|', 1, 3, 'a{twice(k)}')}", """[{"id":1,"des":"a2|a4|a6","camp":3}]""")]
    [InlineData("[1]\nname: {look('item', 2, 'name')}!\n[2]\nname: b", """[{"id":1,"name":"b!"},{"id":2,"name":"b"}]""")]
    // 150 + 2 + 1200 + 0.4, rounded.
    [InlineData("[1]\nvalue1 = curve(15, 10,100, 20,200) + steps(15, 5, 15, 25) + nice(1234) + if(2 > 1, 0.4, 9)", """[{"id":1,"value1":1352}]""")]
    public void Rows_are_read_as_written(string text, string json) => Assert.Equal(json, Sources(("item.txt", text)).Json("item"));

    /// <summary>
    /// A value after a colon is taken literally, so 2.5 is refused in a column of whole numbers,
    /// while the result of a formula after "=" is rounded. Lines count from 1, blank ones included.
    /// </summary>
    [Theory]
    [InlineData("[1]\nvalu1: 3", "item.txt:2: the table item has no column \"valu1\"")]
    [InlineData("\n[1]\nvalue1: 3a", "item.txt:3: value1 of row 1: \"3a\" isn't a number")]
    [InlineData("[1]\nvalue1: 2.5", "item.txt:2: value1 of row 1: \"2.5\" isn't a whole number")]
    [InlineData("[1]\nvalue1 = 1 / 0", "item.txt:2: value1 of row 1: the result isn't a number")]
    [InlineData("[1]\nvalue1 = value2\nvalue2 = value1", "value1 is calculated from itself")]
    [InlineData("[1]\nname: a\n[1]\nname: b", "item.txt:3: the row 1 of item is already defined at item.txt:1")]
    [InlineData("id name\n1 a b", "item.txt:2: the row has 3 cells for 2 columns")]
    [InlineData("id name\n1 a\ntable message\n2 b", "item.txt:4: \"2 b\" was not understood")]
    [InlineData("name: a", "item.txt:1: a heading such as [10001] must come first")]
    [InlineData("let f(x) = f(x)\n[1]\nvalue1 = f(1)", "f calls itself without end")]
    [InlineData("[1]\nlike potion", "item.txt:2: the table item has no pattern [potion] before this line")]
    [InlineData("[1]\nwith itme", "item.txt:2: there is no table \"itme\"")]
    [InlineData("table itme", "item.txt:1: there is no table \"itme\"")]
    public void Mistakes_name_file_and_line(string text, string mistake)
    {
        var sources = Sources(("item.txt", text));
        // Mistakes is read before Json is called, so it has to find errors in calculations by
        // itself. Json then throws instead of returning the rows that are fine.
        Assert.Contains(sources.Mistakes, found => found.Contains(mistake));
        Assert.Throws<TableException>(() => sources.Json("item"));
    }

    [Fact]
    public void One_file_may_fill_several_tables()
    {
        var sources = Sources(("heroes/a.txt", "table item\n[2]\nname: b\ntable message\n[1]\nmsg: c"), ("item.txt", "[1]\nname: a"));
        Assert.Equal("""[{"id":1,"name":"a"},{"id":2,"name":"b"}]""", sources.Json("item"));
        Assert.Equal("""[{"id":1,"msg":"c"}]""", sources.Json("message"));
        // The place of a row is the line of its heading, here the second line of the file.
        Assert.Equal("heroes/a.txt:2", sources.PlaceOf("item", "2"));
    }

    /// <summary>A name has the value defined last above it. In a pattern, names have their values at the place where the pattern is used.</summary>
    [Fact]
    public void Patterns_and_rows_of_other_tables_share_the_names_of_their_place()
    {
        // The pattern stands above "let size = 1", yet works, because size is looked up where
        // "like potion" stands. The rows 10 and 11 take 2 and 3 from the list, row 12 takes 4.
        var sources = Sources(
            ("heroes/formulas.txt", "table item\n[potion]\nname: {size}升\nvalue1 = size\nlet size = 1"),
            ("item.txt", """
                let size = 2; 3
                [10..11]
                like potion
                with message 5
                msg: {id}和{size}
                let size = 4
                [12]
                like potion
                value1 = 7
                [13]
                name: {size}
                """),
            ("other.txt", "table item\n[14]\nname: {size}"));
        Assert.Empty(sources.Mistakes);
        // Row 12 keeps its own value1 of 7 over the pattern's 4. Row 14 gets 1 from
        // heroes/formulas.txt: the names that item.txt defines don't reach other.txt.
        Assert.Equal("""[{"id":10,"name":"2升","value1":2},{"id":11,"name":"3升","value1":3},{"id":12,"name":"4升","value1":7},{"id":13,"name":"4"},{"id":14,"name":"1"}]""", sources.Json("item"));
        // "with message 5" makes a row in message for each row of the heading, with 5 added to the
        // id: 10 and 11 become 15 and 16.
        Assert.Equal("""[{"id":15,"msg":"15和2"},{"id":16,"msg":"16和3"}]""", sources.Json("message"));
    }

    [Fact]
    public void Asset_keys_open_their_families()
    {
        // Text after a wider gap is a note, not a key. <model> stands for each key of that family,
        // and <hero> for the ids in the second argument.
        var keys = new AssetKeys("model\n  slime, wolf   two monsters\nimage\n  T{0..2}, {a,b}x\n  head_<model>\n  name<hero>", [10001]);
        Assert.Equal(["T0", "T1", "T2", "ax", "bx", "head_slime", "head_wolf", "name10001"], keys.Of("image"));
    }
}
