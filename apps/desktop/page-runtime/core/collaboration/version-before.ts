/** The version of the page that a newer one was made from: all that both sides of a merge started with. */
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { keptRespelled, keptWithin } from '#shared/text/kept-letters.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
import { BODY, type FindByKey } from './element-keys.ts';
import { cleanInner } from './kept-typing.ts';
import type { KnownInner } from './partly-reported.ts';

export class VersionBefore {
  readonly #html: string;
  readonly #toBefore: TextSplice;
  readonly #kept: FrameDocMeta['kept'];
  readonly #find: FindByKey;
  #text: string | null = null;
  #page: Document | null = null;

  /** `toBefore` makes the version before of `html`, in which it has still the letters that are `kept`. */
  constructor(html: string, toBefore: TextSplice, kept: FrameDocMeta['kept'], find: FindByKey) {
    this.#html = html;
    this.#toBefore = toBefore;
    this.#kept = kept;
    this.#find = find;
  }

  /** What an element held; null when it was not there. `now` is the same element in the newer version. */
  innerOf(now: Element, key: string): KnownInner | null {
    const newer = cleanInner(now);
    const inner = this.#fromText(key, newer) ?? this.#fromPage(now, key);
    return inner === null ? null : { inner, exact: true, kept: this.#keptIn(key, [inner, newer]), newer };
  }

  /** The element itself, as it was. */
  elementOf(now: Element, key: string): Element | null {
    return now.localName === 'body' ? this.page.body : this.#find(this.page, key);
  }

  /** The whole version. */
  get page(): Document {
    this.#page ??= parsePage(this.#before());
    return this.#page;
  }

  #keptIn(key: string, [before, now]: [before: string, now: string]): KnownInner['kept'] {
    if (!this.#kept) return undefined;
    const texts = [this.#before(), this.#html] as const;
    const [was, is] = texts.map((text) => startOfInner(text, key)) as [number, number];
    if (!was || !is) return undefined;
    const parts = [texts[0].slice(was, was + before.length), texts[1].slice(is, is + now.length)] as const;
    const kept = keptWithin(this.#kept, [was, is], parts);
    // Two people's changes may have left a point within another one, which browsers put beside it.
    return parts[0] === before && parts[1] === now ? kept : keptRespelled(kept, parts, [before, now]);
  }

  #before(): string {
    this.#text ??= withSplices(this.#html, [this.#toBefore]);
    return this.#text;
  }

  release(): void {
    if (this.#page) releaseParsedDocument(this.#page);
  }

  /**
   * Reading a book again for one word would take longer than anything else here. Words are spelled in one way only; tags in the
   * file may be written otherwise than browsers do.
   */
  #fromText(key: string, inner: string): string | null {
    const { index, deleteCount, insert } = this.#toBefore;
    const html = this.#html;
    const start = placeOfInner(html, key, inner);
    if (start < 0) return null;
    const end = start + inner.length;
    const until = index + deleteCount;
    if (until <= html.lastIndexOf('<', start - 1) || index > html.indexOf('>', end)) return inner;
    // In its own tags, the change may have made it.
    if (index < start || until > end || MARKUP.test(insert)) return null;
    return inner.slice(0, index - start) + insert + inner.slice(until - start);
  }

  #fromPage(now: Element, key: string): string | null {
    const was = this.elementOf(now, key);
    return was && cleanInner(was);
  }
}

const MARKUP = /[<>&\u00a0]/;

/** Where the element's words begin in a text; -1 when they are written in another way there. */
function placeOfInner(text: string, key: string, inner: string): number {
  const start = startOfInner(text, key);
  return start && text.startsWith(inner, start) ? start : -1;
}

/** 0 where there is no such element. */
function startOfInner(text: string, key: string): number {
  const tag = text.indexOf(key === BODY ? '<body' : ` ${ELEMENT_ID_ATTR}="${key}"`);
  return tag < 0 ? 0 : text.indexOf('>', tag) + 1;
}
