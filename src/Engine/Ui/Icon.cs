/*
 * Turns an icon value into a vector outline that is read once and then shared. PathOf looks in a
 * cache indexed by the icon's number; on a miss, Read derives a resource name from the enum
 * member's name, loads that SVG text from the assembly, and Outline joins its path data into one
 * shape. Renaming a member therefore also changes the resource it needs.
 */
using System.Reflection;
using System.Text;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Single-colour icons, named after what they show.</summary>
public enum Icon : byte
{
    None,
    AddPerson, Amulet, Anchor, Anvil, Armour, Arrow, ArrowUp, Arrowhead, Bag, Bars, Battery, Bell, BlockedPerson, Bolt, Book, Bookmark, Boot, Bow,
    Bracket, Branches, Calendar, Camera, Cape, Cart, Castle, Cauldron, Chat, Check, Chest, Clip, Clock, Close, ClosedEye, Coin, Coins, Copy, Crown,
    CrownedPerson, Cube, CutLink, Daggers, Dice, DottedChat, Down, Download, Drop, Earrings, Enter, Exclamation, Exit, Expand, Eye, Filter, First,
    Fist, Flag, Flake, Flame, Footprints, Gate, Gavel, Gear, Gem, Gift, Globe, Gloves, Grid, Hammer, Handshake, Hanger, Heart, HeartPerson, Helm,
    Home, Horn, HornedSkull, Horse, Hourglass, Info, Key, Keyboard, Last, Leaf, Left, Link, List, Lock, Lozenge, LozengeStripes, Mail, Map, Medal,
    Menu, Minus, Moon, More, Mountain, Mouse, Move, Muted, Note, OneStripe, OpenLink, OpenLock, OpenMail, Pants, Pause, Paw, Pencil, Pennant, People,
    Percent, Person, Pickaxe, Pin, Play, Plus, Podium, Potion, Power, Purse, Question, Refresh, RemovePerson, Right, Ring, RingedLozenge, Screen,
    Scroll, Search, Send, Server, Shield, Shrink, Signal, Skull, Sliders, Smile, Sort, SortDown, SortUp, Sound, Sparkles, Split, Stack, Staff, Stall,
    Star, StarDisc, Stop, Stopwatch, Sun, Swap, Sword, SwordLoop, Tag, Target, ThreeStripes, Ticket, Trash, Trophy, TurnLeft, TurnRight, TwoBubbles,
    TwoStripes, Up, Upload, Warn, Wheel, Wind, Wings,
}

/// <summary>The icons' outlines, read from the embedded SVG files on first use.</summary>
public static class Icons
{
    /// <summary>
    /// Icon is a byte, so 256 slots cover any value without a range check. Callers get the cached
    /// instance itself, so changing or disposing it would affect later uses of that icon.
    /// </summary>
    static readonly SKPath?[] s_paths = new SKPath?[256];

    /// <summary>The outline, in a square of 24 × 24.</summary>
    public static SKPath PathOf(Icon icon) => s_paths[(int)icon] ??= Read(icon);

    static SKPath Read(Icon icon)
    {
        // None has no resource; its empty path is cached like the others.
        if (icon == Icon.None) return new();
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream("glyph/" + FileOf(icon))!;
        using var reader = new StreamReader(stream);
        return Outline(reader.ReadToEnd());
    }

    /// <summary>The icon's file name, such as "add-person" for AddPerson.</summary>
    static string FileOf(Icon icon)
    {
        var file = new StringBuilder();
        foreach (var letter in icon.ToString())
        {
            // The length check prevents a leading hyphen: TurnLeft gives "turn-left", not
            // "-turn-left".
            if (char.IsUpper(letter) && file.Length > 0) file.Append('-');
            file.Append(char.ToLowerInvariant(letter));
        }
        return file.ToString();
    }

    /// <summary>Joins the paths of an SVG file.</summary>
    static SKPath Outline(string svg)
    {
        using var builder = new SKPathBuilder();
        // The text before the first path element is skipped. Other shapes, such as circles, add
        // nothing to the outline.
        foreach (var part in svg.Split("<path").Skip(1))
        {
            // The space before d keeps an id attribute from matching.
            using var path = SKPath.ParseSvgPathData(part.Split(" d=\"")[1].Split('"')[0]);
            if (path is not null) builder.AddPath(path);
        }
        // One mention of "evenodd" sets the fill rule for the whole joined outline.
        builder.FillType = svg.Contains("evenodd") ? SKPathFillType.EvenOdd : SKPathFillType.Winding;
        return builder.Detach();
    }
}
