// Paragraphs of a Word file that are one on paper: those whose end was deleted, and not accepted yet, go on with the next, and
// a large first letter stands in a paragraph of its own.
import { Element } from 'domhandler';
import { attr, childrenOf, first, nameOf, within } from './archive.ts';

/** The same elements, with such paragraphs as one. */
export function* joinedParagraphs(elements: Iterable<Element>): Generator<Element> {
  let open: Element | undefined;
  for (const el of elements) {
    const name = nameOf(el);
    if (open && name === 'tbl') {
      yield open;
      open = undefined;
    }
    if (name !== 'p') {
      yield el;
      continue;
    }
    const whole: Element = open ? joined(open, el) : el;
    open = undefined;
    if (goesOn(el) && !isGone(whole)) open = whole;
    else yield whole;
  }
  if (open) yield open;
}

/** All of it was deleted or moved away, and not accepted yet. */
export function isGone(paragraph: Element): boolean {
  return isEndGone(paragraph) && !saysSomething(paragraph);
}

function goesOn(paragraph: Element): boolean {
  return !first(paragraph, 'pPr', 'sectPr') && (isEndGone(paragraph) || isFirstLetter(paragraph));
}

function isEndGone(paragraph: Element): boolean {
  const mark = first(paragraph, 'pPr', 'rPr');
  return Boolean(first(mark, 'del') ?? first(mark, 'moveFrom'));
}

function isFirstLetter(paragraph: Element): boolean {
  return /^(?:drop|margin)$/.test(attr(first(paragraph, 'pPr', 'framePr'), 'dropCap') ?? '');
}

/** Words that are left, or anything else that can be seen. */
function saysSomething(paragraph: Element): boolean {
  return [...within(paragraph, 'r', ['del', 'moveFrom'])].some((run) =>
    childrenOf(run).some((part) => !UNSEEN.has(nameOf(part))),
  );
}

const UNSEEN = new Set(['rPr', 'commentReference', 'annotationRef', 'lastRenderedPageBreak']);

/** It looks as the first of the two does that says something. */
function joined(before: Element, behind: Element): Element {
  const looksAs = saysSomething(before) && !isFirstLetter(before) ? before : behind;
  const properties = new Element('w:pPr', {}, [
    ...childrenOf(first(looksAs, 'pPr')).filter((one) => nameOf(one) !== 'sectPr'),
    ...childrenOf(first(behind, 'pPr'), 'sectPr'),
  ]);
  const words = [before, behind].flatMap((one) => {
    const own = childrenOf(one).filter((part) => nameOf(part) !== 'pPr');
    return isFirstLetter(one) ? own.map(plain) : own;
  });
  const whole = new Element(before.name, before.attribs, [properties, ...words]);
  whole.prev = before.prev;
  whole.next = behind.next;
  return whole;
}

/** The first letter is as large as the others, wherever there is no frame around it. */
function plain(part: Element): Element {
  if (nameOf(part) !== 'r') return part;
  return new Element(
    part.name,
    part.attribs,
    childrenOf(part).filter((one) => nameOf(one) !== 'rPr'),
  );
}
