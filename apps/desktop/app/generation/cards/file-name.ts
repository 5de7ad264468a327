// The name of a file, made of the request for it.
import { foldLatinSpecials } from '#shared/text/character-map.ts';

const LONGEST_SLUG = 60;
const MOST_NUMBERED = 99;
/** Words that say that something is wanted, and not what. */
const FILLER = new Set(
  'a an the of on in for to about with and or my our your this that short quick simple brief small new make create build please presentation deck slides slideshow slide page file'.split(
    ' ',
  ),
);

/** With `suggest`, only the words that tell what it is about. Empty for a text that would lose letters of other scripts. */
export function slugForFile(text: string, maxWords = 5, suggest = false): string {
  const plain = foldLatinSpecials(text)
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '');
  if (/(?![a-z])\p{L}/u.test(plain)) return '';
  const words = plain
    .replace(/[^a-z0-9\s-]/g, ' ')
    .split(/[\s-]+/)
    .filter(Boolean);
  const telling = suggest ? words.filter((word) => !FILLER.has(word)) : words;
  return (telling.length > 0 ? telling : words).slice(0, maxWords).join('-').slice(0, LONGEST_SLUG);
}

/** `taken` are the file names in the folder. Answers the name without its ending. */
export function freeName(slug: string, taken: ReadonlySet<string>): string {
  const isFree = (name: string) => !taken.has(`${name}.html`);
  if (isFree(slug)) return slug;
  for (let number = 2; number <= MOST_NUMBERED; number++) {
    if (isFree(`${slug}-${number}`)) return `${slug}-${number}`;
  }
  return `${slug}-${Date.now().toString(36)}`;
}
