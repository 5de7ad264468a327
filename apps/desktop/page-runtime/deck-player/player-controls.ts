/** The small bar at the foot of a presented deck: back, the counter, on. It fades while nobody moves the pointer. */

import { readerWords } from '#shared/page/dom/reader-words.ts';
import { DECK_WORDS } from '#shared/page/reader-words.ts';
import type { DeckPlayer } from './deck-player.ts';

const REST_MS = 2200;

export function drawControls(
  doc: Document,
  player: DeckPlayer,
  place: () => { isFirst: boolean; isLast: boolean },
): void {
  const bar = doc.createElement('nav');
  bar.className = 'lxp-controls';
  const back = button(doc, '‹', 'ArrowLeft', () => player.step(-1));
  const on = button(doc, '›', 'ArrowRight', () => player.step(1));
  const counter = doc.createElement('span');
  counter.className = 'lxp-counter-text';
  counter.setAttribute('aria-live', 'polite');
  bar.append(back, counter, on);
  doc.body.append(bar);
  const name = ({ deckPrevious, deckNext }: typeof DECK_WORDS, language: string) => {
    back.ariaLabel = deckPrevious;
    on.ariaLabel = deckNext;
    // A page may be in a language that has no words for them.
    back.lang = on.lang = language;
  };
  name(DECK_WORDS, 'en');
  void readerWords(doc.documentElement, DECK_WORDS).then(({ words, language }) => name(words, language));

  player.onTurn(() => {
    const { isFirst, isLast } = place();
    counter.textContent = player.counter();
    back.disabled = isFirst;
    on.disabled = isLast;
  });

  let rest = 0;
  const wake = () => {
    clearTimeout(rest);
    doc.documentElement.removeAttribute('data-lxp-resting');
    rest = window.setTimeout(() => doc.documentElement.setAttribute('data-lxp-resting', ''), REST_MS);
  };
  doc.addEventListener('pointermove', wake, { passive: true });
  doc.addEventListener('pointerdown', wake, { passive: true });
  wake();
}

/** `key` does the same. */
function button(doc: Document, sign: string, key: string, press: () => void): HTMLButtonElement {
  const made = doc.createElement('button');
  made.type = 'button';
  made.textContent = sign;
  made.setAttribute('aria-keyshortcuts', key);
  made.addEventListener('click', () => {
    press();
    // The keys go on turning the slides.
    made.blur();
  });
  return made;
}
