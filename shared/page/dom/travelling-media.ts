/** Another page lies in another folder: there, the relative addresses of pictures, films and sounds would lead nowhere. */
import { CSS_ADDRESS } from '../css-address.ts';
import { wholeMediaUrl } from '../media-references.ts';
import { PLAIN_ATTR } from './carried-styles.ts';
import { inertTemplate } from './inert-markup.ts';

/** Gives what is copied from a page whole addresses. Whoever pastes it makes them relative to the page that takes it. */
export function nameMediaWholly(copy: ParentNode, pageAddress: string): void {
  const whole = (address: string) => wholeMediaUrl(address, pageAddress);
  const change = (el: Element, name: string, by: (value: string) => string) => {
    const value = el.getAttribute(name);
    if (value) el.setAttribute(name, by(value));
  };
  for (const el of copy.querySelectorAll('img, video, audio, source, track, image')) {
    for (const name of ['src', 'poster', 'href', 'xlink:href']) change(el, name, whole);
    change(el, 'srcset', (set) => wholeSet(set, whole));
  }
  for (const name of ['style', PLAIN_ATTR]) {
    for (const el of copy.querySelectorAll(`[${name}*="url(" i]`)) {
      change(el, name, (css) =>
        css.replace(CSS_ADDRESS, (_all, quote, address) => `url(${quote}${whole(address)}${quote})`),
      );
    }
  }
}

/** The markup as it can be pasted into other pages. */
export function travellingMarkup(markup: string, pageAddress: string): string {
  if (!/<(?:img|video|audio|source|track|image)\b|url\(/i.test(markup)) return markup;
  const template = inertTemplate(markup);
  nameMediaWholly(template.content, pageAddress);
  return template.innerHTML;
}

function wholeSet(set: string, whole: (address: string) => string): string {
  // Pictures written into the page hold commas of their own, and need no address.
  if (set.includes('data:')) return set;
  return set.replace(SET_ADDRESS, whole);
}

/** An address in it ends at a space, or with the comma behind it: it may hold other commas. */
const SET_ADDRESS = /(?=[^\s,])(?<=^\s*|,\s+|\s[\d.]+[wxh]\s*,\s*)[^\s,](?:\S*[^\s,])?/g;
