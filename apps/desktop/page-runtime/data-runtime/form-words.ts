/** What a form says about its answers, in the language that it is written in. */
import { type FormWords, formSentencesIn, languageNamed } from '#shared/page/capture/form-sentences.ts';

export type { FormWords };

export function wordsFor(el: Element): FormWords {
  return formSentencesIn(languageFor(el));
}

/** A form that names no language speaks that of its reader's browser. */
export function languageFor(el: Element): string {
  const own = el.closest<HTMLElement>('[lang]')?.lang;
  return languageNamed(own || navigator.language);
}
