// What this computer has offered for each ask, and what came of it: a choice is held against it, and nothing else is ever
// sent. One file for each, on disk, so that no decision is carried out twice after a restart.
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type {
  AnswerPlaintext,
  ChoiceMode,
  ChoiceRef,
  OfferPlaintext,
} from '#shared/teammate/records/offers.ts';
import type { AgentCore, KeptFile } from '../agent-core.ts';
import { keptFile } from '../kept-file.ts';

export interface OfferedFile {
  path: string;
  kind?: string | undefined;
  sizeBytes: number;
  modifiedAt: string;
  sha256: string;
  isPrivate: boolean;
  /** The kinds of paper that it reads as, and what is private in it: rules name them. */
  papers?: string[];
  sensitive?: SensitiveLabel[];
  /** The thing of a list that it was found for, in the asker's words. */
  item?: string;
}

export interface OfferedList {
  askId: string;
  /** Who asked when it was first offered. The service may not put somebody else in their place. */
  requesterId: string | null;
  offer: OfferPlaintext | null;
  searchedAt: string;
  /** Added by its person when they had it looked for again. */
  words?: string;
  /** Of every list that was offered for the ask, by their refs. */
  files: Record<string, OfferedFile>;
  /** The whole set, where more was counted than shown, for exactly this list. */
  whole?: string[];
  /** The nonces of choices that were obeyed, so that none is obeyed again. */
  obeyed: string[];
  /** The last look that was followed: by its number, and by the time that the service has for it. */
  look: number;
  lookedAt: string | null;
  /** It came while nobody could ask here: whatever rules there are, its person decides. */
  isFromPause?: true;
  /** Once it is over, nothing more is sent for the ask, whatever comes later. */
  state: 'open' | 'sending' | 'over';
  /** Waits for its time. `by` is the device on which it was decided; lists of older versions don't know it. */
  later?: { at: string; order: ChosenFiles; by?: string };
}

export type List = KeptFile<OfferedList>;

/** What was chosen, as it is kept until it goes. */
export interface ChosenFiles {
  files: ChoiceRef[];
  mode: ChoiceMode;
  answer?: AnswerPlaintext;
  /** The file that the answer was read in. */
  source?: string;
}

/** Of all the files whose words go: those themselves, and the one that an answer comes from. */
export function refsOf({ files, source }: ChosenFiles): string[] {
  return [...files.map(({ ref }) => ref), ...(source ? [source] : [])];
}

/** The service has put somebody else in the place of whoever asked. */
export function isOfAnother({ requester }: ReceivedAsk, { requesterId }: OfferedList): boolean {
  return requesterId !== null && requesterId !== requester.userId;
}

const FORGOTTEN_MS = 30 * 24 * 3600_000;

export interface OfferedLists {
  of(targetId: string, askId: string): Promise<KeptFile<OfferedList>>;
  /** Null when nothing was offered for it. */
  find(targetId: string): Promise<KeptFile<OfferedList> | null>;
  /** Those that wait for a time. */
  waiting(): Promise<string[]>;
}

export async function offeredLists(core: AgentCore): Promise<OfferedLists> {
  const folder = await core.folder('lists');
  const open = new Map<string, Promise<KeptFile<OfferedList>>>();

  function of(targetId: string, askId: string): Promise<KeptFile<OfferedList>> {
    let list = open.get(targetId);
    if (!list) {
      const first: OfferedList = {
        askId,
        requesterId: null,
        offer: null,
        searchedAt: '',
        files: {},
        obeyed: [],
        look: 0,
        lookedAt: null,
        state: 'open',
      };
      list = keptFile<OfferedList>(join(folder, `${targetId}.json`), first);
      open.set(targetId, list);
      list.catch(() => open.delete(targetId));
    }
    return list;
  }

  const names = async () =>
    (await readdir(folder)).flatMap((name) => (name.endsWith('.json') ? name.slice(0, -5) : [])).filter(isId);

  return {
    of,
    async find(targetId) {
      if (!isId(targetId)) return null;
      const list = await of(targetId, '');
      return list.value.offer ? list : null;
    },
    async waiting() {
      const waiting: string[] = [];
      for (const targetId of await names()) {
        const path = join(folder, `${targetId}.json`);
        const { mtimeMs } = await stat(path);
        if (Date.now() - mtimeMs > FORGOTTEN_MS) await rm(path, { force: true });
        else if ((await of(targetId, '')).value.later) waiting.push(targetId);
        else open.delete(targetId);
      }
      return waiting;
    },
  };
}
