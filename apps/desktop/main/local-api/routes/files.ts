// Files and folders: making, reading, saving, moving and throwing them away. They work over any workspace store.
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { NO_FILE, WHOLE_FOLDER } from '#shared/files/folder-sync.ts';
import { baseName, MAX_DEPTH, parentRel } from '#shared/files/local-key.ts';
import type { FileRoutes, TextChange } from '#shared/service/files.ts';
import { objectIn } from '#shared/values/given.ts';
import { followOriginal, followWriter, staysWhoseItWas } from '../../private-share/followed-writers.ts';
import { isPageOrText } from '../../private-share/named-files.ts';
import { mayRunOthers } from '../../private-share/written-by-others.ts';
import type { LocalStore, NewFileOptions } from '../../workspace/local-store.ts';
import { replaceKept, replaceSeen } from '../../workspace/replace-seen.ts';
import { RevisionConflict, type WriteFence } from '../../workspace/write-fence.ts';
import { errorAnswer, json, type LocalApiAnswer, LocalHttpError } from '../answers.ts';
import type { ApiCall, TableFor } from '../api-call.ts';
import { refuseWithoutFolder, wishedFolder } from '../folder-wish.ts';
import { type MadeRevision, NamedSaves } from '../named-saves.ts';
import type { Listing } from '../reading/listing.ts';
import { refuseUnseenIn } from '../seen-file.ts';
import { whenFollowed } from '../when-followed.ts';

export interface FileRoutesOptions {
  store: LocalStore;
  listing: Listing;
  /** Called when a copy is there, or a new page with text that may be another one's. */
  copied?: (rel: string) => Promise<void>;
  /** Fences a save that comes from the main process's own AI steps. */
  saveFence?: (rel: string, jobId?: unknown) => WriteFence | null;
}

type Saved = FileRoutes['POST /files/*']['answer'];

