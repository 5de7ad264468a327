// What a person has typed in a text, to be taken back and done again. Others may write there, too, and their words stay: a field’s
// own memory ends with the first change that nobody has typed in it.
import { mergeLines } from '#shared/text/merge-lines.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';

interface Step {
  before: string;
  after: string;
}

export class TextHistory {
  #done: Step[] = [];
  #undone: Step[] = [];
  /** Where the next letter goes on with the last step. */
  #at = -1;
  /** Where the word begins that is being composed. */
  #composedFrom = Number.POSITIVE_INFINITY;

  /** `isComposed`: it stands for a word that isn’t chosen yet, and may become another one. */
  noteTyped(before: string, after: string, isComposed = false): void {
    const edit = computeMinimalEdit(before, after);
    if (!edit) return;
    const { index, deleteCount, insert } = edit;
    const last = this.#done.at(-1);
    const isLetter = isComposed || (insert.length + deleteCount === 1 && insert !== '\n');
    const end = index + deleteCount;
    // Another way to write it may leave its last letters as they are.
    const isSameWord = isComposed && last?.after === before && this.#composedFrom <= index && end <= this.#at;
    if (isSameWord || (last?.after === before && isLetter && end === this.#at)) last.after = after;
    else this.#done = [...this.#done, { before, after }].slice(-Math.ceil(MOST_LETTERS / (after.length + 1)));
    // What is typed behind something pasted or cut is a step of its own.
    if (isSameWord) this.#at += insert.length - deleteCount;
    else this.#at = isLetter || insert.length === 1 ? index + insert.length : -1;
    if (!isSameWord) this.#composedFrom = isComposed ? index : Number.POSITIVE_INFINITY;
    this.#undone = [];
  }

  /** The text without the last step. Null when there is none left. */
  undo(now: string): string | null {
    return this.#turn(this.#done, this.#undone, now);
  }

  redo(now: string): string | null {
    return this.#turn(this.#undone, this.#done, now);
  }

  /** A step whose words others have changed since can’t be taken back: the one before it is. */
  #turn(from: Step[], to: Step[], now: string): string | null {
    this.#at = -1;
    for (let step = from.pop(); step; step = from.pop()) {
      const next = mergeLines(step.after, step.before, now);
      if (next === null || next === now) continue;
      to.push({ before: now, after: next });
      return next;
    }
    return null;
  }
}

/** Of all steps together: long texts remember fewer. */
const MOST_LETTERS = 20_000_000;
