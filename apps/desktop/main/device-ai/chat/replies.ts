// An answer in the chat may end with a few replies that the person could give. They stand in a tag of their own, which
// never shows, also while the answer is still arriving.
import { oneLine } from '#shared/text/one-line.ts';

const OPENING = '<replies';
/** Found in the text itself: in small letters it can have another length. */
const OPENS = /<replies/i;
const CLOSES = /<\/replies>/i;
const REPLY = { characters: 60, words: 10, unspaced: 24 };
const CHOICE = { characters: 140, words: 24, unspaced: 60 };
const MAX_REPLIES = 3;
const UNSPACED = /[\u3040-\u30ff\u3400-\u9fff\uf900-\ufaff]/;

export class RepliesStreamFilter {
  #buffer = '';
  #isInside = false;
  #last: string | null = null;

  /** Gives what may be shown now. */
  push(chunk: string): string {
    this.#buffer += chunk;
    let shown = '';
    for (;;) {
      if (this.#isInside) {
        const close = CLOSES.exec(this.#buffer);
        if (!close) return shown;
        this.#last = this.#buffer.slice(0, close.index);
        this.#buffer = this.#buffer.slice(close.index + close[0].length);
        this.#isInside = false;
        continue;
      }
      const open = this.#buffer.search(OPENS);
      if (open === -1) {
        const held = beginningAtEnd(this.#buffer);
        shown += this.#buffer.slice(0, this.#buffer.length - held);
        this.#buffer = this.#buffer.slice(this.#buffer.length - held);
        return shown;
      }
      shown += this.#buffer.slice(0, open);
      this.#buffer = this.#buffer.slice(open);
      const end = this.#buffer.indexOf('>');
      if (end === -1) return shown;
      this.#buffer = this.#buffer.slice(end + 1);
      this.#isInside = true;
    }
  }

  /** `block` holds the lines of the last replies. */
  finish(): { tail: string; block: string | null } {
    if (this.#isInside) this.#last = this.#buffer;
    const tail = this.#isInside || this.#buffer.search(OPENS) === 0 ? '' : this.#buffer;
    this.#buffer = '';
    this.#isInside = false;
    return { tail, block: this.#last };
  }
}

/** `long`: the lines are choices that the person was asked to make. */
export function parseReplies(block: string | null, long = false): string[] {
  const replies = new Map<string, string>();
  for (const line of (block ?? '').split(/\r?\n/)) {
    const reply = cleanLine(line, long);
    const key = reply.toLocaleLowerCase();
    if (!reply || replies.has(key)) continue;
    replies.set(key, reply);
    if (replies.size === MAX_REPLIES) break;
  }
  return [...replies.values()];
}

/** Empty for a line that is no reply. */
export function cleanLine(line: string, long = false): string {
  const most = long ? CHOICE : REPLY;
  let text = oneLine(line);
  if (/[<>]|```|https?:\/\//i.test(text)) return '';
  text = text.replace(/^(?:[-*•+–]\s+|\d{1,2}[.)]\s+)/, '');
  text = /^(\*\*|__|`)(.*)\1$/.exec(text)?.[2]?.trim() ?? text;
  text = /^["'“”‘’«»「『](.*)["'“”‘’«»」』]$/.exec(text)?.[1]?.trim() ?? text;
  if (!/[\p{L}\p{N}]/u.test(text) || text.length > most.characters) return '';
  const words = text.split(' ');
  if (words.length > most.words) return '';
  return words.length === 1 && UNSPACED.test(text) && [...text].length > most.unspaced ? '' : text;
}

/** How many letters at the end could still become the opening tag. */
function beginningAtEnd(text: string): number {
  for (let length = Math.min(OPENING.length - 1, text.length); length > 0; length--)
    if (text.slice(-length).toLowerCase() === OPENING.slice(0, length)) return length;
  return 0;
}
