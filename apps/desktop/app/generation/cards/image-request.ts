// Reads the request that a picture run was given: the person's words, then groups of what was chosen and what is known.

export interface ImageRequest {
  prompt: string;
  groups: ImageGroup[];
}

export interface ImageGroup {
  kind: 'choices' | 'features' | 'facts' | 'other';
  label: string;
  rows: ImageRow[];
}

/**
 * The rows carry no tag: the card tells them apart by asking for `text`, then for `name`. A new
 * form must not reuse these keys for something else.
 */
export type ImageRow =
  { q: string; a: string; chips: string[] } | { name: string; desc: string } | { text: string };

export function parseRequest(request: string): ImageRequest {
  // The lookahead leaves the second line break in place, so that several blank lines in a row each
  // split; `trim` and `filter` then clear what is left over.
  const blocks = request
    .replaceAll('\r', '')
    .split(/\n[^\S\n]*(?=\n)/)
    .map((block) => block.trim())
    .filter(Boolean);
  // Everything before the first header is the person's own words. Without a header the index is
  // -1, which needs its own case, as `slice(0, -1)` would lose the last block.
  const first = blocks.findIndex((block) => isHeader(firstLineOf(block)));
  const [words, rest] = first === -1 ? [blocks, []] : [blocks.slice(0, first), blocks.slice(first)];
  return { prompt: words.join('\n').trim(), groups: rest.flatMap((block) => groupOf(block) ?? []) };
}

const isHeader = (line: string) => /:\s*$/.test(line) && !line.startsWith('- ');
const firstLineOf = (block: string) => block.split('\n', 1)[0]!;

function groupOf(block: string): ImageGroup | null {
  const [header = '', ...lines] = block.split('\n');
  // Markup is no group of answers.
  if (!isHeader(header) || block.includes('<')) return null;
  // "Choices (pick one):" is cut at the bracket, colon included; "Known facts:" has no bracket and
  // loses its colon in the second replacement.
  const label = header.replace(/\(.*$/, '').trim().replace(/:$/, '').trim();
  const rows = lines
    .map((line) => line.trim())
    .flatMap((line) => (line.startsWith('- ') ? rowOf(line.slice(2).trim()) : []));
  return rows.length > 0 ? { kind: kindOf(label), label, rows } : null;
}

function kindOf(label: string): ImageGroup['kind'] {
  const said = label.toLowerCase();
  if (said.includes('choices')) return 'choices';
  if (said.includes('features')) return 'features';
  return said.includes('known facts') ? 'facts' : 'other';
}

function rowOf(item: string): ImageRow {
  // A question needs an answer behind it: in "Why?" the mark is the last character, so the item
  // goes on to be plain text.
  const mark = item.indexOf('?');
  if (mark > 0 && mark < item.length - 1) {
    const a = item.slice(mark + 1).trim();
    const chips = a.split(/,\s+/).filter(Boolean);
    return { q: item.slice(0, mark + 1), a, chips };
  }
  // The space is part of the mark, so "10:30" isn't split; only the first one counts, and later
  // ones stay in `desc`.
  const colon = item.indexOf(': ');
  return colon > 0 ? { name: item.slice(0, colon), desc: item.slice(colon + 2) } : { text: item };
}

const THOUGHT_COUNT = 10;
export const THOUGHTS = Array.from({ length: THOUGHT_COUNT }, (_, at) => `genStream.image.thought${at + 1}`);

/** How many lines fit into the time, and how far they are apart. */
export function thinkingPlan(spanMs: number): { lines: number; everyMs: number } {
  const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));
  const lines = within(Math.round(spanMs / 2400), 5, THOUGHT_COUNT);
  return { lines, everyMs: within((spanMs - 1500) / lines, 1200, 4000) };
}

/** The last thought is always the last one. */
export function pickThoughts(count: number): string[] {
  // `count` must be at least 1, as 0 would turn into `slice(0, -1)`. The full list is copied, so a
  // caller can't change the shared one.
  return count >= THOUGHT_COUNT ? [...THOUGHTS] : [...THOUGHTS.slice(0, count - 1), THOUGHTS.at(-1)!];
}
