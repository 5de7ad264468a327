/**
 * Slides and boxes that come from elsewhere: from the clipboard, or from another deck. What could run in them stays behind, since
 * nobody has looked at it yet.
 */
import { unpackPlainStyles } from '#shared/page/dom/carried-styles.ts';
import { unpackSlideNotes } from '#shared/page/dom/slide-notes.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { keepLeadingLineFeeds } from '#shared/page/markup-tags.ts';
import { portableMediaUrl } from '#shared/page/media-references.ts';
import { HANDLERS_ATTR } from '../core/operations/taken-attributes.ts';

/** The outer slides in the markup, ready to stand in this page. */
export function slidesToPaste(markup: string): HTMLElement[] {
  const slides = [...pastedBody(markup).querySelectorAll<HTMLElement>(SLIDE)];
  return slides.filter((slide) => !slide.parentElement!.closest(SLIDE)).map(asSlide);
}

/** What was copied elsewhere, without what could run. */
export function pastedBody(markup: string): HTMLElement {
  let written = markup;
  for (let reading = 0; reading < MOST_READINGS; reading++) {
    const body = withoutScripts(written);
    const saved = keepLeadingLineFeeds(body.innerHTML);
    if (saved === written) return body;
    written = saved;
  }
  return withoutScripts('');
}

/**
 * Some markup is read otherwise once it was saved: the text of a style can come to stand in a formula, and be elements there. Only what
 * stays the same was looked at as it will be. Usually the second reading tells.
 */
const MOST_READINGS = 8;

function withoutScripts(markup: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  for (const el of body.querySelectorAll(RUNS)) el.remove();
  for (const el of body.querySelectorAll('*')) {
    // It could give a link a script for its address.
    if (/href\s*$/i.test(el.getAttribute('attributeName') ?? '')) {
      el.remove();
      continue;
    }
    for (const { name, value } of [...el.attributes]) {
      const runs = RUNNING_ATTRS.test(name) || SCRIPT_ADDRESS.test(value.replace(UNSEEN, ''));
      if (runs) el.removeAttribute(name);
      else if (value.includes('/api/v1/')) el.setAttribute(name, value.replace(FILE_ADDRESS, asOwnReference));
    }
  }
  return body;
}

/** Browsers read what is in the last two only when they open the page. */
const RUNS = 'script, object, embed, base, meta, noscript, template[shadowrootmode]';
/** When a page is saved, the last two give back events and markup that the editor seems to have taken off. */
const RUNNING_ATTRS = new RegExp(`^(?:on.*|srcdoc|${HANDLERS_ATTR}|${ENTERING_ATTR})$`, 'i');
const SLIDE = '[data-lumivex-slide]';
const SCRIPT_ADDRESS = /^(?:javascript|vbscript):/i;
/** Browsers pass over these characters when they read an address. */
const UNSEEN = /[\u0000-\u0020]+/g;

/** The address of a file of the workspace: slides travel with whole ones, since another deck may lie elsewhere. */
const FILE_ADDRESS = /https?:\/\/[^\s"'(),/]+\/api\/v1\/(?:preview|media\/raw)\/[^\s"'(),]+/g;

function asOwnReference(address: string): string {
  return portableMediaUrl(address, location.href);
}

function asSlide(slide: HTMLElement): HTMLElement {
  unpackSlideNotes(slide);
  unpackPlainStyles(slide, location.href, document);
  slide.setAttribute('data-lumivex-canvas', slide.getAttribute('data-lumivex-canvas') ?? '');
  return document.adoptNode(slide);
}
