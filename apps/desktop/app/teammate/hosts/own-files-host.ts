// One's own files beside the computer's own program: each member that it answers, and none that it doesn't.
import { MINE_VERBS } from '#shared/shell/mine-verbs.ts';
import type { AgentFile, TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { restoreBridgeError } from './bridge-errors.ts';
import { mineHost } from './mine-host.ts';
import { ownPicture } from './own-pictures.ts';

type Calls = { [name: string]: Calls | ((...given: unknown[]) => Promise<unknown>) };

export function ownFilesHost(w3: TeammateW3): MineHost {
  // Every call passes through here, so that callers get errors with a code, whichever verb failed.
  const call = (verb: string, given: unknown[]): Promise<unknown> =>
    w3.invoke(`w3:mine:${verb}`, given).catch((error) => {
      throw restoreBridgeError(error);
    });
  const mine: Calls = {};
  for (const verb of MINE_VERBS) {
    const names = verb.split('.');
    const last = names.pop()!;
    // Walks or creates a group for each name before the last: a verb `x.y` ends up as `mine.x.y`,
    // and a verb without a dot stays at the top.
    const group = names.reduce((calls, name) => (calls[name] ??= {}) as Calls, mine);
    group[last] = (...given) => call(verb, given);
  }
  // Only there, the system tells which programs it has.
  if (!/Linux/.test(navigator.userAgent)) delete mine.appsFor;
  // The program hands over the whole file and this window draws it. `mineHost` adds the fallback
  // between sizes.
  const pictures = mineHost({
    async candidateThumbnail(ref, size, atS) {
      const file = (await call('candidateFile', [ref])) as AgentFile | null;
      const dataUrl = file && (await ownPicture(file, size, atS));
      return dataUrl ? { dataUrl } : null;
    },
  });
  // The order counts: `pictures` and `candidateFile` replace members of the same name that came
  // from the verbs.
  return {
    ...(mine as unknown as MineHost),
    ...pictures,
    revealable: 'reveal' in mine,
    async candidateFile(ref) {
      const found = (await call('candidateFile', [ref])) as AgentFile | null;
      // No file means no fetch, and an answer that isn't ok counts as no file.
      const answer = found && (await fetch(found.url));
      if (!answer?.ok) return null;
      const { name, type } = found!;
      // Wrapped again so that the blob carries the type the program told, not the one from the
      // response.
      return { file: new Blob([await answer.blob()], { type }), name, type };
    },
  };
}
