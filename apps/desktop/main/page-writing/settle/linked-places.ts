// Where a page says one thing in several places: the copies of a linked value, and the sides of a pair of blocks that say
// the same in two languages.
import { chipToken } from '#shared/documents/linked/chip-tokens.ts';
import {
  LINKED_LABEL_ATTR,
  LINKED_VALUE_ATTR,
  PAIR_ATTR,
  PAIR_LANGUAGE_ATTR,
} from '#shared/documents/linked/markup.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { type AnyNode, childrenOf, type Element, isEl, textOf } from '../source/page-tree.ts';
import { languageAt } from './tree-grid.ts';

export interface LinkedCopy {
  /** The same before and after an edit. */
  key: string;
  group: string;
  label: string;
  el: Element;
  text: string;
  lang: string;
}

export interface PairedSide {
  key: string;
  pair: string;
  lang: string;
  el: Element;
  /** With a token for each linked value. */
  words: string;
  /** With the tokens' numbers only, and without any. */
  masked: string;
  plain: string;
}

type AttrOf = (element: Element, name: string) => string | null;

export function readCopies(
  elements: readonly Element[],
  attr: AttrOf,
  text: (element: Element) => string,
): LinkedCopy[] {
  const counts = new Map<string, number>();
  return elements.map((el) => {
    const group = attr(el, LINKED_VALUE_ATTR) ?? '';
    const id = attr(el, ELEMENT_ID_ATTR);
    const anchor = `${group}@${anchorOf(el, attr)}`;
    const count = counts.get(anchor) ?? 0;
    if (!id) counts.set(anchor, count + 1);
    return {
      key: id ? `id:${id}` : `${anchor}#${count}`,
      group,
      label: attr(el, LINKED_LABEL_ATTR) ?? '',
      el,
      text: text(el),
      lang: languageAt(el),
    };
  });
}

export function readSides(elements: readonly Element[], attr: AttrOf): PairedSide[] {
  return elements.map((el) => {
    const pair = attr(el, PAIR_ATTR) ?? '';
    const lang = attr(el, PAIR_LANGUAGE_ATTR) || languageAt(el);
    const { text: words } = tokensOf(el);
    return {
      key: `${pair}|${lang}`,
      pair,
      lang,
      el,
      words,
      masked: words.replace(/⟦(\d+):[^⟧]*⟧/g, '⟦$1⟧'),
      plain: words.replace(/⟦\d+:([^⟧]*)⟧/g, '$1'),
    };
  });
}

/** The element's text, in which each linked value is a token with its number. */
export function tokensOf(element: Element): { text: string; chips: Element[] } {
  const chips: Element[] = [];
  const read = (node: AnyNode): string => {
    if (node.type === 'text') return node.data;
    if (!isEl(node)) return '';
    if (node.name === 'br') return '\n';
    if (node.attribs[LINKED_VALUE_ATTR] === undefined) return childrenOf(node).map(read).join('');
    return chipToken(chips.push(node), textOf(node));
  };
  return { text: element.children.map(read).join(''), chips };
}

/** The closest element around it that has an id. */
function anchorOf(element: Element, attr: AttrOf): string {
  for (let at = element.parent; at; at = at.parent) {
    const id = isEl(at) && attr(at, ELEMENT_ID_ATTR);
    if (id) return id;
  }
  return '';
}
