// Reads the texts and lists of a model's answer for something that is played: clipped, and each thing only once.
import { oneLine } from '#shared/text/one-line.ts';
import { HEAD_LEN, type Range } from './limits.ts';
import { type Audience, audienceOf } from './themes.ts';

export interface PlayedHead {
  title: string;
  howTo: string;
  audience: Audience;
}

export interface Group {
  name: string;
  items: string[];
}

export function rec(value: unknown): Record<string, unknown> | undefined {
  return value && typeof value === 'object' && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : undefined;
}

/** What the answer says of the type of thing that it describes. */
export function typeOf(answer: Record<string, unknown>): string {
  return typeof answer.type === 'string' ? answer.type.trim().toLowerCase() : '';
}

export function head(answer: Record<string, unknown>): PlayedHead {
  return {
    title: clip(answer.title, HEAD_LEN.title),
    howTo: clip(answer.howTo, HEAD_LEN.howTo),
    audience: audienceOf(answer.audience),
  };
}

/** One line of at most that length, cut between words where one ends near the limit. */
export function clip(value: unknown, length: number): string {
  if (typeof value !== 'string' && typeof value !== 'number') return '';
  const text = oneLine(String(value).replace(/[\u0000-\u001f\u007f\u2028\u2029]/g, ' '));
  if (text.length <= length) return text;
  // Not through the middle of a character of two units.
  const cut = text.slice(0, length - 1).replace(/[\ud800-\udbff]$/, '');
  const space = cut.lastIndexOf(' ');
  const kept = space > 0.6 * length ? cut.slice(0, space) : cut;
  return `${kept.replace(/[\s,;:.\-–—]+$/, '')}…`;
}

/** Equal for texts that a player would take for the same. */
export function sameKey(text: string): string {
  return text.normalize('NFKC').toLowerCase().replace(/\s+/g, '');
}

/** The texts of a list that hold something, at most so many. */
export function strings(value: unknown, most: number, length: number): string[] {
  if (!Array.isArray(value)) return [];
  const texts = value.map((entry) => clip(entry, length)).filter(Boolean);
  return texts.slice(0, most);
}

/**
 * The entries that can be read, at most so many. An entry is left out when one of its keys is empty or was met before:
 * at the same place among the keys or, when they are shared, at any place, also of the entry itself.
 */
export function list<Entry>(
  value: unknown,
  most: number,
  read: (entry: unknown) => Entry | undefined,
  keysOf: (entry: Entry) => string[],
  shared = false,
): Entry[] {
  const taken: Entry[] = [];
  const met = new Set<string>();
  for (const raw of Array.isArray(value) ? value : []) {
    if (taken.length >= most) break;
    const entry = read(raw);
    if (entry === undefined) continue;
    const texts = keysOf(entry).map(sameKey);
    const keys = texts.map((text, i) => `${shared ? '' : i}:${text}`);
    if (texts.includes('') || keys.some((key) => met.has(key)) || new Set(keys).size < keys.length) continue;
    for (const key of keys) met.add(key);
    taken.push(entry);
  }
  return taken;
}

/** Groups with what belongs into each, or nothing when there are too few. */
export function groupsOf(
  value: unknown,
  [leastGroups, mostGroups]: Range,
  [leastItems, mostItems]: Range,
  nameLength: number,
  itemLength: number,
): Group[] | undefined {
  const groups: Group[] = [];
  const names = new Set<string>();
  const met = new Set<string>();
  for (const raw of Array.isArray(value) ? value : []) {
    if (groups.length >= mostGroups) break;
    const entry = rec(raw);
    const name = clip(entry?.name, nameLength);
    if (!entry || !name || names.has(sameKey(name))) continue;
    const items = strings(entry.items, 50, itemLength)
      .filter((item) => !met.has(sameKey(item)))
      .slice(0, mostItems);
    if (items.length < leastItems) continue;
    names.add(sameKey(name));
    for (const item of items) met.add(sameKey(item));
    groups.push({ name, items });
  }
  return groups.length >= leastGroups ? groups : undefined;
}
