// What the menu of a line that begins with "@" offers, and which rows a typed word finds.
import { fold } from '#shared/text/fold.ts';

export interface StageAtRow {
  /** Names its label in the document's insert menu. */
  key: string;
  /** Names the title above it there. */
  section: 'create' | 'blocks';
  /** Folded. */
  words: readonly string[];
}

export const STAGE_AT_ROWS: readonly StageAtRow[] = [
  { key: 'chart', section: 'create', words: ['chart', 'graph', 'bars'] },
  { key: 'drawImage', section: 'create', words: ['picture', 'image', 'draw'] },
  { key: 'quiz', section: 'create', words: ['quiz', 'question', 'test'] },
  { key: 'game', section: 'create', words: ['game', 'play'] },
  { key: 'form', section: 'create', words: ['form', 'survey', 'sign-up'] },
  { key: 'explainer', section: 'create', words: ['explainer', 'film', 'video'] },
  { key: 'menus.table', section: 'blocks', words: ['table', 'rows'] },
  { key: 'menus.signatureLine', section: 'blocks', words: ['signature', 'sign'] },
];

/** The label of a row, by its key. */
export type AtLabel = (key: string) => string;

/** Keys of rows, in the menu's order. Without a `label` only the rows' own words count. */
export function atRows(query: string, label?: AtLabel): string[] {
  const word = fold(query.replace(/^@/, '').trim());
  const isFound = ({ key, words }: StageAtRow): boolean => {
    if (!word || words.some((own) => own.startsWith(word))) return true;
    const text = label ? fold(label(key)) : '';
    return (
      text.split(/[\s·,]+/).some((part) => part.startsWith(word)) || (word.length > 1 && text.includes(word))
    );
  };
  return STAGE_AT_ROWS.filter(isFound).map(({ key }) => key);
}