export function fileRoutes({ store, listing, copied, saveFence }: FileRoutesOptions): TableFor<FileRoutes> {
  const relocated = (to: string) => json(200, { success: true, newPath: store.keyOf(to) });

  /** The page whose scripts ask, or after which the person has a new one written. */
  async function followAsking({ frame, query }: ApiCall, rel: string): Promise<void> {
    const named = query.get(ASKING_PAGE_PARAM);
    if (!isPageOrText(rel) || (!frame && named === null)) return;
    await followWriter(store, () => frame?.docRel ?? store.relOf(named), rel);
  }

  const saves = new NamedSaves();

  async function save(
    call: ApiCall,
    rel: string,
    { isAgain = false, since }: { isAgain?: boolean; since?: MadeRevision } = {},
  ): Promise<LocalApiAnswer<Saved>> {
    const { keepsVersion, within, name, unheard, changes, by, ...given } = savedText(call);
    const revision = since?.revision ?? given.revision;
    await store.settle(rel);
    // A page's own scripts ask by themselves, too.
    const writer = call.frame || call.query.has(ASKING_PAGE_PARAM) ? null : by;
    const fence = (call.fromDevice && saveFence?.(rel, call.json().jobId)) || { keepsVersion, by: writer };
    const isGone = revision !== '' && !(await store.exists(rel));
    // Who knows of no file here means none that has another name by now.
    const place = isGone && revision !== NO_FILE ? await store.placeNow(rel) : null;
    const news = place ? { newPath: store.keyOf(place) } : isGone ? { madeAnew: true } : {};
    try {
      if (saves.isTooLate(name)) throw new RevisionConflict((await store.revision(rel)) ?? '');
      const change = changes[since ? unheard.indexOf(since.name) + 1 : 0];
      const content = given.content ?? (await changedText(store, place ?? rel, revision, change));
      // One that was there a moment ago may just get another name: its words are no new page of the old one.
      const isSeen = revision !== '' && !isGone;
      // Pages have versions; all else that was there before an editing goes to the trash.
      const replace = keepsVersion && !isHtmlName(rel) ? replaceKept : replaceSeen;
      const written = isSeen
        ? await replace(store, rel, content, revision, fence)
        : place
          ? await store.write(place, content, revision, fence)
          : await store.write(rel, content, revision, { ...fence, within: wishedFolder(store, rel, within) });
      if (name) saves.note(name, written, unheard);
      // What was kept of a page in a window says the same as that did, with all of its scripts.
      if ('madeAnew' in news && isHtmlName(rel)) await staysWhoseItWas(store, rel).catch(() => {});
      await followAsking(call, place ?? rel);
      return json(200, { success: true, revision: written, ...news });
    } catch (error) {
      // Its folder has got another name in the middle of it.
      if (!isAgain && !isGone && revision && !(await store.exists(rel)))
        return save(call, rel, { isAgain: true });
      if (!(error instanceof RevisionConflict)) throw error;
      const own = saves.newestOf(unheard);
      if (own && own.revision === error.revision && own.revision !== revision)
        return save(call, rel, { isAgain, since: own });
      // Its links may have been written anew there: whoever brings the two together has to know where, and what others have begun with.
      const where = place ? news : {};
      return errorAnswer(409, error.message, { revision: error.revision, ...where, follows: own?.name });
    }
  }

  async function tree(key: unknown, isWhole = false) {
    return json(200, { success: true, tree: await listing.of(store.relOf(key), MAX_DEPTH, { isWhole }) });
  }

  return {
    async 'POST /files'(call) {
      const { folderPath, fileName, content, ...wishes } = call.json();
      const { rel: made, created } = await store.createFile(store.relOf(folderPath), fileName as string, {
        ...namingOf(wishes),
        content: typeof content === 'string' ? content : '',
      });
      // An item that has just had this name would take along what is added for the new one.
      const rel = await whenFollowed(store, made);
      if (created) await followAsking(call, rel);
      // A translation, for one, is written after another page.
      if (created && content) await copied?.(rel);
      return json(200, { success: true, filePath: store.keyOf(rel), created });
    },

    async 'GET /files/*'(_call, key) {
      const rel = store.relOf(key);
      await store.settle(rel);
      const { text, revision } = await store.readWithRevision(rel);
      const { permissions, effectiveRole } = (await store.stat(rel)) ?? {};
      return json(200, {
        success: true,
        path: store.keyOf(rel),
        name: baseName(rel),
        content: text,
        revision,
        permissions,
        effectiveRole,
        ...(isHtmlName(rel) && (await mayRunOthers(store, rel)) && { isByOthers: true }),
      });
    },

    async 'POST /files/*'(call, key) {
      if (isFolderMarker(key)) {
        const folder = store.relOf(key.slice(0, -FOLDER_MARKER.length));
        await refuseWithoutFolder(store, folder, call.json().within);
        const isMadeAnew = folder !== '' && !parentRel(folder) && !(await store.exists(folder));
        if (folder) await store.createFolder(parentRel(folder), baseName(folder));
        if (isMadeAnew) await store.belongings.madeAnew(folder);
        return json(200, { success: true, revision: '' });
      }
      return save(call, store.relOf(key));
    },

    async 'POST /files/copy-item'(call) {
      const { sourcePath, destPath, mode, ensureUnique } = call.json();
      const from = store.relOf(sourcePath);
      const wanted = store.relOf(destPath);
      if (mode === 'move') {
        const folder = parentRel(wanted);
        const kind = (await store.stat(from))?.type;
        const name = ensureUnique
          ? await store.uniqueName(folder, baseName(wanted), 'paren', kind)
          : baseName(wanted);
        const to = store.relOf(`${store.keyOf(folder)}/${name}`);
        await store.relocate(from, to);
        return json(200, { success: true, destPath: store.keyOf(to) });
      }
      return store.whole(async () => {
        const { rel: made, leftOut } = await store.copy(from, wanted, { ensureUnique: ensureUnique === true });
        const rel = await whenFollowed(store, made);
        // People may give it another name as soon as it is there.
        const placeNow = store.following(rel);
        await followOriginal(store, from, rel);
        await copied?.(placeNow());
        return json(200, { success: true, destPath: store.keyOf(placeNow()), ...(leftOut && { leftOut }) });
      });
    },

    async 'POST /folders'(call) {
      const { parentPath, name, ...wishes } = call.json();
      const made = await store.createFolder(store.relOf(parentPath), name as string, namingOf(wishes));
      const rel = await whenFollowed(store, made);
      return json(200, { success: true, folderPath: store.keyOf(rel) });
    },

    async 'POST /folders/import'(call) {
      const { path } = call.json();
      const rel = store.relOf(path);
      if (rel && (await store.stat(rel))?.type !== 'folder') throw new LocalHttpError(404, 'Folder not found');
      return tree(path);
    },
    async 'GET /dirs/*'({ query }, key) {
      const isWhole = query.has(WHOLE_FOLDER);
      // A sync has to tell an empty folder from none.
      if (isWhole) await refuseWithoutFolder(store, store.relOf(key), key);
      return tree(key, isWhole);
    },

    async 'POST /items/move'(call) {
      const { sourcePath, destinationFolder } = call.json();
      return relocated(await store.move(store.relOf(sourcePath), store.relOf(destinationFolder)));
    },

    async 'POST /items/rename'(call) {
      const { path, newName } = call.json();
      return relocated(await store.rename(store.relOf(path), newName as string));
    },

    async 'POST /items/renamed'(call) {
      const { sourcePath, destPath } = call.json();
      const [from, to] = [store.relOf(sourcePath), store.relOf(destPath)];
      await store.fileAt(from);
      await store.makeFoldersAbove(to);
      return relocated(await store.relocate(from, to, { leavesLinks: true }));
    },

    async 'DELETE /items/*'({ query }, key) {
      const rel = store.relOf(key);
      await store.trash(rel, () => refuseUnseenIn(store, rel, query));
      return json(200, { success: true });
    },
  };
}

