using Talveria.Art.Figures;
using Talveria.Client.Ui;

namespace Talveria.Tests.Client;

/// <summary>Whatever has a name in the served texts can be shown.</summary>
public sealed class ContentTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Every_item_skill_state_and_creature_has_its_picture()
    {
        Show(LanguageFile.ItemName, static (picture, id) => picture.SetItemIcon((ushort)id));
        Show(LanguageFile.SkillName, static (picture, id) => picture.SetSkillIcon(id));
        Show(LanguageFile.BuffName, static (picture, id) => picture.SetBuffIcon(id, version: 1));
        Show(LanguageFile.Monster, static (picture, id) => picture.SetMonsterIcon(id));
        AssertNothingIsMissed();

        static void Show(LanguageFile file, Action<Picture, int> show)
        {
            foreach (var id in Named(file)) show(Game.Root.Add(new Picture()), id);
        }
    }

    [Fact, Long]
    public void Every_creature_has_its_body_every_state_its_effect_and_all_that_is_worn_its_model()
    {
        foreach (var id in Named(LanguageFile.Monster)) Spawn(AssetBundleID.GetMonsterBundle(id, 1), $"Monster{id}");
        foreach (var id in Named(LanguageFile.BuffName)) Spawn(AssetBundleID.GetBuffBundle(id, 1), $"Buff_{id}");
        foreach (var item in ItemEntry.All.Where(static item => item is { Slot: >= 0, Model: not "-" }))
            Spawn(AssetBundleID.GetItemModelBundle(1, $"{item.Id}"), $"{item.Id}");
        AssertNothingIsMissed();

        static void Spawn(string bundle, string asset) => RCManagerAsync.LoadSceneObjectAsset(bundle, asset);
    }

    static IEnumerable<int> Named(LanguageFile file) => LanguageManager.GetTexts(file)!.Keys;

    void AssertNothingIsMissed()
    {
        _game.Step(20);
        Assert.Equal("", string.Join("\n", _game.Misses));
    }
}
