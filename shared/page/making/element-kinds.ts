// What can be made inside a page, and the words by which people ask for it.

export type ElementKindId =
  | 'image'
  | 'diagram'
  | 'figure'
  | 'chart'
  | 'table'
  | 'video'
  | 'quiz'
  | 'form'
  | 'audio'
  | 'simulation'
  | 'game'
  | 'block';

export interface ElementKind {
  kind: ElementKindId;
  label: string;
  /** Whether it reads a dataset: always, when there is one, or never. */
  dataset: 'uses' | 'may' | 'none';
  /** It is played, on a stage of its own. */
  stage: boolean;
  words: string[];
  /** Words that also say where it comes from. */
  sources?: Record<string, string>;
}

export const ELEMENT_KINDS: readonly ElementKind[] = [
  {
    ...kind('image', 'Image', ['image', 'picture', 'photo', 'photograph', 'illustration']),
    sources: { photo: 'search', photograph: 'search', illustration: 'generate' },
  },
  kind('diagram', 'Diagram', ['diagram', 'flowchart', 'flow chart', 'mind map', 'timeline', 'org chart']),
  kind('figure', 'Figure', ['figure', 'drawing', 'sketch']),
  {
    ...kind('chart', 'Chart', ['chart', 'graph', 'plot', 'bar chart', 'line chart', 'pie chart']),
    dataset: 'uses',
  },
  { ...kind('table', 'Table', ['table', 'grid']), dataset: 'may' },
  {
    ...kind('video', 'Video', ['video', 'film', 'clip', 'explainer']),
    sources: { clip: 'search', explainer: 'explainer' },
  },
  kind('quiz', 'Quiz', ['quiz', 'test', 'exam']),
  kind('form', 'Form', ['form', 'survey', 'questionnaire', 'sign-up', 'poll']),
  kind('audio', 'Audio', ['audio', 'sound', 'speech', 'music', 'podcast']),
  { ...kind('simulation', 'Simulation', ['simulation', 'experiment']), stage: true },
  { ...kind('game', 'Game', ['game', 'puzzle']), stage: true },
  { ...kind('block', 'Interactive block', ['block', 'widget', 'calculator', 'tool']), stage: true },
];

/** For each kind the words that name it. They are compared after folding. */
export const KIND_WORDS: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  ELEMENT_KINDS.map(({ kind: id, words }) => [id, words]),
);

export function elementKind(name: string): ElementKind | undefined {
  return ELEMENT_KINDS.find(({ kind: id }) => id === name);
}

export function elementKindFromWord(word: string): ElementKind | undefined {
  const folded = foldKindWord(word);
  return ELEMENT_KINDS.find(({ words }) => words.some((one) => foldKindWord(one) === folded));
}

/** The kind and the source that a word names; nothing when it says nothing of a source. */
export function elementSourceFromWord(word: string): { kind: ElementKindId; source: string } | undefined {
  const found = elementKindFromWord(word);
  const source = found?.sources?.[foldKindWord(word)];
  return found && source ? { kind: found.kind, source } : undefined;
}

/** Figures that are drawn from numbers and names. */
export const FIGURE_TYPES = ['graph', 'venn', 'floor-plan', 'geometry'] as const;
export type FigureType = (typeof FIGURE_TYPES)[number];

/** How a kind's source is written; nothing for a source that the kind hasn't. Of a figure it is the type. */
export function elementSource(name: string, source: string): string | undefined {
  const wanted = foldKindWord(source).replace(/[\s_]+/g, '-');
  const known = name === 'figure' ? FIGURE_TYPES : Object.values(elementKind(name)?.sources ?? {});
  return known.find((one) => one === wanted);
}

export function elementReadsDataset(name: string): boolean {
  return (elementKind(name)?.dataset ?? 'none') !== 'none';
}

export function elementOnStage(name: string): boolean {
  return elementKind(name)?.stage === true;
}

/** Without capitals and accents. */
export function foldKindWord(word: string): string {
  return word.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase().trim();
}

function kind(id: ElementKindId, label: string, words: string[]): ElementKind {
  return { kind: id, label, dataset: 'none', stage: false, words };
}
