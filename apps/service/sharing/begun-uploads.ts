// The later steps of an upload name no place: they go where its first step went, with the right that the person had there.
import type { LocalApiAnswer } from '../../desktop/main/local-api/answers.ts';
import type { ApiCall } from '../../desktop/main/local-api/api-call.ts';
import type { Person } from '../accounts/people.ts';
import type { Reach } from './shared-folders.ts';

interface BegunUpload extends Reach {
  person: string;
}

export class BegunUploads {
  readonly #begun = new Map<string, BegunUpload>();

  /** To be told of every answer. */
  note({ method, path }: ApiCall, answer: LocalApiAnswer, { id }: Person, reach: Reach): void {
    if (`${method} ${path}` !== 'POST /uploads/init' || answer.status !== 200) return;
    this.#begun.set(JSON.parse(String(answer.body)).uploadId, { ...reach, person: id });
  }

  /** Where a later step goes; undefined for other requests, and for somebody else's upload. */
  reachOf({ path }: ApiCall, { id }: Person): Reach | undefined {
    const begun = this.#begun.get(/^\/uploads\/(\w+)/.exec(path)?.[1] ?? '');
    return begun?.person === id ? begun : undefined;
  }
}
