/**
 * The list of works of a document. A new one takes its place when the sources or their style have changed; what somebody has
 * written in it by hand stays.
 */
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { flyHash } from '#shared/text/content-hash.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { besideTyping } from '../session/text-session.ts';
import { attributeStep } from './attribute-changes.ts';

/** A document has one. */
export const BIBLIOGRAPHY = '[data-lx-bibliography]';

/** Before a new list comes into the page. */
export function noteLines(list: Element): void {
  for (const line of linesOf(list)) line.setAttribute(PUT_IN_ATTR, readingOf(line));
}

/** Before the new list takes the place of the known one. */
export function keepOwnLines(known: Element, list: Element): void {
  list.append(...writtenInList(known));
  keepChangedLines(known, list);
}

/**
 * A list from long ago doesn't know how its lines were put in. `lists` are those that would have been written then, in each style:
 * a line that reads as in none of them was changed by hand. Where no work does, the sources have changed since, and nobody can tell.
 */
export function learnLines(lists: readonly string[]): void {
  const known = document.querySelector(BIBLIOGRAPHY);
  const lines = known ? linesOf(known) : [];
  if (__EDITOR_READONLY || lines.some((line) => line.hasAttribute(PUT_IN_ATTR))) return;
  const written = new Set(
    lists.flatMap((html) => linesOf(inertTemplate(html).content.firstElementChild!).map(named)),
  );
  if (!lines.some((line) => line.hasAttribute(WORK_ATTR) && written.has(named(line)))) return;
  besideTyping(() => {
    for (const line of lines) {
      line.setAttribute(PUT_IN_ATTR, written.has(named(line)) ? readingOf(line) : BY_HAND);
      emitOperation(attributeStep(line, PUT_IN_ATTR, null));
    }
  });
}

const WORK_ATTR = 'data-lx-bib-entry';
/** On the heading and the works of a list: how each read when it was put in. */
const PUT_IN_ATTR = 'data-lx-bib-put-in';
/** Nothing reads so. */
const BY_HAND = 'otherwise';

/** The heading and the works. */
function linesOf(list: Element): Element[] {
  return [...list.querySelectorAll(`:scope > h2, :scope > [${WORK_ATTR}]`)];
}

function named(line: Element): string {
  return `${line.getAttribute(WORK_ATTR)} ${readingOf(line)}`;
}

/** Lines that somebody has written below the works of a list. Each work stands there once. */
function writtenInList(list: Element): Element[] {
  const works = new Set<string>();
  const own = [...list.children].filter((line) => {
    const work = line.getAttribute(WORK_ATTR);
    const isNew = work !== null && !works.has(work);
    if (work !== null) works.add(work);
    return !isNew && !/^h[1-6]$/.test(line.localName) && /\S/.test(line.textContent);
  });
  return works.size ? own : [];
}

/** What somebody has changed of a work or the heading stays. Whoever takes the line away gets it anew. */
function keepChangedLines(known: Element, list: Element): void {
  for (const line of [...known.children]) {
    const putIn = line.getAttribute(PUT_IN_ATTR);
    if (putIn === null || putIn === readingOf(line) || !/\S/.test(line.textContent)) continue;
    const work = line.getAttribute(WORK_ATTR);
    const same = [...list.children].find((each) => each.getAttribute(WORK_ATTR) === work);
    same?.replaceWith(line);
  }
}

/** Its words, with what makes some of them look otherwise. */
function readingOf(line: Element): string {
  return flyHash(line.innerHTML.replace(/<(\/?[\w-]+)[^<>]*>/g, '<$1>'));
}
