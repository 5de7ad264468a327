/** A deck as Vyr reads it, slide by slide. */
import { entriesOf, joinEntries, textOf } from './page-entries.ts';

export function deckText(root: ParentNode): { text: string; title: string } {
  const slides = [...root.querySelectorAll('[data-lumivex-slide]')];
  const parts = slides.map((slide, at) => {
    // Blank entries go before joining, so a slide without words reads as "(empty)".
    const words = joinEntries(entriesOf(slide).filter(({ line }) => line.trim()));
    return `[Slide ${at + 1} of ${slides.length}]\n${words || '(empty)'}`;
  });
  // The first heading of the first slide names the deck; without words there, the document's title
  // does.
  const title = slides[0]?.querySelector('h1, h2');
  return { text: parts.join('\n\n'), title: (title && textOf(title)) || document.title };
}
