// Files that this computer had not all taken over when the page that sent them was closed: the next page finds them.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { SendAddress, TakenFile } from '#shared/teammate/records/own-sends.ts';
import { session } from '../../../core/session/session.ts';
import {
  dropSent,
  dropUnfinished,
  type JournalHandle,
  type JournalSet,
  localJournalStore,
  readAll,
  setJournal,
} from '../../model/stores/send-journal.ts';

/** Held by every page that sends, so that no other one takes its files for lost. */
const SENDING = 'lx-tm-sending';

export interface NotedSend {
  /** Which files go to whom, by the recipients' keys. */
  refs: ReadonlyMap<string, readonly string[]>;
  /** The person has seen that they may be private. */
  confirmed: boolean;
}

/** Hands `work` the function that takes a file off: it was taken, or the person sees that it has failed. */
export async function whileNoted<Outcome>(
  { refs, confirmed }: NotedSend,
  work: (done: (key: string, ref: string) => void) => Promise<Outcome>,
): Promise<Outcome> {
  const owner = session.get().user?.id;
  const { promise: over, resolve: end } = Promise.withResolvers<void>();
  void navigator.locks?.request(SENDING, { mode: 'shared' }, () => over).catch(() => {});
  const sets = new Map<string, JournalHandle>();
  for (const [key, left] of owner ? refs : []) {
    const facts = { owner: owner!, n: left.length, to: [key], confirmedAll: confirmed, refs: left, everyMs: 0 };
    if (left.length > 0) sets.set(key, setJournal(localJournalStore(), facts));
  }
  try {
    return await work((key, ref) => sets.get(key)?.done(ref));
  } finally {
    for (const set of sets.values()) set.end();
    end();
  }
}

/** This computer has taken the file over for a recipient: no earlier send that was cut short offers it again. */
export function noteTaken(to: string, ref: string): void {
  const owner = session.get().user?.id;
  if (owner) dropSent(localJournalStore(), { owner, to, ref }, Date.now());
}

/** The person's own. None while any page still sends. */
export async function sendsCutShort(owner: string, mine: MineHost | undefined): Promise<JournalSet[]> {
  const read = async () => {
    const sets = readAll(localJournalStore(), Date.now()).filter((set) => set.owner === owner);
    // This computer may have gone on with a file after the page was closed.
    const taken = sets.length
      ? await mine?.unsent?.taken?.(Math.min(...sets.map(({ at }) => at))).catch(() => null)
      : null;
    return taken ? sets.flatMap((set) => withoutTaken(set, taken)) : sets;
  };
  if (!navigator.locks) return read();
  return navigator.locks.request(SENDING, { ifAvailable: true }, (lock) => (lock ? read() : []));
}

/** None, when all of them were taken. */
function withoutTaken(set: JournalSet, taken: readonly TakenFile[]): JournalSet[] {
  const isTaken = (ref: string) =>
    taken.some((one) => one.ref === ref && one.at >= set.at && recipientKey(one.to) === set.to[0]);
  const left = set.left.filter((ref) => !isTaken(ref));
  if (left.length === 0) forgetCutShort(set);
  return left.length > 0 ? [{ ...set, left }] : [];
}

/** As the journal names whoever gets a file. */
export function recipientKey(to: SendAddress): string {
  return 'team' in to ? `t:${to.team}` : `p:${to.userId}`;
}

export function forgetCutShort({ id }: JournalSet): void {
  dropUnfinished(localJournalStore(), id, Date.now());
}
