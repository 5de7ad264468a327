// The page of a build. Its window saves the beginning of it now and then, and the service writes it whole at the end. What
// others have written in it meanwhile goes along; where it doesn't fit, it stays among the page's versions.
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { TagReader, VOID_ELEMENTS } from '#shared/page/markup-tags.ts';
import { mergeMarkup } from '#shared/text/markup-merge.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { replaceSeen } from '../../desktop/main/workspace/replace-seen.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';

/** Each round follows a save that came between reading the file and writing it. */
const MOST_ROUNDS = 5;

export class PageBeingWritten {
  readonly #store: LocalStore;
  readonly #where: () => string;
  readonly #page: string;
  /** The file as the build has left it, as far as that was seen. */
  #left: string;

  private constructor(store: LocalStore, where: () => string, page: string, left: string) {
    this.#store = store;
    this.#where = where;
    this.#page = page;
    this.#left = left;
  }

  /** `page` is what it will be, `where` answers where it lies by then. */
  static async begin(store: LocalStore, where: () => string, page: string): Promise<PageBeingWritten> {
    return new PageBeingWritten(store, where, page, await store.read(where()).catch(() => ''));
  }

  /** Where it lies now, which may be the trash. */
  get place(): string {
    return this.#where();
  }

  /** To be called while the reply goes out, so that the build's own saves are told from what others write. */
  async look(): Promise<void> {
    const text = await this.#store.read(this.#where()).catch(() => '');
    if (this.#isBeginning(text)) this.#left = text;
  }

  async finish(): Promise<void> {
    for (let round = 0; round < MOST_ROUNDS; round++) {
      const rel = this.#where();
      try {
        const { text, revision } = await this.#store.readWithRevision(rel);
        const isTouched = text !== this.#left && !this.#isBeginning(text);
        const merged = isTouched ? mergeMarkup(closed(this.#left), closed(text), this.#page)?.html : null;
        await replaceSeen(this.#store, rel, merged ?? this.#page, revision, { keepsVersion: isTouched });
        return;
      } catch (error) {
        // It may get another name in the middle of it.
        if (!(error instanceof RevisionConflict) && this.#where() === rel) throw error;
      }
    }
    await this.#store.write(this.#where(), this.#page, '', { keepsVersion: true });
  }

  #isBeginning(text: string): boolean {
    const written = stripAiStreamingBanner(text).trim();
    return written !== '' && this.#page.trim().startsWith(written);
  }
}

/** With the ends of all elements that the text breaks off in. */
function closed(html: string): string {
  const open: string[] = [];
  const tags = new TagReader(html);
  while (tags.next()) {
    const { kind, name, end } = tags;
    if (kind === 'open' && !VOID_ELEMENTS.has(name) && html[end - 2] !== '/') open.push(name);
    else if (kind === 'close' && open.includes(name)) open.length = open.lastIndexOf(name);
  }
  return (
    html +
    open
      .reverse()
      .map((name) => `</${name}>`)
      .join('')
  );
}
