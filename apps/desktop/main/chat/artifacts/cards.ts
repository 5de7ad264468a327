// What a chat has made, as cards of its thread: pages, files and films.

import { randomBytes } from 'node:crypto';
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { specForName } from '#shared/files/file-kind.ts';
import { baseName, nameProblem } from '#shared/files/local-key.ts';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { refuse } from '../attachments/uploads.ts';
import type { ChatArtifactRecord, ChatFiles, ChatThreadFile } from '../chat-files.ts';

const MOST_ENTRIES = 200;
const IN_THIS_CHAT = 'That build is not in this chat';
const NO_VIDEO = 'That is not a video here';
const IN_THIS_BUILD = 'That page is not in this build';
/**
 * What `recordFile` needs to know of a kind of file. `inFiles` decides whether the card counts as
 * saved from the start: a film does, a recording below doesn't. The patterns have no `g` flag, so
 * repeated `test` calls keep no position.
 */
const FILM = {
  ending: /\.mp4$/i,
  refusal: NO_VIDEO,
  mimeType: 'video/mp4',
  name: 'Video.mp4',
  inFiles: true,
};
const SOUND: typeof FILM = {
  ending: /\.mp3$/i,
  refusal: 'That is not a recording here',
  mimeType: 'audio/mpeg',
  name: 'Audio.mp3',
  inFiles: false,
};

export interface ArtifactCardsOptions {
  files: ChatFiles;
  threadDir(threadId: string): Promise<string>;
  thumbnailUrl(key: string): string | null;
  now(): number;
  log(line: string): void;
}

/**
 * `la` and 24 hexadecimal digits, from 12 random bytes.
 */
export function newArtifactId(): string {
  return `la${randomBytes(12).toString('hex')}`;
}

/**
 * The functions share the `store` that belongs to `files`. Cards are changed only inside
 * `files.mutateThread`, and callers get the shape that `cardOf` makes, not the stored record.
 */
