// Other words to look with: the asker never sees them.
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import { cleanLookWords } from '#shared/teammate/sealed/look.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../../core/words/provider.tsx';
import type { LookAgain } from './dock-props.ts';

/**
 * Lives only while it is open: what was typed is kept in its own state and goes when it is
 * unmounted.
 */
export function WordsField({ again, onClose }: { again: LookAgain; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const hintId = useId();
  const [words, setWords] = useState('');
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => {
    // Found while the form is still in the page: by the time of the cleanup the ref has been
    // emptied.
    const dock = form.current!.closest('.tt-dock');
    // Whoever wrote here goes on where they opened it.
    return () => {
      // Waits a turn, so that the dock can draw the opener again before it is looked for.
      setTimeout(() => {
        const opener = dock?.querySelector<HTMLElement>('[data-item="words"]');
        // Focus sits on the body only if nothing else has taken it. Somebody who has already
        // clicked into another field is left there.
        if (document.activeElement === document.body) opener?.focus();
      });
    };
  }, []);
  const look = async (event: FormEvent<HTMLFormElement>): Promise<void> => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const input = event.currentTarget.querySelector('input')!;
    const cleaned = cleanLookWords(words);
    // The button only rules out blank text; cleaning may still leave nothing, and then the field
    // gets the focus back and no search begins.
    if (!cleaned) return input.focus();
    // A falsy answer leaves the field open with its words, ready for another try.
    if (await again.lookAgain(cleaned)) onClose();
  };
  return (
    <form ref={form} className="tt-words" onSubmit={look}>
      <div>
        <input
          // biome-ignore lint/a11y/noAutofocus: the person has just asked for this field.
          autoFocus
          className="ds-field"
          dir="auto"
          enterKeyHint="search"
          value={words}
          maxLength={TEAMMATE_LIMITS.lookWordsMax}
          placeholder={t('teammate.again.wordsPlaceholder')}
          aria-label={t('teammate.again.otherWords')}
          aria-describedby={hintId}
          data-testid="teammate-look-words"
          onChange={({ target }) => setWords(target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Escape') return;
            // Escape closes this field alone and does not reach the key handlers of what surrounds
            // it.
            event.stopPropagation();
            onClose();
          }}
        />
        <Button type="submit" look="outline" disabled={again.busy || !words.trim()}>
          {t('teammate.again.wordsGo')}
        </Button>
      </div>
      <small id={hintId}>{t('teammate.again.wordsPrivate')}</small>
    </form>
  );
}
