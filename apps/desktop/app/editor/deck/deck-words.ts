// What the slides of a deck say, for another design to lay out. Every word is in it, pictures and quizzes are not.
import { QUIZ_ATTR } from '#shared/documents/form-markup.ts';
import { DECK_WORDS_LIMITS, type DeckSlideWords, SLIDE_ROLES } from '#shared/page/making/kit-request.ts';
import { SKIP_ATTR } from '#shared/page/slide-operations.ts';
import { NOTES_ATTR, notesOfSlides } from '#shared/page/speaker-notes.ts';
import { boxLines } from './slide-text.ts';

export function deckWordsOf(slides: readonly Element[]): DeckSlideWords[] {
  // A slide within another one is a part of that.
  const outer = slides.filter((slide) => !slide.parentElement?.closest('[data-lumivex-slide]'));
  return outer.map(slideWordsOf);
}

function slideWordsOf(slide: Element): DeckSlideWords {
  const [notes] = notesOfSlides([slide]);
  const copy = slide.cloneNode(true) as Element;
  for (const el of copy.querySelectorAll(`[${NOTES_ATTR}], form[${QUIZ_ATTR}]`)) el.remove();
  const heading = copy.querySelector('h1, h2, h3');
  const named = heading ? boxLines(heading).join(' ') : '';
  // A longer one is told as a text: as a title it would be cut.
  const title = named.length <= DECK_WORDS_LIMITS.title ? named : '';
  const titleBox = heading?.closest(BOX) ?? heading;
  if (title) heading!.replaceChildren();

  const boxes = [...copy.querySelectorAll(BOX)].filter((box) => !box.parentElement!.closest(BOX));
  const blocks = (boxes.length > 0 ? boxes : [copy]).map((box) => ({ box, lines: boxLines(box) }));
  const written = blocks.filter(({ lines }) => lines.length > 0);
  const first = written[0];
  const isAbove =
    title !== '' &&
    boxes.length > 0 &&
    first?.lines.length === 1 &&
    first.lines[0]!.length <= DECK_WORDS_LIMITS.kicker &&
    Boolean(first.box.compareDocumentPosition(titleBox!) & Node.DOCUMENT_POSITION_FOLLOWING);
  const kicker = isAbove ? written.shift()!.lines[0] : undefined;
  const role = slide.getAttribute('data-slide-role');
  return {
    role: SLIDE_ROLES.find((known) => known === role) ?? 'content',
    title,
    ...(kicker && { kicker }),
    texts: written.map(({ lines }) => lines.join('\n')),
    ...(notes && { notes }),
    ...(slide.hasAttribute(SKIP_ATTR) && { isSkipped: true }),
  };
}

const BOX = '[data-lumivex-box]';
