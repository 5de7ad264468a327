// The rows of the font list, and how the keys move in it.
import { fold } from '#shared/text/fold.ts';
import type { FontEntry, FontGroup } from './font-families.ts';
import { RECENT_MAX } from './recent-fonts.ts';

export const RECENT_LABEL_KEY = 'fontPicker.group.recent';

export type PickerRow =
  | { kind: 'label'; key: string; labelKey: string }
  | { kind: 'font'; key: string; font: FontEntry; section: string };

export interface RowOptions {
  query?: string;
  recents?: readonly string[];
  /** A group's heading in the person's language. */
  groupName?(labelKey: string): string;
}

/**
 * A query hides the recent section, and a group without a matching font loses its heading too, so
 * no heading stands alone.
 */
export function buildRows(
  groups: readonly FontGroup[],
  { query = '', recents, groupName }: RowOptions = {},
): PickerRow[] {
  const wanted = query.trim();
  const matches = (text: string) => fold(text).includes(fold(wanted));
  const rows: PickerRow[] = [];
  if (!wanted && recents) {
    const all = groups.flatMap(({ fonts }) => fonts);
    // Keeps the order of the recents. An empty value or one that no group has any more ends as [],
    // which flatMap drops.
    const known = recents.flatMap((value) => (value && all.find((font) => font.value === value)) || []);
    if (known.length) rows.push({ kind: 'label', key: 'label:recent', labelKey: RECENT_LABEL_KEY });
    // A recent font is listed again in its own group, so the two prefixes keep the row keys apart.
    for (const font of known.slice(0, RECENT_MAX)) {
      rows.push({ kind: 'font', key: `recent:${font.value}`, font, section: 'recent' });
    }
  }
  for (const { labelKey, fonts } of groups) {
    // A group whose name matches shows all its fonts. Without groupName, only the fonts' own
    // labels are searched.
    const isHit = wanted !== '' && groupName !== undefined && matches(groupName(labelKey));
    const shown = !wanted || isHit ? fonts : fonts.filter(({ label }) => matches(label));
    if (!shown.length) continue;
    rows.push({ kind: 'label', key: `label:${labelKey}`, labelKey });
    for (const font of shown) {
      rows.push({ kind: 'font', key: `${labelKey}:${font.value || 'default'}`, font, section: labelKey });
    }
  }
  return rows;
}

/** A font's row in its group goes before its row among the recent ones; without a match, the first font. */
export function indexOfValue(rows: readonly PickerRow[], value?: string): number {
  const has = (row: PickerRow) => row.kind === 'font' && value !== undefined && row.font.value === value;
  const inGroup = rows.findIndex((row) => has(row) && row.kind === 'font' && row.section !== 'recent');
  if (inGroup >= 0) return inGroup;
  const anywhere = rows.findIndex(has);
  return anywhere >= 0 ? anywhere : rows.findIndex(({ kind }) => kind === 'font');
}

/**
 * Returns an index into rows, not among the fonts, or -1 when there is no font. With fonts at rows
 * 1, 2 and 4, ArrowDown from 2 gives 4 and so skips the heading at 3.
 */
export function moveActive(rows: readonly PickerRow[], current: number, key: string, page = 8): number {
  const options = rows.flatMap(({ kind }, index) => (kind === 'font' ? [index] : []));
  if (!options.length) return -1;
  const last = options.length - 1;
  const at = options.indexOf(current);
  // A heading or an index outside the rows is no font, so the keys that go up start at the last
  // font and others at the first.
  if (at < 0) return options[['ArrowUp', 'End', 'PageUp'].includes(key) ? last : 0]!;
  const moved = {
    ArrowDown: at + 1,
    ArrowUp: at - 1,
    PageDown: at + page,
    PageUp: at - page,
    Home: 0,
    End: last,
  }[key];
  // Any other key leaves moved undefined and the place as it is. PageUp from the second font gives
  // 1 - 8 = -7, held at 0.
  return options[Math.max(0, Math.min(moved ?? at, last))]!;
}
