/** Another page lies in another folder: there, the relative addresses of pictures and films would lead nowhere. */
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { wholeMediaUrl } from '#shared/page/media-references.ts';

/** Gives what is copied from this page whole addresses. Whoever pastes it here makes them relative again. */
export function nameMediaWholly(copy: ParentNode): void {
  for (const el of copy.querySelectorAll('img, video, audio, source')) {
    for (const name of ['src', 'poster']) {
      const address = el.getAttribute(name);
      if (address) el.setAttribute(name, wholeMediaUrl(address, location.href));
    }
  }
}

export function travellingMarkup(markup: string): string {
  if (!/<(?:img|video|audio|source)\b/i.test(markup)) return markup;
  const template = inertTemplate(markup);
  nameMediaWholly(template.content);
  return template.innerHTML;
}
