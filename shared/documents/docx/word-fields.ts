// Links and page numbers that are written as fields: an instruction for a word processor, and the words that it has last put there.
import type { Element } from 'domhandler';
import { isFileBeside } from '../../files/file-beside.ts';
import { isOutsideAddress } from '../../files/outside-address.ts';
import { attr, childrenOf, first, nameOf, textOf } from './archive.ts';
import { placeReferredTo } from './captions.ts';
import { wordsOfInstruction } from './unread-fields.ts';

/**
 * A link or number that is written as a field: begin, instruction, separate, its words, end. An instruction can hold other
 * fields, whose words nobody sees.
 */
export class WordField {
  address = '';
  /** While the words of a page number are read. */
  number = '';
  /** While the words of a field inside an instruction are read. */
  isPartOfOther = false;
  /** Of a field that has just ended, where only its instruction says what it shows. */
  words = '';
  readonly #open: { instruction: string; isRead: boolean }[] = [];
  #isShown = false;

  /** Whether the run is the first with words of the number: they may be cut into several. */
  shows(run: Element): boolean {
    if (this.#isShown || !first(run, 't')) return false;
    this.#isShown = true;
    return true;
  }

  /** Answers the number of a page whose field ends here without one: programs may leave it to the reader. */
  read(run: Element): string {
    let unshown = '';
    let hasWords = false;
    this.words = '';
    for (const el of childrenOf(run)) {
      const name = nameOf(el);
      const kind = name === 'fldChar' ? attr(el, 'fldCharType') : undefined;
      const field = this.#open.at(-1);
      if (name === 't') hasWords = true;
      if (kind === 'begin') {
        this.#open.push({ instruction: '', isRead: false });
        this.#isShown = hasWords = false;
      } else if (kind === 'separate' && field) {
        field.isRead = true;
        this.#isShown = false;
      } else if (kind === 'end' && field) {
        this.#open.pop();
        const around = this.#open.at(-1);
        if (around && !around.isRead) around.instruction += field.instruction;
        else if (!this.#isShown && !hasWords) {
          unshown = numberInField(field.instruction);
          if (!field.isRead) this.words = wordsOfInstruction(field.instruction);
        }
      } else if (name === 'instrText' && field && !field.isRead) field.instruction += textOf(el);
    }
    const shown = this.#open.filter(({ isRead }) => isRead);
    this.isPartOfOther = shown.length > 0 && this.#open.slice(0, -1).some(({ isRead }) => !isRead);
    this.address = shown.map(({ instruction }) => addressInField(instruction)).findLast(Boolean) ?? '';
    this.number = this.isPartOfOther ? '' : numberInField(shown.at(-1)?.instruction ?? '');
    return unshown;
  }
}

export function addressInField(instruction: string): string {
  const [, address = '', anchor] =
    /^\s*HYPERLINK\s+(?:"([^"]*)")?(?:.*?\\l\s+"([^"]*)")?/i.exec(instruction) ?? [];
  return allowedAddress(address + (anchor ? `#${anchor}` : ''));
}

/** "page", "pages", "page-of" or "number-of" with the name of a bookmark, or nothing for any other field. */
export function numberInField(instruction: string): string {
  const [, place] = /^\s*PAGEREF\s+"?([^\s"\\]+)/i.exec(instruction) ?? [];
  if (place) return `page-of ${place}`;
  const caption = placeReferredTo(instruction);
  if (caption) return `number-of ${caption}`;
  // A sum such as "= PAGE - 1" follows the pages, too.
  const [, name] = /^[\s=]*(PAGE|NUMPAGES|SECTIONPAGES)\b/i.exec(instruction) ?? [];
  if (!name) return '';
  return name.toUpperCase() === 'PAGE' ? 'page' : 'pages';
}

/** The web, a place in the document, or a file beside it. Another disk's folders are nowhere here. */
export function allowedAddress(address: string): string {
  if (isOutsideAddress(address) || /^#./.test(address)) return address;
  const beside = address.replaceAll('\\', '/');
  return isFileBeside(beside) ? beside : '';
}
