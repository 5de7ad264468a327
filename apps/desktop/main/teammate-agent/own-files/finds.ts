// The files that the person has pinned, and those that they found lately: both stand on the first page of the search.
import { setTimeout } from 'node:timers/promises';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { FindsState } from '#shared/teammate/records/own-folders.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import type { AgentCore } from '../agent-core.ts';
import { shown } from './answer-keystroke.ts';

export interface Finds {
  /** The newest first. */
  recent(): readonly string[];
  pinned(): readonly string[];
  note(refs: readonly string[]): Promise<void>;
  pin(ref: string, on: boolean): Promise<void>;
  /** Files that were found are noted. */
  isOn(): boolean;
  /** Off, it forgets those that it has noted. */
  turn(on: boolean): Promise<void>;
}

interface KeptFinds {
  /**
   * Newest pin first, as `pin` puts each at the front.
   */
  pinned: string[];
  recent: string[];
  /**
   * Missing counts as on, so a fresh store notes finds from the start.
   */
  isOff?: boolean;
}

const WAIT_MS = 300;
const MOST_PINNED = 200;
const MOST_RECENT = 50;
const MOST_ROWS = 200;
const REF_CHARS = 512;

export async function openFinds(core: Pick<AgentCore, 'store'>): Promise<Finds> {
  const kept = await core.store<KeptFinds>('finds', { pinned: [], recent: [] });
  // A Set keeps the first place of each ref, so one that is found again moves to the front and the
  // cut drops the oldest: [c, a] before [a, b] gives [c, a, b], and with `most` at 2, [c, a].
  const first = (refs: readonly string[], before: readonly string[], most: number) =>
    [...new Set([...refs, ...before])].slice(0, most);
  return {
    recent: () => kept.value.recent,
    pinned: () => kept.value.pinned,
    async note(refs) {
      if (kept.value.isOff) return;
      kept.value.recent = first(refs, kept.value.recent, MOST_RECENT);
      await kept.keep();
    },
    async pin(ref, on) {
      // Taken out first in either case, so unpinning is just this list. Pinning one more than
      // MOST_PINNED drops the oldest pin.
      const others = kept.value.pinned.filter((one) => one !== ref);
      kept.value.pinned = on ? first([ref], others, MOST_PINNED) : others;
      await kept.keep();
    },
    isOn: () => !kept.value.isOff,
    async turn(on) {
      kept.value.isOff = !on;
      // Pins stay: they were set by hand, not noted.
      if (!on) kept.value.recent = [];
      await kept.keep();
    },
  };
}

type FindsVerb = 'recent' | 'finds.state' | 'finds.recent' | 'finds.pin' | 'finds.set';

export function findsVerbs({ ownFiles, search, device }: AgentCore): MineAnswers<FindsVerb> {
  const { finds, drives } = ownFiles;

  const stateNow = (): FindsState => ({
    available: true,
    on: finds.isOn(),
    os: osOf(device.platform),
    recent: finds.recent().length,
    pinned: [...finds.pinned()],
  });

  /** Those that still are in a searched folder. */
  async function rowsOf(refs: readonly string[]): Promise<FindRow[]> {
    const files = refs.length > 0 ? await search.own.about(refs, []) : [];
    const roots = search.own.roots();
    return files
      .filter(({ path }) => roots.some((root) => contains(root, path)))
      .map((file) => shown({ ...file, ...drives.placeOf(file.path) }));
  }

  return {
    async recent(count) {
      // What is no number, or below zero, becomes 0, and 1000 becomes 200.
      const most = Math.min(Math.max(0, Number(count) || 0), MOST_ROWS);
      // Pins come before recent finds, so when the cut falls short it is the recent ones that go.
      const kept = [...new Set([...finds.pinned(), ...finds.recent()])].slice(0, most);
      // After a start, the index may have more to do: the page doesn't wait for it.
      const inTime = Promise.race([rowsOf(kept), setTimeout(WAIT_MS, [], { ref: false })]);
      // If the 300 ms run out, `found` is empty and the newest files fill the page alone. The full
      // `most` of them is asked for because some may repeat: with 10 wanted and 4 found that are
      // all among the newest 10, 6 remain and the page is still full.
      const [found, newest] = await Promise.all([inTime, ownFiles.newest(most)]);
      const known = new Set(found.map(({ ref }) => ref));
      return [...found, ...newest.filter(({ ref }) => !known.has(ref))].slice(0, most);
    },
    'finds.state': stateNow,
    async 'finds.recent'(refs) {
      // Filtered before the cut, so that unusable entries take no places.
      if (Array.isArray(refs)) await finds.note(refs.filter(isRef).slice(0, MOST_RECENT));
      // No other program is told of them.
      return 0;
    },
    async 'finds.pin'(ref, on) {
      // Anything but `true` unpins. An unusable ref changes nothing, and the state is still
      // answered.
      if (isRef(ref)) await finds.pin(ref, on === true);
      return stateNow();
    },
    async 'finds.set'(on) {
      // Anything but `true` turns it off, which also empties the recent list.
      await finds.turn(on === true);
      return stateNow();
    },
  };
}

function isRef(given: unknown): given is string {
  return typeof given === 'string' && given.length > 0 && given.length <= REF_CHARS;
}

/**
 * Every platform but these two counts as Linux.
 */
function osOf(platform: string): FindsState['os'] {
  if (platform === 'win32') return 'win';
  return platform === 'darwin' ? 'mac' : 'linux';
}
