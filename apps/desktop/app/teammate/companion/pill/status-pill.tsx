// Says in a few words what the teammate is doing. A press leads to what waits.
import type { ReactNode } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { LiveMark } from './live-mark.tsx';
import { useMorphWidth } from './morph-width.ts';
import './pill.css';
import { type PillInput, statusPillWords } from './pill-words.ts';

export interface StatusPillProps extends PillInput {
  t: Translate;
  locale: string;
  onClick(): void;
}

/**
 * The cap holds for the small count alone: 120 shows as 99 there, while the words that tell of
 * waiting asks give the full number.
 */
const MOST_SHOWN = 99;

export function StatusPill({ t, locale, onClick, ...input }: StatusPillProps): ReactNode {
  const { kind, text, mark } = statusPillWords(input, t, locale);
  const { waiting } = input;
  // The key holds all that can alter the width. The number is part of it because the count may
  // appear beside words that stay the same, and the pill would then be wider without being
  // measured.
  const { pill, ground } = useMorphWidth(`${kind}:${text}:${waiting}`);
  // While somebody asks, a dot takes the place of the mark and the count is left out, even if
  // `waiting` is above zero.
  const isAsking = kind === 'asking' || kind === 'asking-many';
  return (
    <button
      ref={pill}
      type="button"
      className="tc-pill"
      data-testid="tm-status-pill"
      data-k={kind}
      aria-label={`${t('teammate.w3.menubar.pill.label')}: ${text}`}
      onClick={onClick}
    >
      <span ref={ground} className="tc-pill-ground" aria-hidden="true" />
      {isAsking ? (
        <span className="tc-dot" aria-hidden="true" />
      ) : (
        <LiveMark size={18} state={mark === 'looking' ? 'idle' : mark} />
      )}
      <span key={text} className="tc-pill-words" aria-live="polite">
        {text}
      </span>
      {waiting > 0 && !isAsking && (
        // It isn't among the words that the button is called by.
        <span className="tc-count" data-count={Math.min(waiting, MOST_SHOWN)} />
      )}
    </button>
  );
}
