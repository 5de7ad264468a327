// Texts for the boxes of a slide, each after the pattern of a box that the slide already has.
import { checkSpecialLines, type KindLookup } from '../../device-ai/suggest/special-lines.ts';
import { META, NOTHING, NOTHING_AFTER, REFUSAL } from './reply-screens.ts';

export interface BoxesOptions {
  /** False while the last box is still arriving. */
  complete: boolean;
  isKind?: KindLookup;
  datasets?: readonly string[];
}

const MOST_BOXES = 4;
const MOST_LINES = 6;
/**
 * The attributes can't hold `===` or a line break, so a header has to fit on one line.
 */
const HEADER = /^[ \t]*===\s*BOX\b((?:(?!===)[^\n])*)===[ \t]*$/gm;

export function cleanBoxes(raw: string, refs: readonly string[], options: BoxesOptions): string {
  const reply = raw.replaceAll('\r', '').replace(/```[a-z]*/gi, '');
  if (NOTHING.test(reply) || REFUSAL.test(reply)) return '';
  const headers = [...reply.matchAll(HEADER)];
  // A body runs from its header to the next one, or to the end of the reply. Words before the
  // first header are dropped.
  const boxes = headers.map(({ index, 0: header, 1: attributes }, at) => {
    const like = /\blike\s*=\s*["']?([\w-]+)/.exec(attributes!)?.[1] ?? '';
    const body = reply.slice(index + header.length, headers[at + 1]?.index);
    return { ref: refs.includes(like) ? like : (refs[0] ?? ''), body: cleanBody(body, options) };
  });
  // The last body may still be cut off, so a box counts once another header follows it.
  if (!options.complete) boxes.pop();
  // Four are taken before empty ones are dropped, so an empty box uses up a place.
  return boxes
    .slice(0, MOST_BOXES)
    .filter(({ body }) => body && !NOTHING_AFTER.test(body) && !META.test(body))
    .map(({ ref, body }) => `=== BOX like=${ref} ===\n${body}`)
    .join('\n');
}

function cleanBody(text: string, { isKind, datasets = [] }: BoxesOptions): string {
  // Blank lines don't count towards the six. A stray mark in front goes, as in `: Sales`, but
  // `:::` stays.
  const body = text
    .split('\n')
    .map((line) => line.trimEnd())
    .filter(Boolean)
    .slice(0, MOST_LINES)
    .join('\n')
    .trim()
    .replace(/^(?::(?!::)|[;,.–—])\s*/, '');
  return isKind ? checkSpecialLines(body, datasets, isKind) : body;
}
