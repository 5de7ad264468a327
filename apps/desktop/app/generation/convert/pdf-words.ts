// Joins the lines of a passage to one text. A word that was parted at the end of a line is whole again.
import { oneLine } from '#shared/text/one-line.ts';
import type { Passage } from './text-passages.ts';

const WORDS = /[\p{L}\p{M}]+(?:-[\p{L}\p{M}]+)*/gu;
/** Written without spaces between words. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\u3000-\u303f\uff00-\uffef]/u;

/** All words of the lines, in lower case, but none that was parted. */
export function wordsOf(lines: readonly string[]): ReadonlySet<string> {
  const isParted = (line = ''): boolean => /\p{L}[-\u00ad\u2010]\s*$/u.test(line);
  return new Set(
    lines.flatMap((line, at) => {
      const words = line.toLowerCase().match(WORDS) ?? [];
      return words.slice(isParted(lines[at - 1]) ? 1 : 0, isParted(line) ? -1 : undefined);
    }),
  );
}

export function joinLines({ lines }: Pick<Passage, 'lines'>, words: ReadonlySet<string>): string {
  let joined = '';
  for (const { text } of lines) {
    const next = oneLine(text);
    if (!joined) joined = next;
    else if (/\p{L}[-\u00ad\u2010]$/u.test(joined) && /^\p{Ll}/u.test(next))
      joined = joinWord(joined, next, words);
    else if (UNSPACED.test(joined.at(-1)!) && UNSPACED.test(next[0]!)) joined += next;
    else joined += ` ${next}`;
  }
  return joined;
}

/** "well-known" keeps its hyphen when it is written so elsewhere, or when its parts are words and the whole is none. */
function joinWord(before: string, next: string, words: ReadonlySet<string>): string {
  const first = /[\p{L}\p{M}-]*[\p{L}\p{M}](?=[-\u00ad\u2010]$)/u.exec(before)?.[0].toLowerCase() ?? '';
  const second = /^[\p{L}\p{M}]+/u.exec(next)![0].toLowerCase();
  const isCompound =
    words.has(`${first}-${second}`) ||
    (!words.has(first + second) && words.has(first) && words.has(second) && before.endsWith('-'));
  return before.slice(0, isCompound ? undefined : -1) + next;
}
