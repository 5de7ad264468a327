/** The version of the page that a newer one was made from: all that both sides of a merge started with. */
import type { FrameDocMeta } from '#shared/frame/report-stamp.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { parsePage, releaseParsedDocument } from '#shared/page/dom/parsed-html.ts';
import type { FindByKey } from './element-keys.ts';
import { cleanInner } from './kept-typing.ts';
import type { KnownInner } from './partly-reported.ts';

type ToBefore = NonNullable<FrameDocMeta['toBefore']>;

export class VersionBefore {
  readonly #html: string;
  readonly #toBefore: ToBefore;
  readonly #find: FindByKey;
  #page: Document | null = null;

  /** `toBefore` makes the version before of `html`. */
  constructor(html: string, toBefore: ToBefore, find: FindByKey) {
    this.#html = html;
    this.#toBefore = toBefore;
    this.#find = find;
  }

  /** What an element held; null when it was not there. `now` is the same element in the newer version. */
  innerOf(now: Element, key: string): KnownInner | null {
    const inner = this.#fromText(now) ?? this.#fromPage(now, key);
    return inner === null ? null : { inner, exact: true, added: this.#addedTo(now, inner) };
  }

  #addedTo(now: Element, before: string): KnownInner['added'] {
    const { index, deleteCount: length, isExact } = this.#toBefore;
    if (!isExact) return undefined;
    const inner = cleanInner(now);
    // Another element may read alike.
    if (before.length + length !== inner.length) return undefined;
    const start = this.#html.indexOf(`>${inner}</`) + 1;
    const at = index - start;
    return start > 0 && at >= 0 && at + length <= inner.length ? { at, length } : undefined;
  }

  release(): void {
    if (this.#page) releaseParsedDocument(this.#page);
  }

  /** Reading a book again for one word would take longer than anything else here. */
  #fromText(now: Element): string | null {
    const inner = cleanInner(now);
    const outer = markupOf(now);
    const at = this.#html.indexOf(outer);
    if (at < 0 || now.innerHTML !== inner || !outer.includes(`>${inner}</`)) return null;
    const start = at + outer.indexOf(`>${inner}</`) + 1;
    const { index, deleteCount, insert } = this.#toBefore;
    if (index + deleteCount <= at || index >= at + outer.length) return inner;
    if (index < start || index + deleteCount > start + inner.length) return null;
    return inner.slice(0, index - start) + insert + inner.slice(index - start + deleteCount);
  }

  #fromPage(now: Element, key: string): string | null {
    const { index, deleteCount, insert } = this.#toBefore;
    this.#page ??= parsePage(this.#html.slice(0, index) + insert + this.#html.slice(index + deleteCount));
    const was = now.localName === 'body' ? this.#page.body : this.#find(this.#page, key);
    return was && cleanInner(was);
  }
}
