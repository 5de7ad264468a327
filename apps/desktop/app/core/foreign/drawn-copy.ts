// The one way of other people's markup into the app's own page. What isn't on the list stays out: a copy runs nothing and
// loads no other page.
import DOMPurify, { type Config } from 'dompurify';

/** It stands in a document of its own, in which nothing loads yet. Null when the element itself may not be drawn. */
export function drawnCopy(source: Element): Element | null {
  const drawn = purifier().sanitize(source, { RETURN_DOM_FRAGMENT: true })!;
  const copy = drawn.firstElementChild;
  // Of an element that isn't on the list, its content would be left.
  return copy?.localName === source.localName && drawn.childNodes.length === 1 ? copy : null;
}

/** For an element of ours that stands in the place of one of theirs. */
export function mayBeDrawn(attribute: string, value: string): boolean {
  return purifier().isValidAttribute('div', attribute, value);
}

/** Added to the library's own list, which leaves out what could become something else if it were read from text again. */
const RULES: Config = {
  RETURN_DOM_FRAGMENT: true,
  ADD_TAGS: ['use', 'foreignobject', 'semantics', 'annotation'],
  HTML_INTEGRATION_POINTS: { 'annotation-xml': true, foreignobject: true },
  CUSTOM_ELEMENT_HANDLING: { tagNameCheck: /-/ },
  ADD_ATTR: ['encoding'],
  ADD_URI_SAFE_ATTR: ['srcset', 'poster'],
  // The styles of a page are drawn from its head, for all of its pieces.
  FORBID_TAGS: ['style'],
  FORBID_ATTR: ['autoplay', 'tabindex'],
  // Names are those of the place in which it is drawn, not of the app's page.
  SANITIZE_DOM: false,
};

let made: typeof DOMPurify | null = null;

function purifier(): typeof DOMPurify {
  if (!made) {
    made = DOMPurify(window);
    made.setConfig(RULES);
  }
  return made;
}
