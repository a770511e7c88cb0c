namespace Talveria.Client.Ui;

/// <summary>A box to tick in a list of filters: it stands for an id, and its text comes from one of the language files.</summary>
public sealed class UIAuctionHouseSearchEquipment : CheckBox
{
    int _textId;
    Caption _words;
    LanguageFile _languageFile = LanguageFile.Text;

    /// <summary>What the box stands for, in place of a toggle's plain number: a flag, an item or the bit of a class.</summary>
    public new uint Id { get; private set; }

    public string Text => Caption.ToString();

    /// <param name="words">The text, where the game has words of its own for it.</param>
    public void SetData(uint id, int textId, LanguageFile languageFile, Caption words = default)
    {
        Id = id;
        _textId = textId;
        _languageFile = languageFile;
        _words = words;
        UpdateText();
    }

    public void UpdateText() => Caption = _words.IsEmpty ? LanguageManager.GetText(_languageFile, _textId) : _words;

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(LanguageManager.OnChangeLanguage, UpdateText);
    }
}
