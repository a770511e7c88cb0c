namespace Talveria.Client.ItemWindows;

/// <summary>
/// Finds the ids of items by a part of their names: <c>Changed = new UiItemInputIdentifier(found).FindIdInText</c>. Only the gallery uses it.
/// </summary>
public sealed class UiItemInputIdentifier(Signal<List<int>> findItemIndexEvent)
{
    public void FindIdInText(string text)
    {
        var names = LanguageManager.GetTexts(LanguageFile.ItemName);
        var found = names?.Where(name => MyUtil.ContainsIgnoringAccents(name.Value.Value, text)).Select(static name => name.Key);
        findItemIndexEvent.Invoke([.. found ?? []]);
    }
}
