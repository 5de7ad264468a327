// What the insert palette offers, and the headings under which it stands.
import type { ReactNode } from 'react';
import type { ShapeDef } from '#shared/draw/shapes.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface InsertItem {
  key: string;
  label: string;
  /** More words that find it. */
  words?: string;
  icon?: ReactNode;
  /** It is shown as itself. */
  shape?: ShapeDef;
  disabled?: boolean;
  onClick(): void;
  /** It first asks for a size, and is put in with that. */
  pickSize?(rows: number, columns: number): void;
  /** It first asks for more, in a step of the palette. */
  panel?(back: () => void): ReactNode;
}

export interface InsertGroup {
  id: string;
  label: string;
  items: readonly InsertItem[];
  /** A group that was made from a section has its colours. */
  accent?: string;
  chip?: string;
  chipHover?: string;
  border?: string;
  tileBg?: string;
}

export interface InsertSection {
  /** Of its items, in their order. */
  keys: readonly string[];
  labelKey: string;
  fallback: string;
  accent: string;
}

/** The sections first, then what no section names, in the groups that it came in. */
export function arrangeBySections(
  groups: readonly InsertGroup[],
  sections: readonly InsertSection[],
  t: Translate,
): InsertGroup[] {
  const items = new Map<string, InsertItem>();
  for (const item of groups.flatMap((group) => group.items))
    if (!items.has(item.key)) items.set(item.key, item);
  const used = new Set<string>();
  const arranged = sections.flatMap((section): InsertGroup[] => {
    const own = section.keys.flatMap((key) => (used.has(key) ? [] : (items.get(key) ?? [])));
    for (const { key } of own) used.add(key);
    return own.length ? [groupOf(section, own, t)] : [];
  });
  const rest = groups.map((group) => ({ ...group, items: group.items.filter(({ key }) => !used.has(key)) }));
  return [...arranged, ...rest.filter((group) => group.items.length > 0)];
}

export function groupLabel(t: Translate, id: string, fallback: string): string {
  const key = id === 'lines' ? 'insert.section.lines' : `insert.shapeGroup.${id}`;
  const isKnown = ['shapes', 'arrows', 'callouts', 'equation', 'lines'].includes(id);
  return (isKnown && t(key, { defaultValue: fallback })) || fallback;
}

/** A colour, as thin as `strength` says, from 0 to 1. */
export function tint(accent: string, strength: number): string {
  return `color-mix(in srgb, ${accent} ${Math.round(strength * 100)}%, transparent)`;
}

function groupOf(
  { labelKey, fallback, accent }: InsertSection,
  items: InsertItem[],
  t: Translate,
): InsertGroup {
  return {
    id: labelKey,
    label: t(labelKey, { defaultValue: fallback }),
    items,
    accent,
    chip: tint(accent, 0.1),
    chipHover: tint(accent, 0.16),
    border: tint(accent, 0.35),
    tileBg: tint(accent, 0.05),
  };
}