const FOLDER_MARKER = '/.folder';

/** A save under this name makes the folder: whoever syncs a folder without files in it sends that alone. */
export function isFolderMarker(key: string): boolean {
  return key.endsWith(FOLDER_MARKER);
}

function namingOf({ ensureUnique, uniqueStyle }: Record<string, unknown>): NewFileOptions {
  return { ensureUnique: ensureUnique === true, uniqueStyle: uniqueStyle === 'paren' ? 'paren' : 'plain' };
}

/** The file's text with a change that was made on that revision of it. */
async function changedText(
  store: LocalStore,
  rel: string,
  revision: string,
  change: TextChange | null | undefined,
): Promise<string> {
  const now = await store.readWithRevision(rel);
  if (!change || now.revision !== revision || now.text.length !== change.of)
    throw new RevisionConflict(now.revision);
  return now.text.slice(0, change.index) + change.insert + now.text.slice(change.index + change.deleteCount);
}

/** A save is JSON with `content`, or what has changed of it, and the revision it is based on, or the bare page. */
function savedText(call: ApiCall): {
  content?: string;
  revision: string;
  keepsVersion?: boolean;
  within?: unknown;
  name: string;
  unheard: string[];
  changes: readonly (TextChange | null)[];
  /** Nobody, where a script of the page has written the text by itself. */
  by?: null;
} {
  if (/^text\//i.test(call.header('content-type') ?? '')) {
    return {
      content: Buffer.from(call.body ?? []).toString('utf8'),
      revision: '',
      name: '',
      unheard: [],
      changes: [],
    };
  }
  const { content, revision, keepVersion, within, name, unheard, changes, isUntouched } = call.json();
  const areChanges =
    Array.isArray(changes) && changes.length > 0 && changes.every((one) => one === null || isTextChange(one));
  if (typeof content !== 'string' && !areChanges)
    throw new LocalHttpError(400, 'The request has no text to save');
  return {
    ...(typeof content === 'string' && { content }),
    changes: areChanges ? changes : [],
    revision: typeof revision === 'string' ? revision : '',
    keepsVersion: keepVersion === true,
    ...(isUntouched === true && { by: null }),
    within,
    name: typeof name === 'string' ? name : '',
    // One without a name would stand for all such.
    unheard: Array.isArray(unheard) ? unheard.filter((one) => one && typeof one === 'string') : [],
  };
}

function isTextChange(given: unknown): given is TextChange {
  const { index, deleteCount, insert, of } = objectIn(given);
  const isCount = (value: unknown) => Number.isInteger(value) && (value as number) >= 0;
  return [index, deleteCount, of].every(isCount) && typeof insert === 'string';
}
