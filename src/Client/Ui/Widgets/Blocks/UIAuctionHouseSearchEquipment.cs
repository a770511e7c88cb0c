namespace Talveria.Client.Ui;

/// <summary>A box to tick in a list of filters: it stands for an id, and its text comes from one of the language files.</summary>
public sealed class UIAuctionHouseSearchEquipment : CheckBox
{
    int _textId;
    LanguageFile _languageFile = LanguageFile.Text;

    /// <summary>A flag, an item, the bit of a class.</summary>
    public new uint Id { get; private set; }

    public string Text => Caption.ToString();

    public void SetData(uint id, int textId, LanguageFile languageFile)
    {
        (Id, _textId, _languageFile) = (id, textId, languageFile);
        UpdateText();
    }

    public void UpdateText() => Caption = LanguageManager.GetText(_languageFile, _textId);

    protected override void OnCreate()
    {
        base.OnCreate();
        Listen(LanguageManager.OnChangeLanguage, UpdateText);
    }
}
