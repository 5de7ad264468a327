// The field below the box, and the line that answers.

import { Search } from 'lucide-react';
import { type ReactNode, type Ref, useRef } from 'react';
import type { FirstBoxCard } from '#shared/teammate/records/understood.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { wordOf } from './excerpt.ts';

export interface AskFieldProps {
  ref: Ref<HTMLInputElement>;
  t: Translate;
  text: string;
  /** A word of one of them is offered, where there is room. */
  cards: readonly FirstBoxCard[];
  isNarrow: boolean;
  line: string | null;
  /** Letters that are still being composed are no words yet. */
  onType(text: string, isComposing: boolean): void;
  onEnter(): void;
}

export function AskField(props: AskFieldProps): ReactNode {
  const { ref, t, text, cards, isNarrow, line, onType, onEnter } = props;
  // It stays: a text that changes while it is read is no help.
  const word = useRef<string | null>(null);
  for (let at = 0; !word.current && at < cards.length; at++) word.current = wordOf(cards[at]!);
  const isOffered = word.current && !isNarrow;
  return (
    <form
      className="tmb-ask"
      onSubmit={(event) => {
        event.preventDefault();
        onEnter();
      }}
    >
      <label>
        <Search size={20} aria-hidden="true" />
        <input
          ref={ref}
          value={text}
          dir="auto"
          autoComplete="off"
          spellCheck={false}
          enterKeyHint="search"
          aria-label={t('tmo.box.ask')}
          placeholder={isOffered ? t('tmo.box.askLike', { word: word.current }) : t('tmo.box.ask')}
          onChange={({ target, nativeEvent }) => onType(target.value, (nativeEvent as InputEvent).isComposing)}
          onCompositionEnd={({ currentTarget }) => onType(currentTarget.value, false)}
          data-testid="first-box-ask"
        />
      </label>
      <p className="tmb-line" role="status" data-testid="first-box-line">
        {line}
      </p>
    </form>
  );
}
