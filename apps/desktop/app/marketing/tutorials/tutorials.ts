// Short texts that show how something is done, one task each, in the order in which people need them.
import { fold } from '#shared/text/fold.ts';
import { type LegalDoc, parseLegalMarkdown } from '../legal/parse-legal.ts';

export const TUTORIAL_SECTIONS = ['start', 'writing', 'show', 'together', 'out'] as const;
export type TutorialSection = (typeof TUTORIAL_SECTIONS)[number];

export interface Tutorial extends Omit<LegalDoc, 'lastUpdated'> {
  section: TutorialSection;
  /** With the section, its address: "/tutorials/writing/insert". */
  task: string;
  /** How long it takes to read. */
  time: string;
}

export interface TutorialHit {
  section: TutorialSection;
  task: string;
  title: string;
  time: string;
  /** The sentence that matches best, with what was found between `<mark>` and `</mark>`. */
  snippet: string;
}

/** The tasks of each section. */
const ORDER: Record<TutorialSection, readonly string[]> = {
  start: ['first-document', 'folders', 'find'],
  writing: ['headings', 'insert', 'versions', 'vyr'],
  show: ['slides', 'formulas', 'chart'],
  together: ['form', 'share', 'comments'],
  out: ['export', 'publish'],
};

const SOURCES = import.meta.glob<string>('../docs/tutorials/*/*.md', {
  query: '?raw',
  import: 'default',
  eager: true,
});

export const TUTORIALS: readonly Tutorial[] = TUTORIAL_SECTIONS.flatMap((section) =>
  ORDER[section].map((task) => {
    // They are written as the legal texts are, with the time in the place of the date.
    const { lastUpdated: time, ...doc } = parseLegalMarkdown(
      SOURCES[`../docs/tutorials/${section}/${task}.md`]!,
    );
    return { ...doc, section, task, time };
  }),
);

export function tutorialAddress({ section, task }: Pick<Tutorial, 'section' | 'task'>): string {
  return `/tutorials/${section}/${task}`;
}

/** The one that an address names, or null. */
export function tutorialAt(pathname: string): Tutorial | null {
  const path = pathname.replace(/\/+$/, '');
  return TUTORIALS.find((tutorial) => tutorialAddress(tutorial) === path) ?? null;
}

/** The best first. A word that stands in most of them says nothing. */
export function searchTutorials(asked: string): TutorialHit[] {
  const words = wordsOf(asked);
  const rarity = new Map(
    words.map((word) => {
      const holders = TEXTS.filter(({ all }) => hasWord(all, word)).length;
      return [word, holders > TEXTS.length / 2 ? 0 : 1 / (1 + holders)];
    }),
  );
  const scored = TEXTS.map((text) => {
    const found = words.filter((word) => hasWord(text.all, word));
    const weigh = (word: string) => rarity.get(word)! * (hasWord(text.title, word) ? 3 : 1);
    return { text, found, score: found.reduce((sum, word) => sum + weigh(word), 0) };
  });
  return scored
    .filter(({ score }) => score >= LEAST_SCORE)
    .sort((one, other) => other.score - one.score)
    .map(({ text: { tutorial, sentences }, found }) => {
      const { section, task, title, time } = tutorial;
      const hits = (sentence: string) => found.filter((word) => hasWord(fold(sentence), word)).length;
      const best = sentences.toSorted((one, other) => hits(other) - hits(one))[0] ?? '';
      return { section, task, title, time, snippet: marked(best, found) };
    });
}

/** What one of four tutorials has in its text, or one of twelve in its title. */
const LEAST_SCORE = 0.2;
const SHORTEST_WORD = 3;

const TEXTS = TUTORIALS.map((tutorial) => {
  const blocks = [...tutorial.intro, ...tutorial.sections.flatMap(({ blocks }) => blocks)];
  const sentences = blocks
    .flatMap((block) => (block.kind === 'ul' ? block.items : [block.text]))
    .map((sentence) => sentence.replaceAll('**', ''));
  const title = fold(tutorial.title);
  return { tutorial, sentences, title, all: `${title} ${fold(sentences.join(' '))}` };
});

function wordsOf(text: string): string[] {
  const words = fold(text).match(/[\p{L}\p{N}]+/gu) ?? [];
  return [...new Set(words.filter((word) => word.length >= SHORTEST_WORD).map(stem))];
}

/** "Slides" finds "slide", "publishing" finds "publish". */
function stem(word: string): string {
  return word.length > SHORTEST_WORD + 1 ? word.replace(/(?:ing|ed|es|s)$/, '') : word;
}

function hasWord(text: string, word: string): boolean {
  return new RegExp(`(?<![\\p{L}\\p{N}])${word}`, 'u').test(text);
}

function marked(sentence: string, words: readonly string[]): string {
  if (words.length === 0) return sentence;
  const found = new RegExp(`(?<![\\p{L}\\p{N}])(?:${words.join('|')})[\\p{L}\\p{N}]*`, 'giu');
  return sentence.replace(found, '<mark>$&</mark>');
}
