namespace Vessel.Immediate;

/// <summary>
/// Calculates the sizes and positions of all items of a menu. Widths are set from the outside in, since texts wrap, and then heights from the inside
/// out. Text areas take up spare or missing width in a row; scroll views shrink in a column that is too high.
/// </summary>
readonly struct GuiLayout(List<GuiItem> items, GuiTexts texts, GuiSkin skin)
{
    /// <summary>The width of a toggle's box.</summary>
    public const float ToggleBox = 13;

    /// <summary>The space that a toggle's box takes beside the text.</summary>
    public const float ToggleRoom = 18;

    /// <summary>Lays out all windows with their content. A window keeps the area that the menu has given it.</summary>
    public void Arrange()
    {
        for (var i = 0; i < items.Count; i = items[i].End)
        {
            var window = items[i];
            var height = window.Height;
            Measure(i);
            Widen(i, window.Width);
            Put(i, window.X, window.Y, height);
        }
    }

    /// <summary>Returns the greatest width of the text in a control.</summary>
    public static float RoomForText(GuiItem control) => control.Width - control.Style.Padding.Total.X - (control.Kind == GuiKind.Toggle ? ToggleRoom : 0);

    /// <summary>Returns the height of a group's title; 0 if it is not a window.</summary>
    public static float TitleHeight(GuiItem group) => group.Kind == GuiKind.Window ? group.Style.FontSize * 1.9f : 0;

    // ---- Preferred widths ----

    void Measure(int at)
    {
        var item = items[at];
        var padding = item.Style.Padding.Total;
        if (!item.IsGroup)
        {
            item.Lines = texts.Get(item.Text, item.Style);
            item.PreferredWidth = item.Lines.Size.X + padding.X + (item.Kind == GuiKind.Toggle ? ToggleRoom : 0);
            (item.IsWide, item.IsHigh) = (item.Kind == GuiKind.TextArea, false);   // the item may have been another control before
        }
        else
        {
            if (item.Kind == GuiKind.Window) item.Lines = texts.Get(item.Text, item.Style);
            (item.PreferredWidth, item.IsWide, item.IsHigh) = (0, false, item.Kind == GuiKind.Scroll);
            for (var i = at + 1; i < item.End; i = items[i].End)
            {
                Measure(i);
                var part = items[i];
                item.PreferredWidth = item.Kind == GuiKind.Row ? item.PreferredWidth + part.PreferredWidth + (i > at + 1 ? skin.Gap : 0) : MathF.Max(item.PreferredWidth, part.PreferredWidth);
                item.IsWide |= part.IsWide;
                item.IsHigh |= part.IsHigh;
            }
            item.PreferredWidth += padding.X;
        }
        if (!float.IsNaN(item.Style.FixedWidth)) (item.PreferredWidth, item.IsWide) = (item.Style.FixedWidth, false);
    }

    // ---- Widths, and the heights that follow from them ----

    void Widen(int at, float width)
    {
        var item = items[at];
        item.Width = width;
        var padding = item.Style.Padding.Total;
        var inner = width - padding.X;
        if (!item.IsGroup)
        {
            if (item.Lines.Size.X > RoomForText(item) + .01f) item.Lines = texts.Get(item.Text, item.Style, RoomForText(item));
            item.Height = item.Lines.Size.Y + padding.Y;
            return;
        }

        if (item.Kind == GuiKind.Scroll && item.IsOn) inner -= skin.VerticalScrollBar.FixedWidth + skin.Gap;
        if (item.Kind == GuiKind.Row) ShareOut(at, inner);
        var height = 0f;
        for (var i = at + 1; i < item.End; i = items[i].End)
        {
            Widen(i, item.Kind == GuiKind.Row ? items[i].Width : inner);
            height = item.Kind == GuiKind.Row ? MathF.Max(height, items[i].Height) : height + items[i].Height + (i > at + 1 ? skin.Gap : 0);
        }
        item.ContentHeight = height;
        item.Height = height + padding.Y + TitleHeight(item);
    }

    /// <summary>Sets the widths of a row's content. Text areas take up spare or missing width; without any, buttons do.</summary>
    void ShareOut(int row, float width)
    {
        var (used, takers, taken, isWide) = (0f, 0, 0f, items[row].IsWide);
        for (var i = row + 1; i < items[row].End; i = items[i].End)
        {
            items[i].Width = items[i].PreferredWidth;
            used += items[i].PreferredWidth + (i > row + 1 ? skin.Gap : 0);
            if (!Takes(items[i], isWide)) continue;
            takers++;
            taken += items[i].PreferredWidth;
        }
        if (takers == 0) return;
        var room = MathF.Max(0, width - used + taken);
        for (var i = row + 1; i < items[row].End; i = items[i].End)
        {
            if (!Takes(items[i], isWide)) continue;
            if (isWide) items[i].Width = room / takers;
            else items[i].Width = used > width ? room * items[i].PreferredWidth / taken : items[i].PreferredWidth + (room - taken) / takers;
        }

        static bool Takes(GuiItem part, bool isWide) => isWide ? part.IsWide : part.Kind is GuiKind.Button or GuiKind.RepeatButton && float.IsNaN(part.Style.FixedWidth);
    }

    // ---- Positions ----

    void Put(int at, float x, float y, float height)
    {
        var item = items[at];
        (item.X, item.Y, item.Height) = (x, y, height);
        if (!item.IsGroup) return;

        if (item.Kind == GuiKind.Scroll && !item.IsOn && item.ContentHeight > height + .01f)
        {
            item.IsOn = true;   // there is something to scroll, so the scroll bar needs space
            Widen(at, item.Width);
            item.Height = height;
        }
        var padding = item.Style.Padding;
        (x, y, height) = (x + padding.Left, y + padding.Top + TitleHeight(item), height - padding.Total.Y - TitleHeight(item));
        var most = item.Kind is GuiKind.Column or GuiKind.Window ? HighestView(at, height) : float.PositiveInfinity;
        for (var i = at + 1; i < item.End; i = items[i].End)
        {
            var part = items[i];
            if (item.Kind == GuiKind.Row)
            {
                Put(i, x, y, part.Kind == GuiKind.Label ? part.Height : height);
                x += part.Width + skin.Gap;
                continue;
            }
            Put(i, x, y, part.IsHigh ? MathF.Min(part.Height, most) : part.Height);
            y += part.Height + skin.Gap;
        }
    }

    /// <summary>
    /// Returns the greatest height of the scroll views in a column, so that everything fits. Views that need less leave the rest of their share to
    /// the others.
    /// </summary>
    float HighestView(int column, float height)
    {
        var (left, count) = (height - items[column].ContentHeight, 0);
        for (var i = column + 1; i < items[column].End; i = items[i].End)
        {
            if (!items[i].IsHigh) continue;
            left += items[i].Height;
            count++;
        }
        for (var share = MathF.Max(0, left) / count;;)
        {
            var (spare, larger) = (left, 0);
            for (var i = column + 1; i < items[column].End; i = items[i].End)
            {
                if (!items[i].IsHigh) continue;
                spare -= MathF.Min(items[i].Height, share);
                if (items[i].Height > share) larger++;
            }
            if (larger == 0 || spare < .01f) return share;
            share += spare / larger;
        }
    }
}
