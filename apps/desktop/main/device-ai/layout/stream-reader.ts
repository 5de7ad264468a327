// Hands a reply on while it is written. What was handed on never changes; when it turns out to have been a thought, the
// reader gives the reply up, and whoever showed it takes it back.
import { countReasoningEnds } from './reasoning.ts';
import { type ReleaseOptions, releasable } from './reply-text.ts';

export class StreamReader {
  text = '';
  emitted = '';
  retracted = false;
  readonly #options: ReleaseOptions;

  constructor(options: ReleaseOptions = {}) {
    this.#options = options;
  }

  push(chunk: string): { text: string; retracted: boolean } {
    const ends = countReasoningEnds(this.text);
    this.text += chunk;
    if (this.emitted && !this.#options.exact && countReasoningEnds(this.text) > ends) this.retracted = true;
    return { text: this.#release(this.#options), retracted: this.retracted };
  }

  end(): string {
    return this.#release({ ...this.#options, final: true });
  }

  #release(options: ReleaseOptions): string {
    if (this.retracted) return '';
    const all = releasable(this.text, options);
    if (!all.startsWith(this.emitted)) {
      this.retracted = true;
      return '';
    }
    const more = all.slice(this.emitted.length);
    this.emitted = all;
    return more;
  }
}
