/**
 * Makes clipboard markup safe to put into the page. Nothing in it runs, no address in it starts a script, and what it
 * loads by itself is what one sees: pictures, films, sounds, and players of other sites, which stay in their frame.
 */
import { dropCarriedStyles } from '#shared/page/dom/carried-styles.ts';
import { releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { portableMediaUrl } from '#shared/page/media-references.ts';
import { sanitizeAIHtml } from '../../core/ai-edits/ai-html.ts';
import { isOwnLook } from './own-looks.ts';

/** Markup that can't be read comes back as plain text, with its tags to be seen. `isOwn`: it comes from a page of ours. */
export function pastedFragment(html: string, isOwn = false): DocumentFragment {
  const fragment = document.createElement('template').content;
  let doc: Document | null = null;
  try {
    doc = new DOMParser().parseFromString(sanitizeAIHtml(html), 'text/html');
    dropCarriedStyles(doc.body);
    cleanPasted(doc.body, isOwn);
    fragment.append(...doc.body.childNodes);
  } catch {
    fragment.replaceChildren(html);
  }
  if (doc) releaseParsedDocument(doc);
  return fragment;
}

/** Stands in the place of an address that would run a script, so that the link is still there to be mended. */
const BLOCKED = '#blocked';
const ADDRESS_ATTRS = new Set(['href', 'src', 'action', 'formaction', 'xlink:href']);

const REMOVED = new Set(
  (
    'script style link meta title base noscript template object embed applet frame frameset portal ' +
    'set animate animatemotion animatetransform animatecolor feimage'
  ).split(' '),
);

/** They make the browser ask for something that nobody sees. */
const SILENT_LOADS = new Set(
  'srcdoc srcset imagesrcset sizes background ping lowsrc dynsrc manifest'.split(' '),
);

function cleanPasted(body: HTMLElement, isOwn: boolean): void {
  const doc = body.ownerDocument;
  const comments = doc.createTreeWalker(body, NodeFilter.SHOW_COMMENT);
  const found: Node[] = [];
  while (comments.nextNode()) found.push(comments.currentNode);
  for (const comment of found) comment.parentNode?.removeChild(comment);
  for (const el of body.querySelectorAll('*')) {
    if (REMOVED.has(el.localName.toLowerCase()) && !(isOwn && isOwnLook(el))) el.remove();
    else cleanAttributes(el);
  }
  for (const frame of body.querySelectorAll('iframe')) confineFrame(frame, isOwn);
  for (const media of body.querySelectorAll('img, video, audio, source, track')) {
    makePortable(media, 'src');
    if (media.localName === 'video') makePortable(media, 'poster');
  }
}

function cleanAttributes(el: Element): void {
  for (const name of el.getAttributeNames()) {
    const lower = name.toLowerCase();
    const value = el.getAttribute(name)!;
    if (lower.startsWith('on') || SILENT_LOADS.has(lower)) el.removeAttribute(name);
    else if (ADDRESS_ATTRS.has(lower)) {
      if (runsScript(value)) el.setAttribute(name, BLOCKED);
      else if (isDrawnFromOutside(el, value)) el.removeAttribute(name);
    } else if (lower === 'style' && REACHES_OUT.test(value)) keepHarmlessStyles(el as HTMLElement);
  }
}

/** Browsers pass over white space and control characters in the name of a scheme. */
function runsScript(address: string): boolean {
  return /^(?:javascript:|vbscript:|data:text\/html)/.test(address.replace(/[\0- ]/g, '').toLowerCase());
}

/** Drawings load pictures and shapes by their addresses; a link in one is only followed. */
function isDrawnFromOutside(el: Element, address: string): boolean {
  const draws = el.namespaceURI === 'http://www.w3.org/2000/svg' && el.localName !== 'a';
  return draws && !/^\s*(?:#|data:image\/)/i.test(address);
}

/** Styles that load something or lay themselves over the page. An escaped letter can hide any of these words. */
const REACHES_OUT = /url|image|src\s*\(|\\|position/i;

function keepHarmlessStyles(el: HTMLElement): void {
  const { style } = el;
  if (!style) return;
  for (const name of [...style]) {
    const value = style.getPropertyValue(name);
    if (name === 'position' || value === 'initial' || REACHES_OUT.test(value)) style.removeProperty(name);
  }
  if (style.length) el.setAttribute('style', style.cssText);
  else el.removeAttribute('style');
}

/**
 * A player of another site may play; it may not lead the page elsewhere. Pages of our own host are no players, and neither is an
 * advertisement: players and maps say that they may play, or fill the screen.
 */
function confineFrame(frame: HTMLIFrameElement, isOwn: boolean): void {
  const address = frame.getAttribute('src') ?? '';
  const url = URL.canParse(address) ? new URL(address) : null;
  const isPlayer =
    isOwn ||
    frame.hasAttribute('allowfullscreen') ||
    /fullscreen|autoplay|encrypted-media/i.test(frame.getAttribute('allow') ?? '');
  if (!isPlayer || !url || !/^https?:$/.test(url.protocol) || isOurHost(url.hostname)) {
    frame.remove();
    return;
  }
  frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-popups allow-presentation');
  frame.setAttribute('allow', 'fullscreen; picture-in-picture; encrypted-media');
}

function isOurHost(host: string): boolean {
  return host === location.hostname || /(?:^|\.)localhost$|^127\.|^\[/.test(host);
}

function makePortable(media: Element, name: 'src' | 'poster'): void {
  const address = media.getAttribute(name);
  if (!address) return;
  const portable = portableMediaUrl(address, location.href);
  if (portable !== address) media.setAttribute(name, portable);
}
