/** What a box is made of, told in a few words: where it has a line to fill, where a list, and what stands there. */
import { FIT_WRAPPER_ATTR } from '#shared/page/editor-marks.ts';
import { notationOf } from '#shared/page/suggestion/dom/notation.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { isPromptWords } from '../reading/page-entries.ts';

/**
 * For a plain line this is the element with the words; for a list it is the parent of the items,
 * not an item.
 */
export interface Slot {
  el: HTMLElement;
  /** It takes as many lines as there are. */
  list: boolean;
}

/** The element that holds a box's blocks. */
export function contentOf(box: HTMLElement): HTMLElement {
  // The wrapper counts only as a direct child, so one deeper inside is not mistaken for it.
  // Without a wrapper the box holds its blocks itself.
  return box.querySelector<HTMLElement>(`:scope > [${FIT_WRAPPER_ATTR}]`) ?? box;
}

/**
 * Finds the places in document order. A box with a heading, a list of three items and a paragraph
 * has three slots: the heading, the list and the paragraph.
 */
export function slotsOf(content: HTMLElement): Slot[] {
  const slots: Slot[] = [];
  const walk = (parent: Element) => {
    for (const el of parent.children as HTMLCollectionOf<HTMLElement>) {
      if (isOverlayElement(el)) continue;
      if (el.localName === 'li') {
        const list = el.parentElement!;
        // The first item adds its list, and the items after it find the list already there. Items
        // are not searched further, so a list nested in one adds no slot.
        if (!slots.some((slot) => slot.el === list)) slots.push({ el: list, list: true });
      } else if (holdsWords(el)) slots.push({ el, list: false });
      else walk(el);
    }
  };
  walk(content);
  return slots;
}

export function textLine(box: HTMLElement): string {
  if (isPromptWords(box) || box.querySelector('[data-lxp-ph-t]')) return '';
  const content = contentOf(box);
  // A box with bare text and no child elements is read as one part.
  const parts = content.childElementCount ? [...content.children] : [content];
  const skip = (el: Element) => isOverlayElement(el) || isPromptWords(el);
  return oneLine(
    parts
      .filter((part) => !skip(part))
      .map((part) => notationOf(part, skip))
      .filter(Boolean)
      .join(' / '),
  ).slice(0, 140);
}

/**
 * Describes the lines a box takes, for example 2 lines: "Price" | "Per month". The count covers
 * the fixed lines, and a list is named last wherever it stands in the box. Without slots, the
 * box's text serves instead.
 */
export function slotLine(box: HTMLElement): string {
  const slots = slotsOf(contentOf(box));
  if (!slots.length) return textLine(box).slice(0, 80);
  const quoted = (el: Element | null) => `"${oneLine(el?.textContent ?? '').slice(0, 40)}"`;
  const fixed = slots.filter(({ list }) => !list);
  const list = slots.find((slot) => slot.list);
  const parts = fixed.map(({ el }) => quoted(el));
  if (list) parts.push(`- one bullet per line, like ${quoted(list.el.querySelector('li'))}`);
  const count = fixed.length ? `${fixed.length} ${fixed.length > 1 ? 'lines' : 'line'}: ` : '';
  return count + parts.join(' | ');
}

/** A short name of what a box holds, the same for boxes that are built alike. */
export function structure(box: HTMLElement): string {
  // A heading followed by a bullet list gives h2+list. A box without child elements is named by
  // its own tag.
  const content = contentOf(box);
  const names = [...content.children]
    .filter((el) => !isOverlayElement(el))
    .map((el) =>
      el.matches('ul, ol') ? 'list' : el.querySelector('img, svg, video') ? 'picture' : el.localName,
    );
  return names.length ? names.join('+') : content.localName;
}

export function classesOf(el: Element): string[] {
  return [...el.classList].filter((name) => !/^(?:editing|lx-editor|lxk|veskarune)/.test(name));
}

/**
 * The zero-width space goes first, because \s does not match it and it would survive the trim.
 */
export function oneLine(text: string): string {
  return text.replaceAll('\u200B', '').replace(/\s+/g, ' ').trim();
}

function holdsWords(el: HTMLElement): boolean {
  // Text directly inside is enough whatever the tag, so a div with bare words counts.
  const hasOwn = [...el.childNodes].some((node) => node instanceof Text && node.data.trim());
  if (hasOwn) return true;
  // The second way covers text elements whose words sit in a child, such as a paragraph that is
  // bold throughout. One that holds items, paragraphs or headings is passed over, so that slotsOf
  // goes on to those.
  return (
    el.matches('p, h1, h2, h3, h4, h5, h6, blockquote, figcaption, dt, dd, span, strong, b, em, a') &&
    /\S/.test(el.textContent) &&
    !el.querySelector('li, p, h1, h2, h3, h4, h5, h6')
  );
}
