/*
 * Offers to open the whole set when an ask wants all of something and the screen shows only a
 * part. It asks the host for the set, words its size on the button and hands the same set to
 * `onOpen`.
 */
import type { ReactNode } from 'react';
import type { MineHost, WholeSet } from '#shared/teammate/records/mine.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { ShownMine } from '../../session/settle-answer.ts';
import { setWords } from './set-words.ts';

export interface WholeSetButtonProps {
  t: Translate;
  locale: string;
  own: MineHost;
  mine: ShownMine;
  /** How many rows are on the screen already. */
  shown: number;
  onOpen(set: WholeSet): void;
}

/** "All 340 photos · 1.2 GB", for an ask that wants all of them. */
export function WholeSetButton({ t, locale, own, mine, shown, onOpen }: WholeSetButtonProps): ReactNode {
  const { allOf, stage, q, seq } = mine;
  // Waits for the refined stage, and needs both methods: one for the set, one for reading its
  // pages later.
  const isAsked = allOf && stage === 'refined' && own.all && own.allPage;
  const { answer: set } = useAnswer('whole set', isAsked ? `${seq} ${q}` : null, () => own.all!(q, seq), '');
  // With 20 files in the set and 20 rows shown, the button would add nothing.
  if (!set || set.sure <= shown) return null;
  return (
    <button type="button" className="sm-more" data-testid="summon-whole" onClick={() => onOpen(set)}>
      {setWords(t, locale, set)}
    </button>
  );
}
