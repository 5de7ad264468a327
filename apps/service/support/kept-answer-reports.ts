// What people have said to be wrong with an answer of the AI.
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { World } from '../serving/area.ts';
import { KeptList } from '../serving/kept-list.ts';
import { oneForEach } from '../serving/one-for-each.ts';

export interface AnswerReport {
  id: string;
  messageId: string;
  reason: string;
  /** The id of whoever has said it. */
  person: string;
  at: string;
}

const LONGEST = 2000;

class AnswerReports {
  readonly #list: KeptList<AnswerReport>;
  readonly #onFiled: () => void;

  constructor(folder: string, onFiled: () => void) {
    this.#onFiled = onFiled;
    this.#list = new KeptList(join(folder, 'support', 'answer-reports.json'));
  }

  get all(): readonly AnswerReport[] {
    return this.#list.all;
  }

  /** Whoever reports one answer again has changed their words. */
  file(person: string, messageId: string, reason: string): void {
    const id = createHash('sha256')
      .update(JSON.stringify([person, messageId]))
      .digest('hex')
      .slice(0, 10);
    const words = { reason: reason.slice(0, LONGEST), at: new Date().toISOString() };
    const known = this.#list.find(id);
    if (known) this.#list.change(known, words);
    else this.#list.add({ id, messageId, person, ...words });
    this.#onFiled();
  }
}

export const answerReportsOf = oneForEach(
  ({ options, tellOperators }: World) => new AnswerReports(options.folder, () => tellOperators('incident')),
);
