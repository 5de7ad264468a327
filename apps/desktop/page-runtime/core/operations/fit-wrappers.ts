/**
 * What the runtime puts into slide boxes while a deck is open, and how it comes out of markup again: the wrapper that
 * fits a text into its box, and the prompts of boxes that nobody has written in yet.
 */
import { FIT_WRAPPER_ATTR } from '#shared/page/editor-marks.ts';
import { i18n } from '../frame/frame-strings.ts';

/** Stands for a wrapper's `div` while markup is parsed: a parser ends a paragraph at a `div`, not at this. */
export const FIT_PARSE_TAG = 'lx-fit-box';

/** Renames the fit wrappers of the markup, so that a paragraph with a wrapper inside stays one paragraph. */
export function retagFitWrappers(html: string): string {
  if (!html.includes(FIT_WRAPPER_ATTR)) return html;
  const renamed: boolean[] = [];
  return html.replace(DIV_TAG, (tag, rest: string | undefined) => {
    if (rest === undefined) return renamed.pop() ? `</${FIT_PARSE_TAG}>` : tag;
    renamed.push(IS_WRAPPER.test(rest));
    return renamed.at(-1) ? `<${FIT_PARSE_TAG}${rest}` : tag;
  });
}

/** Puts what stands in fit wrappers in their place, also in wrappers that lost their mark. */
export function unwrapPresentationFitWrappers(root: ParentNode): void {
  for (const wrapper of root.querySelectorAll(`[${FIT_WRAPPER_ATTR}]`)) unwrap(wrapper);
  for (const box of root.querySelectorAll('[data-lumivex-box]')) {
    const only = box.children.length === 1 ? box.firstElementChild! : null;
    if (only && isBareFitWrapper(only)) unwrap(only);
  }
}

/** Empties the boxes that still show their prompt; one that somebody has written in stays as it is. */
export function emptyDeckPlaceholders(root: ParentNode): void {
  const prompts = [i18n('deckPlaceholderTitle'), i18n('deckPlaceholderBody')];
  for (const box of root.querySelectorAll(`[${PLACEHOLDER_ATTR}]`)) {
    const line = box.querySelector(`[${PLACEHOLDER_TEXT_ATTR}]`) ?? box.querySelector('h1,h2,h3,p,li');
    if (!line) continue;
    const text = line.textContent.trim();
    const shown = (box.getAttribute(PLACEHOLDER_PROMPT_ATTR) ?? '').trim();
    if (!text || text === shown || prompts.includes(text)) line.textContent = '';
  }
  // A line that leaves without its box still asks for words.
  for (const line of root.querySelectorAll(`[${PLACEHOLDER_TEXT_ATTR}]`)) {
    const hint = line.getAttribute('data-lx-placeholder')?.trim();
    if ([...prompts, hint].includes(line.textContent.trim())) line.textContent = '';
  }
}

/** On an empty slide box ("title" or "body"), on the element that shows its prompt, and the prompt as it was shown. */
export const PLACEHOLDER_ATTR = 'data-lxp-ph';
export const PLACEHOLDER_TEXT_ATTR = 'data-lxp-ph-t';
export const PLACEHOLDER_PROMPT_ATTR = 'data-lxp-was';

/** A start tag of a `div` with all that follows the name, or an end tag. */
const DIV_TAG = /<div(?=[\s/>])((?:"[^"]*"|'[^']*'|[^>"'])*>)|<\/div\s*>/gi;
const IS_WRAPPER = new RegExp(`\\s${FIT_WRAPPER_ATTR}(?=[\\s=/>])`);

function unwrap(wrapper: Element): void {
  wrapper.replaceWith(...wrapper.childNodes);
}

function isBareFitWrapper(el: Element): boolean {
  return (
    el.localName === 'div' &&
    el.attributes.length === 1 &&
    /transform-origin/i.test(el.getAttribute('style') ?? '')
  );
}
