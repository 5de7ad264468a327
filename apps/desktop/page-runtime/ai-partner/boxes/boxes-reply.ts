/** Reads the boxes that the writer offers, also while they are still arriving. */
import type { SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { classesOf, contentOf, slotsOf } from './slots.ts';

export interface OfferedBox {
  /** The pattern that it is built like; empty for none. */
  like: string;
  lines: SuggestionLine[];
}

export function parseBoxes(reply: string): OfferedBox[] {
  const parts = reply.split(/^===[ \t]*BOX\b(.*?)===[ \t]*$/m);
  const boxes: OfferedBox[] = [];
  for (let at = 1; at < parts.length; at += 2) {
    const body = parts[at + 1]!.trim();
    const like = /like=([\w-]+)/.exec(parts[at]!)?.[1] ?? '';
    if (body) boxes.push({ like, lines: parseSuggestion(body, true) });
  }
  return boxes;
}

/** Boxes that stand side by side look alike, unless the deck itself mixes what they look like. */
export function oneLook(
  boxes: readonly OfferedBox[],
  patterns: ReadonlyMap<string, HTMLElement>,
): OfferedBox[] {
  const isPlain = ({ like, lines }: OfferedBox) =>
    patterns.has(like) && !lines.some(({ kind }) => kind === 'special');
  const plain = boxes.filter(isPlain);
  if (plain.length < 2) return [...boxes];
  const used = [...new Set(plain.map(({ like }) => like))];
  const classes = used.map((like) => new Set(classesOf(patterns.get(like)!)));
  const isFamily = classes.every((one, at) =>
    classes
      .slice(at + 1)
      .every((other) => (!one.size && !other.size) || [...one].some((name) => other.has(name))),
  );
  if (isFamily) return [...boxes];
  const uses = (like: string) => plain.filter((box) => box.like === like).length;
  const slots = (like: string) => slotsOf(contentOf(patterns.get(like)!)).length;
  const [chosen] = used.toSorted((a, b) => uses(b) - uses(a) || slots(b) - slots(a));
  return boxes.map((box) => (isPlain(box) ? { ...box, like: chosen! } : box));
}
