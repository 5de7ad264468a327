// Offers the rest of a request while it is typed: the service's, else that of an example which begins alike.
import { type RefObject, useEffect, useState } from 'react';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { builtInExamples, joinServerSuffix, type PromptSurface } from './suggestions.ts';

/**
 * Each change of the text or the surface clears the timer below, so a request goes out after 350
 * ms without one, not for each letter.
 */
const ASK_AFTER_MS = 350;
const LEAST_TYPED = 4;

export interface PromptAutocomplete {
  /** What would follow the text; empty for nothing. */
  ghost: string;
  /** The caret is behind the text: only there the rest can be taken. */
  atEnd: boolean;
  /** Answers whether there was something to take. */
  accept(): boolean;
}

/**
 * The service's suffix is kept in state together with the text it was made for, while the
 * example's rest is worked out anew in each render. That is why something can be offered before
 * the service answers, or where it may not be asked.
 */
export function useAIPromptAutocomplete(
  surface: PromptSurface,
  value: string,
  field: RefObject<HTMLTextAreaElement | HTMLInputElement | null>,
  setValue: (value: string) => void,
): PromptAutocomplete {
  const { t } = useTranslation();
  const [served, setServed] = useState({ for: '', suffix: '' });
  const [atEnd, setAtEnd] = useState(true);
  useEffect(() => {
    // Compares where the selection starts, so text marked up to the end doesn't count as being
    // behind it. Without a field both sides are undefined, which counts as the end.
    const look = () => setAtEnd(field.current?.selectionStart === field.current?.value.length);
    document.addEventListener('selectionchange', look);
    return () => document.removeEventListener('selectionchange', look);
  }, [field]);
  useEffect(() => {
    // Outer blanks don't count: "  ab " has two characters and isn't sent.
    if (value.trim().length < LEAST_TYPED || isLocalContext() || aiCallBlocked('ai.prompt-suggestions')) return;
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      const answer = await ask(
        'POST /ai/prompt-suggestions/complete',
        {},
        {
          body: { surface, text: value },
          credentials: 'include',
          noRetry: true,
          silent: true,
          signal: stop.signal,
        },
      ).catch(() => null);
      // What arrives after the text has changed or the field has gone is dropped here.
      if (!stop.signal.aborted && typeof answer?.suffix === 'string')
        setServed({ for: value, suffix: joinServerSuffix(value, answer.suffix) });
    }, ASK_AFTER_MS);
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [surface, value]);
  // A suffix for an earlier text fails this comparison in the very render in which the text
  // changes, so it is never put behind the wrong words.
  const ghost =
    served.for === value && served.suffix ? served.suffix : restOfExample(value, builtInExamples(surface, t));
  return {
    ghost,
    atEnd,
    accept() {
      // Nothing is written when this answers false, so the caller can let the key do what it
      // usually does.
      if (!ghost || !atEnd) return false;
      setValue(value + ghost);
      return true;
    },
  };
}

export function restOfExample(typed: string, examples: readonly string[]): string {
  if (typed.trim().length < LEAST_TYPED) return '';
  // The example has to be longer, so one typed in full offers nothing. Case is ignored: "make A"
  // finds "Make a list" and gets " list", while the typed letters stay as they are.
  const found = examples.find(
    (one) => one.length > typed.length && one.toLowerCase().startsWith(typed.toLowerCase()),
  );
  return found?.slice(typed.length) ?? '';
}
