// Words as the index has them: folded, and cut apart where a language writes without spaces. What is looked for goes the
// same way, or it would not be found.
import { fold } from '#shared/text/fold.ts';

const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]+/gu;

let segmenter: Intl.Segmenter | undefined;

export function indexText(text: string): string {
  return fold(text.normalize('NFC')).replace(UNSPACED, (run) => {
    segmenter ??= new Intl.Segmenter('und', { granularity: 'word' });
    return ` ${Array.from(segmenter.segment(run), ({ segment }) => segment).join(' ')} `;
  });
}

/** The words of an ask, each once; "Anna's" is "anna". */
export function wordsOf(text: string): string[] {
  return [...new Set(indexText(text.replace(/['’]s(?!\p{L})/gu, ' ')).match(/[\p{L}\p{N}\p{M}]+/gu))];
}

/** How a word begins in its other forms: "invoices" and "invoice", "companies" and "company". */
export function stemOf(word: string): string {
  if (word.length < 5 || !/^[a-z]+$/.test(word)) return word;
  return word.replace(/(?:ies|y)$|(?<=x|ch|sh|ss)es$|(?<!s)s$/, '');
}

/** As SQLite's text index is asked for whatever begins so. */
export function matchOf(word: string): string {
  const stem = stemOf(word);
  return stem.length > 2 ? `"${stem}"*` : `"${stem}"`;
}

/** Where words of the ask stand in a text, counted in its own units. */
export function placesOf(words: readonly string[], text: string, most: number): [start: number, end: number][] {
  const folded = fold(text);
  const places: [number, number][] = [];
  for (const stem of words.map(stemOf)) {
    for (let at = folded.indexOf(stem); at >= 0; at = folded.indexOf(stem, at + 1)) {
      if (!beginsWord(folded, at)) continue;
      const rest = /^[\p{L}\p{N}\p{M}]*/u.exec(folded.slice(at + stem.length))![0];
      // Scripts without spaces: the word itself, not the sentence around it.
      const end = at + stem.length + (/\p{Lo}/u.test(stem) ? 0 : rest.length);
      places.push([at, end]);
      if (places.length > most * 4) break;
    }
  }
  places.sort((a, b) => a[0] - b[0] || b[1] - a[1]);
  let last = 0;
  return places
    .filter(([start, end]) => {
      if (start < last) return false;
      last = end;
      return true;
    })
    .slice(0, most);
}

function beginsWord(text: string, at: number): boolean {
  return at === 0 || !/[\p{Ll}\p{Lu}\p{N}]/u.test(text[at - 1]!) || /\p{Lo}/u.test(text[at]!);
}
