/**
 * Slides and boxes that come from elsewhere: from the clipboard, or from another deck. What could run in them stays behind, since
 * nobody has looked at it yet.
 */
import { unpackPlainStyles } from '#shared/page/dom/carried-styles.ts';
import { unpackSlideNotes } from '#shared/page/dom/slide-notes.ts';
import { portableMediaUrl } from '#shared/page/media-references.ts';

/** The outer slides in the markup, ready to stand in this page. */
export function slidesToPaste(markup: string): HTMLElement[] {
  const slides = [...pastedBody(markup).querySelectorAll<HTMLElement>(SLIDE)];
  return slides.filter((slide) => !slide.parentElement!.closest(SLIDE)).map(asSlide);
}

/** What was copied elsewhere, without what could run. */
export function pastedBody(markup: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  for (const el of body.querySelectorAll('script, object, embed, base, meta')) el.remove();
  for (const el of body.querySelectorAll('*')) {
    for (const { name, value } of [...el.attributes]) {
      const runs = /^on|^srcdoc$/i.test(name) || SCRIPT_ADDRESS.test(value.replace(UNSEEN, ''));
      if (runs) el.removeAttribute(name);
      else if (value.includes('/api/v1/')) el.setAttribute(name, value.replace(FILE_ADDRESS, asOwnReference));
    }
  }
  return body;
}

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
