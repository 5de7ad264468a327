// The page's worker that looks elsewhere for an ask. It forgets all when a look ends, and when it ends itself.
import { errCode } from '#shared/crypto/err-code.ts';
import type { LookContext, LookEnd, LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';
import type { DriveReply } from '../drive/choose-from-drive.ts';
import type { Look, LookFile } from './look.ts';
import { meetPicker } from './meet-picker.ts';
import { walkPicked } from './walk-picked.ts';

/**
 * The id is the one that came with the question. A failed call sends a code in place of a value,
 * so whoever waits has to look for `code` first.
 */
export type WorkerAnswer = { id: number; value: unknown } | { id: number; code: string };

/** The words of each ask for which a look was offered. Whoever has gone back while they chose files begins none. */
const asks = new Map<string, string>();
const looks = new Map<string, Look>();

/**
 * Starts the look over some files, be they of a folder or already fetched, and gives its first
 * view. Null when no ask is held for the target.
 */
async function begin(
  targetId: string,
  files: AsyncIterable<LookFile>,
  isChosen = false,
): Promise<LookView | null> {
  // What reads asks and documents is large, and comes with the first look.
  const [{ wantedBy }, { beginLook }] = await Promise.all([import('./fit.ts'), import('./look.ts')]);
  // Read after the imports have been awaited, not before: an `end` that arrives meanwhile deletes
  // the words, and then no look may start.
  const text = asks.get(targetId);
  if (text === undefined) return null;
  // A target has one look at most. The old one is ended before its entry is overwritten, as
  // nothing here could reach it afterwards.
  looks.get(targetId)?.end('closed');
  const look = beginLook(files, wantedBy(text), { isChosen });
  looks.set(targetId, look);
  return look.view();
}

/**
 * Hands on a way to open each file instead of the file, so walking the folder calls no `getFile`
 * by itself.
 */
async function* inFolder(root: FileSystemDirectoryHandle): AsyncGenerator<LookFile> {
  for await (const { name, folder, handle } of walkPicked(root)) {
    yield { name, folder, open: () => handle.getFile() };
  }
}

async function* chosen(files: readonly File[]): AsyncGenerator<LookFile> {
  for (const file of files) yield { name: file.name, folder: '', open: async () => file };
}

const METHODS = {
  suggest({ targetId, text }: LookContext): LookOffer {
    asks.set(targetId, text);
    return { state: 'pick', suggestions: [{ id: 'pick', kind: 'pick', name: '' }] };
  },
  grantPick: (targetId: string, folder: FileSystemDirectoryHandle) => begin(targetId, inFolder(folder)),
  async drivePick(targetId: string, nonce: string): Promise<DriveReply> {
    const met = await meetPicker(nonce);
    // A closed window and a choice of which no file could be fetched end alike.
    if (!met?.files.length) return { state: 'cancelled' };
    // The ask may have ended while the person was choosing; `begin` then gives null.
    if (!(await begin(targetId, chosen(met.files), true))) return { state: 'cancelled' };
    return { state: 'ready', result: { fetched: met.files.length, skipped: met.skipped } };
  },
  view: (targetId: string) => looks.get(targetId)?.view() ?? null,
  end(targetId: string, reason: LookEnd | 'stop'): LookView | null {
    const look = looks.get(targetId);
    if (reason === 'stop') {
      look?.stop();
      return look?.view() ?? null;
    }
    // The look is kept in a variable, so its last view can still be answered once the maps have
    // forgotten it. "stop" above leaves both entries, so `view` and `send` still reach that look.
    look?.end(reason);
    looks.delete(targetId);
    asks.delete(targetId);
    return look?.view() ?? null;
  },
  /** The page sends it. */
  send(targetId: string, ref: string, confirmed = false): File {
    const found = looks.get(targetId)?.found(ref);
    if (!found) throw Object.assign(new Error('gone'), { code: 'FILE_GONE' });
    // The caller can repeat the same call with `confirmed` set. A ref that isn't found fails
    // before this, confirmed or not.
    if (!found.isHarmless && !confirmed) throw Object.assign(new Error('private'), { code: 'NEEDS_CONFIRM' });
    return found.file;
  },
  activity: () => ({
    looking: [...looks].flatMap(([id, look]) => (look.view().state === 'looking' ? id : [])),
  }),
};

// Calls overlap: while one waits for the picker, others are answered, so answers can come out of
// order and only the id pairs them.
self.onmessage = async ({ data }: MessageEvent<{ id: number; method: string; given: unknown[] }>) => {
  const { id, method, given } = data;
  let answer: WorkerAnswer;
  try {
    // "sources.view" and "view" both reach `view`. The call stands inside the `try`, so what a
    // method throws, at once or later, becomes an answer with a code.
    const name = method.replace(/^sources\./, '') as keyof typeof METHODS;
    answer = { id, value: await (METHODS[name] as (...given: unknown[]) => unknown)(...given) };
  } catch (error) {
    answer = { id, code: errCode(error) };
  }
  self.postMessage(answer);
};
