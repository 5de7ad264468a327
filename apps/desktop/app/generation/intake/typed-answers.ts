// What somebody types for the questions about a request stays in the tab until it is built: closing the questions, or loading
// the page again, takes no words away.
import type { IntakeAnswers } from '#shared/service/intake.ts';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import { NO_ANSWERS } from './chips.ts';

const NAME = 'intake';

interface Typed {
  prompt: string;
  given: IntakeAnswers;
}

/** Of the request that was asked about last, and only where there are words: everything else is proposed anew. */
export function keepTyped(prompt: string, given: IntakeAnswers): void {
  const texts = [given.otherAnswers, given.freeAnswers].flatMap((all) => Object.entries(all));
  const ids = new Set(texts.flatMap(([id, text]) => (text.trim() ? [id] : [])));
  const ofTyped = <T>(all: Record<string, T>) =>
    Object.fromEntries(Object.entries(all).filter(([id]) => ids.has(id)));
  const typed: Typed = {
    prompt,
    given: {
      ...NO_ANSWERS,
      answers: ofTyped(given.answers),
      multiAnswers: ofTyped(given.multiAnswers),
      otherAnswers: ofTyped(given.otherAnswers),
      freeAnswers: ofTyped(given.freeAnswers),
    },
  };
  if (ids.size > 0) keepUnsentText(NAME, JSON.stringify(typed));
  else forgetTyped(prompt);
}

export function typedBefore(prompt: string): IntakeAnswers {
  const typed: Typed | null = JSON.parse(unsentText(NAME) || 'null');
  return typed?.prompt === prompt ? typed.given : NO_ANSWERS;
}

export function forgetTyped(prompt: string): void {
  if (typedBefore(prompt) !== NO_ANSWERS) keepUnsentText(NAME, '');
}
