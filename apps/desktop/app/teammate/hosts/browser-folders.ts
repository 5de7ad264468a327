// Folders that are picked in a browser, or dropped onto its page. Nothing searches them there; they serve the product's demo.
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { TeammateHost } from './teammate-host.ts';

export type PickCode = 'CANCELLED' | 'BLOCKED_FOLDER' | 'NOT_A_FOLDER' | 'NO_FOLDER_PICKER';

export class PickError extends Error {
  override name = 'PickError';
  readonly code: PickCode;

  constructor(code: PickCode) {
    super(`[teammate-folders] ${code}`);
    this.code = code;
  }
}

/**
 * Refusals are values here, where `pickFolder` throws: of several things dropped at once, one that
 * is refused doesn't cost the others.
 */
export type DropResult = { ok: true; handle: FileSystemDirectoryHandle } | { ok: false; code: PickCode };

type StartPlace = 'desktop' | 'documents' | 'downloads' | 'music' | 'pictures' | 'videos';
type Picker = (options: {
  id: string;
  mode: 'read';
  startIn?: StartPlace;
}) => Promise<FileSystemDirectoryHandle>;

/**
 * In milliseconds, and for each item by itself, since all of them are waited for side by side.
 */
export const DROP_RESOLVE_MS = 5000;

/** In lower case: whole disks, what belongs to the system or to programs, and where keys lie. */
const BLOCKED_NAMES = new Set([
  ...['', '/', '\\', 'windows', 'program files', 'program files (x86)', 'programdata', 'appdata'],
  ...['system', 'system32', 'library', 'applications', 'node_modules', '.git'],
  ...['.ssh', '.gnupg', '.aws', '.kube', '.password-store', 'keychains'],
]);

/**
 * Takes whatever was thrown, even null. A failure with any other name counts as `BLOCKED_FOLDER`,
 * a refused permission included.
 */
export function classifyPickError(failure: unknown): PickError {
  const { name } = Object(failure) as { name?: string };
  if (name === 'AbortError') return new PickError('CANCELLED');
  return new PickError(name === 'TypeMismatchError' ? 'NOT_A_FOLDER' : 'BLOCKED_FOLDER');
}

/** For reading only. Fails with a `PickError`. */
export async function pickFolder(startIn?: StartPlace): Promise<FileSystemDirectoryHandle> {
  // Looked up outside the `try`, so that a missing picker keeps its own code and isn't classified
  // as a blocked folder.
  const pick = pickerHere();
  if (!pick) throw new PickError('NO_FOLDER_PICKER');
  let handle: FileSystemDirectoryHandle;
  try {
    // The browser remembers the last folder chosen under this `id`, so changing it loses that
    // place.
    handle = await pick({ id: 'lx-tm-share', mode: 'read', ...(startIn && { startIn }) });
  } catch (error) {
    throw classifyPickError(error);
  }
  // The browser refuses some folders by itself; this adds those of our own list. A handle tells
  // its name but no path, so the name is all there is to judge by.
  if (isBlocked(handle)) throw new PickError('BLOCKED_FOLDER');
  return handle;
}

type DropItem = Pick<DataTransferItem, 'kind'> & { getAsFileSystemHandle?(): Promise<FileSystemHandle | null> };

/** What was dropped, in its order. To be called while the drop is being handled: the browser forgets the items after it. */
export async function droppedFolders(
  data: { items: Iterable<DropItem> | ArrayLike<DropItem> } | null | undefined,
  limitMs = DROP_RESOLVE_MS,
): Promise<DropResult[]> {
  // Dragged text comes as items of kind `string` and is passed over, so a drop without files gives
  // an empty list.
  const items = Array.from(data?.items ?? []).filter(({ kind }) => kind === 'file');
  // Every handle is asked for in this one synchronous pass. An `await` between two items would let
  // the drop event end, and the remaining ones would be gone.
  const handles = items.map((item) => {
    try {
      return item.getAsFileSystemHandle?.();
    } catch (error) {
      // A call that throws at once becomes a rejected promise, which `resultOf` turns into a code
      // like any other failure. Otherwise it would end the whole `map`.
      return Promise.reject(error);
    }
  });
  return Promise.all(handles.map((handle) => resultOf(handle, limitMs)));
}

