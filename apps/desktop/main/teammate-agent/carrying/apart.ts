// Sealing and opening in a thread of their own, for streams that would hold up whoever sends or fetches them.
import { startThread } from '../../threads/asked-thread.ts';
import type { Opening, Sealed } from '../receiving/take-in.ts';
import type { Sealing, Unsealed } from '../sending/send-out.ts';
import type { OpeningTasks } from './opening-thread.ts';
import type { SealingTasks } from './sealing-thread.ts';

export function sealApart(stream: Unsealed): Sealing {
  const gone: Uint8Array<ArrayBuffer>[] = [];
  const digests: string[] = [];

  async function* read(): AsyncGenerator<Uint8Array<ArrayBuffer>> {
    const thread = startThread<SealingTasks>(new URL('./sealing-thread.ts', import.meta.url));
    function next() {
      const parts = gone.splice(0);
      const making = thread.ask(
        'next',
        parts,
        parts.map(({ buffer }) => buffer),
      );
      // Heard when its turn comes.
      making.catch(() => {});
      return making;
    }
    try {
      await thread.ask('begin', stream);
      for (let making = next(); ; ) {
        const made = await making;
        if ('digests' in made) {
          digests.push(...made.digests);
          return;
        }
        // One is made while the one before it goes.
        making = next();
        yield made.part;
      }
    } finally {
      thread.end();
    }
  }

  return { read, reuse: (part) => void gone.push(part), digests };
}

export function openApart({ key, place }: Sealed): Opening {
  const thread = startThread<OpeningTasks>(new URL('./opening-thread.ts', import.meta.url));
  const begun = thread.ask('begin', { key, place });
  // Heard with the first bytes.
  begun.catch(() => {});
  return {
    async take(pieces) {
      await begun;
      const given = pieces.map(({ buffer }) => buffer as ArrayBuffer);
      await thread.ask('take', pieces, given);
    },
    prove: () => thread.ask('prove', null),
    async end() {
      await thread.ask('end', null).catch(() => {});
      thread.end();
    },
  };
}
