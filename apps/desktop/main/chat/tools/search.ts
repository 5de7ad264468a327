// Searches the workspace for a model: by lines, and by what a question is about.
import { folded, wordsOf, worthOfWord } from '../../local-api/reading/word-search.ts';
import type { ReadableFile } from './corpus.ts';
import { excerptOf, grepText, MOST_WORDS } from './text-sections.ts';

/**
 * Counts matches, not printed lines: the context of each comes on top.
 */
const MOST_LINES = 20;
const MOST_HITS = 5;

/**
 * Goes through the files in the order given, and early ones can use up all the places. What can't
 * be searched or isn't found is said in brackets, so the model never gets an empty answer.
 */
export function grepFiles(files: readonly { name: string; text: string }[], pattern: string): string {
  if (!pattern.trim()) return '(empty pattern)';
  if (files.length === 0) return '(no files to search)';
  const found: string[] = [];
  for (const { name, text } of files) {
    if (found.length >= MOST_LINES) break;
    // Each file gets only what is left: after 15 matches, the next one may add 5.
    for (const { line, section, text: words, context } of grepText(text, pattern, MOST_LINES - found.length)) {
      const place = section ? ` [${section.slice(0, 80)}]` : '';
      // One string for each match, context included, because `found.length` is what the limit is
      // measured by.
      found.push([`${name}:${line}${place}: ${words}`, ...context.map((one) => `  ${one}`)].join('\n'));
    }
  }
  return found.join('\n') || '(no line matches)';
}

/** Rare words count more, and those of a title twice. */
export function searchFiles(files: readonly ReadableFile[], query: string): string {
  const words = [...new Set(wordsOf(query))].filter((word) => word.length > 1).slice(0, MOST_WORDS);
  // `terms` and `weights` share their positions, and the score below relies on that. `words` stays
  // beside them, unfolded, for the excerpt.
  const terms = words.map(folded);
  if (terms.length === 0) return '(empty query)';
  const texts = files.map((file) => ({
    file,
    title: folded(`${file.title} ${file.name}`),
    text: folded(file.text),
  }));
  // How many files hold the word, in title or text, decides its weight. This needs all files
  // folded first, so it can't be done while ranking.
  const weights = terms.map((term) => {
    const holding = texts.filter(({ text, title }) => text.includes(term) || title.includes(term)).length;
    return worthOfWord(texts.length, holding);
  });
  const ranked = texts
    .map(({ file, title, text }) => ({
      file,
      score: terms.reduce(
        (sum, term, at) =>
          sum + weights[at]! * ((title.includes(term) ? 2 : 0) + (text.includes(term) ? 1 : 0)),
        0,
      ),
    }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || b.file.updatedAt - a.file.updatedAt)
    .slice(0, MOST_HITS);
  if (ranked.length === 0) return '(nothing here says anything of that)';
  return ranked
    .map(({ file: { rel, title, text } }) => {
      // The excerpt is looked for in the file's own text, so it gets the words as written and not
      // the folded ones. When none is found there, as with a match in the title alone, the
      // beginning of the text stands in.
      const excerpt = excerptOf(text, words) || text.slice(0, 240).replace(/\s+/g, ' ');
      return `- ${rel}${title ? ` — "${title.slice(0, 120)}"` : ''}\n  ${excerpt}`;
    })
    .join('\n');
}

/**
 * Words that say what kind of thing is meant, not which one. They would rule out datasets whose
 * names don't hold them.
 */
const FILLERS = new Set(
  'csv tsv xls xlsx spreadsheet spreadsheets sheet sheets file files data dataset datasets my the'.split(' '),
);

/** Datasets that are meant by "my sales data". Null when nothing fits. */
export function matching<Item extends { path: string; name: string }>(
  items: readonly Item[],
  loose: string,
): Item[] | null {
  const wanted = wordsOf(loose).filter((word) => !FILLERS.has(word));
  // Only fillers, as in "my data", names nothing in particular. That gives null, like a search
  // without a match, so callers have one case to handle.
  if (wanted.length === 0) return null;
  const found = items.filter(({ path, name }) => {
    const text = `${path} ${name}`.toLocaleLowerCase();
    // Each remaining word must be in the path or the name, so a further word can only narrow the
    // choice.
    return wanted.every((word) => text.includes(word));
  });
  return found.length > 0 ? found : null;
}
