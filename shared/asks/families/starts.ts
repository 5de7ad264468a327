// Where a name can begin. A text has few places that begin a name, and a look at one or two characters rules out nearly all
// others, so that no pattern has to be tried there.

import type { AliasStyle } from './all-families.ts';

/** What may stand between the words of a name, and at its hyphens. */
export const SEP_UNITS = [' ', '\u00a0', '\t', '\n', '-', '_', '.', '–', '/'];
const HYPHENS = /[-/.]/;
const BEGINS_PLAIN = /^[^\s\-/.]{2}/;

/** A part set has a bit for each part that it holds. */
export interface StartTable {
  /** A flag for every unit that can begin a name. */
  first: Uint8Array;
  /** For a first unit, the parts with a name that can end right after it. */
  alone: Map<string, number>;
  /** For a first and a second unit, the parts with a name that can begin so. */
  pairs: Map<string, number>;
  /** What the unit before a name may not be. */
  before: 'none' | 'digit' | 'word';
}

type Element = { unit: string } | { separator: 'needed' | 'optional' };

const LAST_PART = 30;

/** Calls `add` with each first unit of a name, and the second that may follow it, if one must. */
export function aliasStarts(alias: string, add: (first: string, second: string | null) => void): void {
  // Nearly all names begin with two letters of one word.
  if (BEGINS_PLAIN.test(alias)) {
    add(alias[0]!, alias[1]!);
    return;
  }
  const elements = elementsOf(alias);
  firstUnits(elements, 0).forEach(({ unit, at }) => {
    const element = elements[at]!;
    if ('separator' in element && element.separator === 'needed') for (const next of SEP_UNITS) add(unit, next);
    const following = firstUnits(elements, at + 1);
    for (const { unit: second } of following) add(unit, second);
    const isEnd = elements.slice(at + 1).every((rest) => 'separator' in rest && rest.separator === 'optional');
    if (isEnd) add(unit, null);
  });
}

/** The table for a group's names, each with its part; nothing for groups that are scanned plainly. */
export function startsOf(
  style: AliasStyle,
  aliases: readonly { alias: string; part: number }[],
): StartTable | undefined {
  if (style === 'arabic' || aliases.some(({ part }) => part > LAST_PART)) return undefined;
  const table: StartTable = {
    first: new Uint8Array(65_536),
    alone: new Map(),
    pairs: new Map(),
    before: style === 'cjk' ? 'none' : style === 'compound' ? 'digit' : 'word',
  };
  for (const { alias, part } of aliases) {
    aliasStarts(alias, (first, second) => {
      table.first[first.charCodeAt(0)] = 1;
      const [map, key] = second === null ? [table.alone, first] : [table.pairs, first + second];
      map.set(key, (map.get(key) ?? 0) | (1 << part));
    });
  }
  return table;
}

function elementsOf(alias: string): Element[] {
  return alias.split(/\s+/).flatMap((word, at) => {
    const parts = word
      .split(HYPHENS)
      .flatMap((part, index): Element[] => [
        ...(index > 0 ? [{ separator: 'optional' } as const] : []),
        ...part.split('').map((unit) => ({ unit })),
      ]);
    return at > 0 ? [{ separator: 'needed' } as const, ...parts] : parts;
  });
}

/** The units that may come first from an element on, with the element from which each comes. */
function firstUnits(elements: readonly Element[], from: number): { unit: string; at: number }[] {
  const units: { unit: string; at: number }[] = [];
  for (let at = from; at < elements.length; at++) {
    const element = elements[at]!;
    if ('unit' in element) {
      units.push({ unit: element.unit, at });
      break;
    }
    units.push(...SEP_UNITS.map((unit) => ({ unit, at })));
    if (element.separator === 'needed') break;
  }
  return units;
}