async function resultOf(
  asked: Promise<FileSystemHandle | null> | undefined,
  limitMs: number,
): Promise<DropResult> {
  // The item had no such method, so this browser can't hand over folders at all.
  if (!asked) return { ok: false, code: 'NO_FOLDER_PICKER' };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<null>((resolve) => {
    // Resolves with null rather than rejecting, so running out of time and getting no handle take
    // the same way below: both give `BLOCKED_FOLDER`.
    timer = setTimeout(resolve, limitMs, null);
  });
  try {
    const handle = await Promise.race([asked, late]);
    if (!handle) return { ok: false, code: 'BLOCKED_FOLDER' };
    if (handle.kind !== 'directory') return { ok: false, code: 'NOT_A_FOLDER' };
    if (isBlocked(handle)) return { ok: false, code: 'BLOCKED_FOLDER' };
    return { ok: true, handle: handle as FileSystemDirectoryHandle };
  } catch (error) {
    return { ok: false, code: classifyPickError(error).code };
  } finally {
    // Without this, a quick answer would leave its timer running until the limit.
    clearTimeout(timer);
  }
}

export interface BrowserPickerOptions {
  /** Puts samples into the search of one's own files. */
  box?: (mine: MineHost) => MineHost;
  /** A first visit: no computer of the person's takes part yet. */
  fresh?: boolean;
}

/** The host, which shares folders that are picked here. What it computes on reading stays as it is now. */
export function withBrowserPicker(host: TeammateHost, { box, fresh }: BrowserPickerOptions = {}): TeammateHost {
  // Both calls for suggested folders are dropped from the copy, and `mine` is taken out so that it
  // can be put back or replaced.
  const { suggestFolders: _, shareSuggestedFolder: __, mine, ...members } = host;
  // With `box`, the samples are laid over a search that finds nothing, and the host's own `mine`
  // isn't used.
  const own = box ? box(NOTHING_HERE) : mine;
  return {
    ...members,
    ...(own && { mine: own }),
    caps: {
      ...host.caps,
      shareFolders: Boolean(pickerHere()),
      searchesHere: false,
      savesToDisk: false,
      startAtLogin: false,
    },
    async addFolder({ workspaceIds } = {}) {
      try {
        return pickedRule(await pickFolder(), workspaceIds);
      } catch (error) {
        // Closing the picker is a choice, not a failure, and gives null. Every other code goes on
        // to the caller.
        if ((error as PickError).code === 'CANCELLED') return null;
        throw error;
      }
    },
    ...(fresh && { sent: async () => [], received: async () => [] }),
    // Asks the host anew each time and thins out only the person's own devices; other people's
    // entries pass unchanged.
    async people(workspaceId) {
      const people = await host.people(workspaceId);
      return people.map((person) =>
        person.isMe ? { ...person, devices: person.devices.filter(isNoComputer) } : person,
      );
    },
  };
}

/**
 * Built from the name alone, with no file counted: a folder `lease` becomes `/browser/lease`, with
 * 0 of 0 indexed.
 */
function pickedRule({ name }: FileSystemDirectoryHandle, workspaceIds?: string[]): FolderRule {
  return {
    path: `/browser/${name}`,
    name,
    audience: 'team',
    mode: 'ask',
    indexed: 0,
    total: 0,
    indexing: false,
    lastIndexedAt: null,
    error: null,
    ...(workspaceIds && { workspaceIds }),
  };
}

/**
 * An `agent` on the platform `web` stays, as does every other kind; an `agent` on any other
 * platform is taken for a computer.
 */
const isNoComputer = ({ kind, platform }: { kind: string; platform: string }) =>
  kind !== 'agent' || platform === 'web';

/**
 * Answers at once with `complete: true`, so that nobody waits for further rows.
 */
const NOTHING_HERE: MineHost = {
  search: async () => ({ seq: 0, stage: 'instant', engine: 'name', rows: [], complete: true, ms: 0 }),
  thumbnail: async () => null,
  view: async () => {},
  open: async () => {},
};

/**
 * Looked up at each call, and undefined where the browser has no folder picker.
 */
function pickerHere(): Picker | undefined {
  return (globalThis as { showDirectoryPicker?: Picker }).showDirectoryPicker;
}

/**
 * Only whole names count: ` Windows ` is trimmed, lowered and blocked, while `windows-old` passes.
 * The pattern catches the roots of drives, such as `C:` and `C:\`.
 */
function isBlocked({ name }: FileSystemHandle): boolean {
  return BLOCKED_NAMES.has(name.trim().toLowerCase()) || /^[a-z]:\\?$/i.test(name);
}
