// Which files have ever come here from others, by the beginnings of their digests: each was meant for this person, so no rule of
// theirs hands it on. It outlives the list of received files.
import type { AgentCore } from '../agent-core.ts';
import type { KeptFile } from './into-downloads.ts';

/** Enough that a wrong match, which only asks the person, never happens. */
const DIGITS = 16;

export async function cameBefore(core: AgentCore, received: readonly KeptFile[]) {
  const kept = await core.store<{ files: string[] }>('came', { files: [] });
  const all = new Set([...kept.value.files, ...received.flatMap(digestsOf)]);
  return {
    has: (sha256: string) => all.has(sha256.slice(0, DIGITS)),
    async note(file: KeptFile): Promise<void> {
      const added = digestsOf(file).filter((digest) => !all.has(digest));
      if (added.length === 0) return;
      for (const digest of added) all.add(digest);
      kept.value.files = [...all];
      await kept.keep();
    },
  };
}

function digestsOf(file: KeptFile): string[] {
  return (file.entries ?? [file]).flatMap(({ sha256 }) => (sha256 ? [sha256.slice(0, DIGITS)] : []));
}
