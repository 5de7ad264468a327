// Finds slides of the open deck by their words.
import type { ReactNode } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { withEvenSigns } from '#shared/text/even-signs.ts';
import { fold } from '#shared/text/fold.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { returnKeyboard } from '../view/keyboard-return.ts';
import { slideWords } from './slide-text.ts';

/** Which of the slides say it; null while nothing is looked for. */
export function slidesThatSay(slides: readonly Element[], query: string | null): boolean[] | null {
  const wanted = fold(withEvenSigns(query?.trim() ?? ''));
  if (!wanted) return null;
  return slides.map((slide) => fold(withEvenSigns(slideWords(slide))).includes(wanted));
}

interface SlideSearchFieldProps {
  query: string;
  /** Null closes it. */
  onQuery(query: string | null): void;
}

export function SlideSearchField({ query, onQuery }: SlideSearchFieldProps): ReactNode {
  const { t } = useTranslation();
  return (
    <input
      ref={takeFocus}
      className="ds-field dk-search"
      type="search"
      aria-label={t('deck.search')}
      placeholder={t('deck.search')}
      value={query}
      onChange={(event) => onQuery(event.target.value)}
      onKeyDown={(event) => {
        if (keyOf(event) !== 'Escape') return;
        onQuery(null);
        returnKeyboard();
      }}
    />
  );
}

/** One function for all times: another one would take the focus back with each change of the deck. */
function takeFocus(field: HTMLElement | null): void {
  field?.focus();
}
