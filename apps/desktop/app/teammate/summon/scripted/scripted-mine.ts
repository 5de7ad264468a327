// One's own files without a computer's program behind them: for the kit page and for tests. It finds a row by its name,
// folder and text, at once, and notes whatever is done.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost, MineResult } from '#shared/teammate/records/mine.ts';
import type { OwnFolder } from '#shared/teammate/records/own-folders.ts';
import { fold } from '#shared/text/fold.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type ScriptedHost, scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { SAMPLE_ROWS } from './sample-rows.ts';

export interface ScriptedMine {
  /** Has this search, and the scripted people of the threads. What it tells, `host.tell` does. */
  host: ScriptedHost;
  /** Each member can be replaced, or deleted to be missing. */
  mine: MineHost;
  /** What was asked of `mine`, such as ["view", "lease-pdf"]. */
  done: [what: string, ...given: unknown[]][];
  /** Goes into every answer. */
  more: Partial<MineResult>;
  /** From now on answers are held back. The function that it gives lets those go that wait. */
  hold(): () => void;
}

/** `members` take the place of the host's own. */
export function scriptedMine(
  rows: readonly FindRow[] = SAMPLE_ROWS,
  members: Partial<TeammateHost> = {},
): ScriptedMine {
  const done: ScriptedMine['done'] = [];
  const held: (() => void)[] = [];
  const folders = [ownFolder('/home/ada/Lumivex')];
  let isHolding = false;
  const note =
    (what: string) =>
    async (...given: unknown[]): Promise<void> =>
      void done.push([what, ...given]);

  const mine: MineHost = {
    async search(query, seq, options) {
      done.push(['search', query, seq, ...(options ? [options] : [])]);
      if (isHolding) await new Promise<void>((go) => held.push(go));
      return { seq, stage: 'refined', rows: found(rows, query), complete: true, ms: 4, ...scripted.more };
    },
    async recent(count) {
      return rows.toSorted((a, b) => (b.modifiedAt ?? '').localeCompare(a.modifiedAt ?? '')).slice(0, count);
    },
    folders: async () => folders,
    suggestions: async () =>
      ['Documents', 'Pictures']
        .filter((name) => folders.every((folder) => folder.name !== name))
        .map((name) => ({ path: `/home/ada/${name}`, name, place: name.toLowerCase() })),
    async add(path = '/home/ada/Papers') {
      done.push(['add', path]);
      folders.push(ownFolder(path));
      return folders.at(-1)!;
    },
    thumbnail: async () => null,
    view: note('view'),
    revealable: true,
    reveal: note('reveal'),
    where: async (ref) => rows.find((row) => row.ref === ref)?.folder ?? null,
    send: note('send'),
    verdict: note('verdict'),
  };
  const scripted: ScriptedMine = {
    host: scriptedHost({}, { mine, ...members }),
    mine,
    done,
    more: {},
    hold() {
      isHolding = true;
      return () => {
        for (const go of held.splice(0)) go();
      };
    },
  };
  return scripted;
}

function ownFolder(path: string): OwnFolder {
  const name = path.slice(path.lastIndexOf('/') + 1);
  return { path, name, indexed: 12, total: 12, indexing: false, lastIndexedAt: null, error: null };
}

/** Every word of the query begins one of the row's. */
function found(rows: readonly FindRow[], query: string): FindRow[] {
  const words = wordsOf(query);
  return rows.filter(({ name, folder = '', snippet = '' }) => {
    const all = wordsOf(`${name} ${folder} ${snippet}`);
    return words.every((word) => all.some((one) => one.startsWith(word)));
  });
}

const wordsOf = (text: string) => fold(text.normalize('NFC')).match(/[\p{L}\p{N}]+/gu) ?? [];
