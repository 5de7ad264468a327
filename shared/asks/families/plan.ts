// Names become patterns of a bounded size, the longest first, with a table of what each of them means.

import type { AliasEntry, AliasGroup, AliasStyle } from './all-families.ts';
import { SEP_UNITS, type StartTable, startsOf } from './starts.ts';

export interface GroupPlan {
  style: AliasStyle;
  /** Alternations of names; each makes one pattern. */
  parts: string[];
  /** By the key of a name. */
  info: Map<string, Omit<AliasEntry, 'alias'>>;
  starts: StartTable | undefined;
}

/** A name's key and its pattern. */
export interface PreparedAlias {
  key: string;
  source: string;
}

const PART_CHARS = 12_000;
const SEPARATOR_CLASS = `[${SEP_UNITS.map((unit) => (unit === '-' ? '\\-' : unit)).join('')}]`;
const SEPARATORS = new RegExp(`${SEPARATOR_CLASS}+`, 'g');

/** The form in which a name and the text that it matches are the same. */
export function keyOf(text: string): string {
  return text.replace(SEPARATORS, '');
}

export function prepareAlias(alias: string): PreparedAlias {
  const source = alias
    .split(/\s+/)
    .map((word) =>
      word
        .split(/[-/.]/)
        .map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
        .join(`${SEPARATOR_CLASS}?`),
    )
    .join(`${SEPARATOR_CLASS}+`);
  return { key: keyOf(alias), source };
}

/** Lays out a group; `prepared` has its names in their order. */
export function planGroup(group: AliasGroup, prepared: readonly PreparedAlias[]): GroupPlan {
  const ordered = group.aliases
    .map((entry, at) => ({ ...entry, ...prepared[at]! }))
    .sort((a, b) => b.alias.length - a.alias.length);
  const info: GroupPlan['info'] = new Map();
  const partOf = new Map<string, number>();
  const parts: string[][] = [];
  let size = 0;
  for (const { key, source, family, plural, lang } of ordered) {
    if (!info.has(key)) info.set(key, { family, plural, lang });
    if (partOf.has(source)) continue;
    if (parts.length === 0 || size + source.length > PART_CHARS) {
      parts.push([]);
      size = 0;
    }
    parts.at(-1)!.push(source);
    size += source.length + 1;
    partOf.set(source, parts.length - 1);
  }
  return {
    style: group.style,
    parts: parts.map((sources) => sources.join('|')),
    info,
    starts: startsOf(
      group.style,
      ordered.map(({ alias, source }) => ({ alias, part: partOf.get(source)! })),
    ),
  };
}
