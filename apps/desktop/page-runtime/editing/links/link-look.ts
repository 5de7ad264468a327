/** How links look: what a new one gets, and which ones nobody would take for a link. */
import { OVERLAY_ATTR, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { __EDITOR_MODE_DETECT__ } from '../../core/frame/frame-state.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';

/** Can be read on white and on black. */
export const VESKARUNE_LINK_COLOR = '#0f837c';

/** On a link that looks like the text around it, so that whoever edits the page sees it. */
export const FLAT_LINK_ATTR = `${RUNTIME_ATTR_PREFIX}flat-link`;

/** Writes the address. Without a choice, the link opens where it did. */
export function __stampLinkAttrs(link: HTMLAnchorElement, href: string, newTab?: boolean): void {
  link.setAttribute('href', href);
  if (newTab !== undefined) {
    const words = (link.getAttribute('rel') ?? '').split(/\s+/).filter(Boolean);
    const rel = newTab ? [...new Set([...words, ...CUT_OFF])] : words.filter((word) => !CUT_OFF.includes(word));
    if (newTab) link.setAttribute('target', '_blank');
    else link.removeAttribute('target');
    if (rel.length) link.setAttribute('rel', rel.join(' '));
    else link.removeAttribute('rel');
  }
  __applyLinkStyle(link);
}

/** A page without a design for links would hide a new one. Documents have theirs. */
export function __applyLinkStyle(link: HTMLAnchorElement): void {
  const { style } = link;
  if (style.color || style.textDecorationLine || looksLikeButton(link)) return;
  if (link.closest('[data-lumivex-card], [data-lx-doc]')) return;
  style.color = VESKARUNE_LINK_COLOR;
  style.textDecoration = 'underline';
}

/** Takes off what `__applyLinkStyle` wrote. */
export function dropLinkStyle({ style }: HTMLAnchorElement): void {
  const ours = document.createElement('a').style;
  ours.color = VESKARUNE_LINK_COLOR;
  if (style.color !== ours.color) return;
  style.color = '';
  style.textDecoration = '';
}

/** Whether nothing tells the link from the text around it. */
export function __linkLooksFlat(link: Element): boolean {
  try {
    const own = getComputedStyle(link);
    if (own.textDecorationLine.includes('underline') || own.backgroundImage !== 'none') return false;
    if (!['', 'transparent', 'rgba(0, 0, 0, 0)'].includes(own.backgroundColor)) return false;
    if (SIDES.some((side) => Number.parseFloat(own[side]) > 0)) return false;
    if (own.outlineStyle !== 'none' && Number.parseFloat(own.outlineWidth) > 0) return false;
    if (link.closest('nav, header, [role="navigation"]')) return false;
    const around = link.parentElement && getComputedStyle(link.parentElement);
    return !around || LETTERS.every((property) => own[property] === around[property]);
  } catch {
    return false;
  }
}

/** Marks such links anew, in the first part of a page that is full of links. */
export function __markFlatLinks(): void {
  if (!__EDITOR_MODE_DETECT__) return;
  try {
    const links = [...document.querySelectorAll('a[href]')].slice(0, LOOKED_AT);
    for (const link of links) link.removeAttribute(FLAT_LINK_ATTR);
    const flat = links.filter(
      (link) =>
        !link.closest(`[${OVERLAY_ATTR}], [data-lumivex-card]`) &&
        !looksLikeButton(link) &&
        __linkLooksFlat(link),
    );
    if (flat.length) chromeStyle('lx-flat-link-css', 'flat-link-css', FLAT_CSS);
    for (const link of flat) link.setAttribute(FLAT_LINK_ATTR, '1');
  } catch {
    // The next change of the page looks again.
  }
}

const CUT_OFF = ['noopener', 'noreferrer'];
const LOOKED_AT = 800;
const SIDES = ['borderTopWidth', 'borderRightWidth', 'borderBottomWidth', 'borderLeftWidth'] as const;
const LETTERS = ['color', 'fontWeight', 'fontFamily', 'fontSize', 'textTransform', 'letterSpacing'] as const;

const FLAT_CSS = `[${FLAT_LINK_ATTR}] {
  text-decoration: underline dotted color-mix(in srgb, currentcolor 55%, transparent) 1px !important;
  text-underline-offset: 0.2em !important;
}`;

function looksLikeButton(link: Element): boolean {
  return /\b(?:btn|button)\b/i.test(link.getAttribute('class') ?? '');
}