export function artifactCards({ files, threadDir, thumbnailUrl, now, log }: ArtifactCardsOptions) {
  const { store } = files;

  // Times are stored as numbers and go out as ISO text; `saved` is derived from `savedAt`, so the
  // two can't disagree. `recordFile` passes false for `withPicture`, which leaves `thumbnailUrl`
  // null.
  function cardOf(artifact: ChatArtifactRecord, withPicture = true): ChatArtifact {
    const { publicId, kind, name, mimeType, sizeBytes, path, openPath, messageId, madeOf } = artifact;
    const { savedAt, createdAt } = artifact;
    return {
      id: publicId,
      kind,
      name,
      mimeType,
      sizeBytes,
      path,
      openPath,
      messageId,
      fileKind: kind === 'page' ? 'page' : specForName(name).kind,
      saved: Boolean(savedAt),
      savedAt: savedAt ? new Date(savedAt).toISOString() : null,
      createdAt: new Date(createdAt).toISOString(),
      thumbnailUrl: withPicture ? pictureOf(artifact) : null,
      ...(madeOf && { madeOf }),
    };
  }

  /** The address of a small picture. */
  function pictureOf({ kind, mimeType, path, openPath }: ChatArtifactRecord): string | null {
    if (mimeType.startsWith('image/')) return mediaRawUrl(path);
    return kind === 'page' && openPath ? thumbnailUrl(openPath) : null;
  }

  /** A folder of its own for something that is built in the chat. */
  async function buildTarget(threadId: string, name: string): Promise<string> {
    // Takes out control characters, path separators and other characters that file systems
    // reserve, then leading dots, so that the folder isn't a hidden one.
    const whole = oneLine(name.replace(/[\u0000-\u001f"<>:|?*\\/]/g, '')).replace(/^\.+/, '');
    // Trailing dots and spaces go after the cut, because the cut can leave one at the end. A name
    // with nothing left, such as `...`, becomes `Untitled`.
    const clean = cutWhole(whole, 80).replace(/[ .]+$/, '') || 'Untitled';
    const wanted = nameProblem(clean) ? 'Untitled' : clean;
    const options = { ensureUnique: true, uniqueStyle: 'paren' } as const;
    return store.keyOf(await store.createFolder(await threadDir(threadId), wanted, options));
  }

  async function recordPage(threadId: string, body: Record<string, unknown>): Promise<ChatArtifact> {
    const inFiles = body.inFiles === true;
    files.ownedRow(await files.readIndex(), threadId);
    // Trailing slashes would make the same folder look like another one when paths are compared
    // below: `~local/Trips//` becomes `~local/Trips`. The lookbehind lets a match begin only at
    // the first slash of a run.
    const path = String(body.folderPath ?? '').replace(/(?<!\/)\/+$/, '');
    const notThere = inFiles ? 'That is not a place in Files' : IN_THIS_CHAT;
    const rel = relOrRefuse(store, path, notThere);
    const openPath = typeof body.openPath === 'string' && body.openPath ? body.openPath : null;
    // The page that opens must lie in the recorded folder, for places in Files as well.
    if (openPath && !isWithin(relOrRefuse(store, openPath, IN_THIS_BUILD), rel))
      throw refuse(inFiles ? IN_THIS_BUILD : IN_THIS_CHAT);
    // A place in Files may be anywhere in the workspace; any other build must lie in the folder of
    // this chat.
    if (!inFiles && !isWithin(rel, await threadDir(threadId))) throw refuse(IN_THIS_CHAT);
    const title = typeof body.title === 'string' ? body.title.trim() : '';
    const madeOf = typeof body.madeOf === 'string' && body.madeOf ? { madeOf: body.madeOf } : {};
    const name = (title || baseName(rel) || 'Page').slice(0, 120);
    const artifact = await files.mutateThread(threadId, (row, file) => {
      row.lastMessageAt = now();
      // A page is known by its exact path. Its id, `createdAt` and `savedAt` stay as they were.
      // `openPath` is replaced even by null, whereas `madeOf` changes only when the call brings
      // one.
      const known = file.artifacts.find((one) => one.kind === 'page' && one.path === path);
      // It stands with the reply that has changed it last.
      if (known) return Object.assign(known, { openPath, name, messageId: lastReplyId(file), ...madeOf });
      const made: ChatArtifactRecord = {
        publicId: newArtifactId(),
        kind: 'page',
        name,
        mimeType: 'text/html',
        sizeBytes: null,
        path,
        openPath,
        savedAt: inFiles ? now() : null,
        createdAt: now(),
        messageId: lastReplyId(file),
        ...madeOf,
      };
      file.artifacts.push(made);
      return made;
    });
    log(
      `[local-chats] page recorded thread=${threadId.slice(0, 8)} art=${artifact.publicId.slice(0, 8)}` +
        ` hasOpen=${openPath !== null} inFiles=${inFiles}`,
    );
    return cardOf(artifact);
  }

  /** A finished film that lies in Files, or a recording among the conversation's own. */
  async function recordFile(
    threadId: string,
    body: Record<string, unknown>,
    { ending, refusal, mimeType, name, inFiles }: typeof FILM,
  ): Promise<ChatArtifact> {
    const path = String(body.path ?? '');
    // Only the ending of the name is checked; the file itself isn't opened.
    if (!ending.test(path)) throw refuse(refusal);
    relOrRefuse(store, path, refusal);
    // The first look needs no write: a file that is already recorded returns its card and leaves
    // `lastMessageAt` alone.
    const known = (await files.readThread(threadId)).artifacts.find(
      (one) => one.kind === 'file' && one.path === path,
    );
    if (known) {
      files.ownedRow(await files.readIndex(), threadId);
      return cardOf(known, false);
    }
    const made = await files.mutateThread(threadId, (row, file): ChatArtifactRecord => {
      // Looks again in the file as it is now, since another call may have recorded the same path
      // during the awaits above. Without this, two calls at once could add two cards.
      const again = file.artifacts.find((one) => one.kind === 'file' && one.path === path);
      if (again) return again;
      row.lastMessageAt = now();
      // A size that is missing, zero or not a number is stored as null, because `Number(…)` then
      // gives NaN or 0.
      const artifact: ChatArtifactRecord = {
        publicId: newArtifactId(),
        kind: 'file',
        name: baseName(path) || name,
        mimeType,
        sizeBytes: Number(body.bytes) || null,
        path,
        openPath: null,
        savedAt: inFiles ? now() : null,
        createdAt: now(),
        messageId: lastReplyId(file),
      };
      file.artifacts.push(artifact);
      return artifact;
    });
    return cardOf(made, false);
  }

  /** The page that opens for a build: its own, else the first one, else its first picture. */
  async function entryOf(key: string): Promise<string | null> {
    const rel = store.relOf(key);
    const item = await store.stat(rel);
    if (!item) return null;
    // A key that names a file can only open itself, and only when it is a page.
    if (item.type === 'file') return /\.html?$/i.test(rel) ? key : null;
    // The sort makes "the first one" independent of the order in which the store lists things. It
    // compares character codes, so capitals come before small letters.
    const found = [...filesBelow(await store.list(rel, Infinity, MOST_ENTRIES))]
      .map(({ path }) => path!)
      .sort();
    // Asked for before the sorted order counts, as `a.html` would otherwise win over `index.html`.
    // Only an `index.html` directly in the folder qualifies.
    const own = `${key}/index.html`;
    if (found.includes(own)) return own;
    const first = (ending: RegExp) => found.find((path) => ending.test(path));
    return first(/\.html?$/i) ?? first(/\.(?:png|jpe?g|webp)$/i) ?? null;
  }

  const recordVideo = (threadId: string, body: Record<string, unknown>) => recordFile(threadId, body, FILM);
  const recordSound = (threadId: string, body: Record<string, unknown>) => recordFile(threadId, body, SOUND);

  return { cardOf, buildTarget, recordPage, recordVideo, recordSound, entryOf };
}

/**
 * The slash keeps `Trips2/a` out of `Trips`. An empty `folder` is the top of the workspace and
 * holds everything.
 */
export function isWithin(rel: string, folder: string): boolean {
  return rel === folder || folder === '' || rel.startsWith(`${folder}/`);
}

/**
 * Whatever `relOf` throws is replaced by a refusal in the caller's words.
 */
export function relOrRefuse(store: Pick<LocalStore, 'relOf'>, key: string, why: string): string {
  try {
    return store.relOf(key);
  } catch {
    throw refuse(why);
  }
}

/**
 * Null while the thread has no reply yet.
 */
function lastReplyId({ messages }: ChatThreadFile): string | null {
  return messages.findLast(({ role }) => role === 'assistant')?.id ?? null;
}

/**
 * Goes down depth first and yields files only; a folder without `children` adds nothing.
 */
function* filesBelow(nodes: readonly TreeNode[]): Generator<TreeNode> {
  for (const node of nodes) {
    if (node.type === 'file') yield node;
    else yield* filesBelow(node.children ?? []);
  }
}
