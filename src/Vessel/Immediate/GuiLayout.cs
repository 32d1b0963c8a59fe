namespace Vessel.Immediate;

/// <summary>
/// Finds a place for everything that a menu's code has named. Widths are given from the outside in, since texts wrap; heights come back from
/// the inside out; what is left over, or missing, goes to fields in a row and to views that scroll in a column.
/// </summary>
readonly struct GuiLayout(List<GuiItem> items, GuiTexts texts, GuiSkin skin)
{
    /// <summary>The box to tick, and the room for it beside the words.</summary>
    public const float ToggleBox = 13, ToggleRoom = 18;

    /// <summary>Lays out all windows, each in the place that it was given.</summary>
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

    /// <summary>How wide the text in a control may be.</summary>
    public static float RoomForText(GuiItem control) => control.Width - control.Style.Padding.Total.X - (control.Kind == GuiKind.Toggle ? ToggleRoom : 0);

    /// <summary>The height that a window's title takes.</summary>
    public static float TitleHeight(GuiItem group) => group.Kind == GuiKind.Window ? group.Style.FontSize * 1.9f : 0;

    // ---- How wide things would be ----

    void Measure(int at)
    {
        var item = items[at];
        var padding = item.Style.Padding.Total;
        if (!item.IsGroup)
        {
            item.Lines = texts.Get(item.Text, item.Style);
            item.Wish = item.Lines.Size.X + padding.X + (item.Kind == GuiKind.Toggle ? ToggleRoom : 0);
            (item.IsWide, item.IsHigh) = (item.Kind == GuiKind.TextArea, false);   // it may have been another before
        }
        else
        {
            if (item.Kind == GuiKind.Window) item.Lines = texts.Get(item.Text, item.Style);
            (item.Wish, item.IsWide, item.IsHigh) = (0, false, item.Kind == GuiKind.Scroll);
            for (var i = at + 1; i < item.End; i = items[i].End)
            {
                Measure(i);
                var part = items[i];
                item.Wish = item.Kind == GuiKind.Row ? item.Wish + part.Wish + (i > at + 1 ? skin.Gap : 0) : MathF.Max(item.Wish, part.Wish);
                item.IsWide |= part.IsWide;
                item.IsHigh |= part.IsHigh;
            }
            item.Wish += padding.X;
        }
        if (!float.IsNaN(item.Style.FixedWidth)) (item.Wish, item.IsWide) = (item.Style.FixedWidth, false);
    }

    // ---- How wide they are, and how high that makes them ----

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

    /// <summary>Gives each part of a row its width. Fields take what is left over, or else buttons do; when there is too little, both shrink.</summary>
    void ShareOut(int row, float width)
    {
        var (used, takers, taken, isWide) = (0f, 0, 0f, items[row].IsWide);
        for (var i = row + 1; i < items[row].End; i = items[i].End)
        {
            items[i].Width = items[i].Wish;
            used += items[i].Wish + (i > row + 1 ? skin.Gap : 0);
            if (!Takes(items[i], isWide)) continue;
            takers++;
            taken += items[i].Wish;
        }
        if (takers == 0) return;
        var room = MathF.Max(0, width - used + taken);
        for (var i = row + 1; i < items[row].End; i = items[i].End)
        {
            if (!Takes(items[i], isWide)) continue;
            if (isWide) items[i].Width = room / takers;
            else items[i].Width = used > width ? room * items[i].Wish / taken : items[i].Wish + (room - taken) / takers;
        }

        static bool Takes(GuiItem part, bool isWide) => isWide ? part.IsWide : part.Kind is GuiKind.Button or GuiKind.RepeatButton && float.IsNaN(part.Style.FixedWidth);
    }

    // ---- Where they are ----

    void Put(int at, float x, float y, float height)
    {
        var item = items[at];
        (item.X, item.Y, item.Height) = (x, y, height);
        if (!item.IsGroup) return;

        if (item.Kind == GuiKind.Scroll && !item.IsOn && item.ContentHeight > height + .01f)
        {
            item.IsOn = true;   // there is something to scroll: the bar needs room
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

    /// <summary>How high a part may be that scrolls, so that a column has room for all. Those that need less than their share leave the rest to the others.</summary>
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
