// A first search that finds something: words that most people have files for, typed into the panel as by hand.
import { OPEN_EVENT, sendWindowEvent } from '../../../../core/window-events.ts';
import type { Translate } from '../../../../core/words/translate.ts';

const SAMPLE_WORDS = [
  'invoice',
  'contract',
  'photo',
  'letter',
  'offer',
  'notes',
  'budget',
  'report',
  'lease',
  'list',
];
const MOST_CHARS = 40;
const WORDS_KEY = 'tmo.ready.sampleWords';

/** `own` are words of the person's own files: they come first. */
export function sampleQueries(t: Translate, most = 10, own: readonly string[] = []): string[] {
  const said = t(WORDS_KEY).split(/[,،，、]/);
  const words = said
    .map((word) => word.trim())
    .filter((word) => word && word.length <= MOST_CHARS && word !== WORDS_KEY);
  const known = new Map<string, string>();
  for (const word of [...own, ...words, ...SAMPLE_WORDS])
    if (!known.has(word.toLowerCase())) known.set(word.toLowerCase(), word);
  return [...known.values()].slice(0, most);
}

export function searchFor(text: string): void {
  sendWindowEvent(OPEN_EVENT);
  typeIntoSearch(text);
}

const TRIES = 40;
const TRY_MS = 50;

/** Waits for the panel's field; after two seconds without it nothing happens. */
export function typeIntoSearch(text: string, tries = TRIES): void {
  const field = document.querySelector<HTMLInputElement>('[data-testid="summon-input"]');
  if (!field) {
    if (tries > 0) setTimeout(typeIntoSearch, TRY_MS, text, tries - 1);
    return;
  }
  // By the element's own setter: the screen's would take it for its own doing.
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, text);
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.focus();
}
