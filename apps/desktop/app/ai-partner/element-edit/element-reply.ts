// Reads what an AI answers about one element, or about some words in it.

import { RANGE_WRAPPER_ATTR } from '#shared/frame/ai-edit.ts';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';

/** The markup inside the reply's code fence. `partial`: the reply is still arriving. */
export function unfence(reply: string, partial: boolean): string {
  const fenced = partial
    ? /```(?:[^\n]*\n)?([\s\S]*?)(?:```|$)/.exec(reply)
    : (/```html?([\s\S]*?)```/.exec(reply) ?? UNNAMED.exec(reply));
  return (fenced?.[1] ?? reply).trim();
}

/** An element without what the AI says of it in a line below. */
export function withoutRemark(element: string): string {
  return element.replace(REMARK, '$1');
}

const REMARK = /(<\/[a-z][\w-]*\s*>)[ \t]*\r?\n[^<`]*$/i;

/** A fence that doesn't say "html": around markup, with no line of it before, or around all that is said. */
const UNNAMED =
  /^(?:[^<]*?|(?:[ \t]*[^\s<`][^\n]*\n|[ \t]*\n)*?)```[\w-]*[^\S\n]*\n(?=\s*<|[^`]*```\s*$)([\s\S]*?)```/;

/** The inline markup that takes the place of the selected words; null when the reply holds nothing of the kind. */
export function readRangeReply(reply: string): string | null {
  const { content } = inertTemplate(reply.trim());
  removeComments(content);
  // It belongs to the template's own document, in which nothing loads or runs.
  const words = content.ownerDocument.createElement('div');
  words.append(
    ...(content.querySelector(`[${RANGE_WRAPPER_ATTR}]`) ?? onlyElementOf(content) ?? content).childNodes,
  );
  for (const el of words.querySelectorAll('script, style, iframe, object, embed, template')) el.remove();
  for (const el of [...words.querySelectorAll('*')].reverse()) {
    if (!INLINE.has(el.localName) && !el.closest('math')) el.replaceWith(...el.childNodes);
  }
  return words.textContent.trim() || words.querySelector('br') ? words.innerHTML.trim() : null;
}

const INLINE = new Set(
  'a abbr b bdi bdo br cite code del dfn em i img ins kbd mark q rp rt ruby s samp small span strong sub sup time u var wbr'.split(
    ' ',
  ),
);

function removeComments(node: Node): void {
  for (const child of [...node.childNodes]) {
    if (child.nodeType === Node.COMMENT_NODE) child.remove();
    else removeComments(child);
  }
}

/** A lone line break is the reply itself, and no wrapper around it. */
function onlyElementOf(content: DocumentFragment): Element | null {
  const [only, ...others] = [...content.childNodes].filter(
    (node) => node.nodeType === Node.ELEMENT_NODE || node.textContent?.trim(),
  );
  return only?.nodeType === Node.ELEMENT_NODE && only.nodeName !== 'BR' && others.length === 0
    ? (only as Element)
    : null;
}
