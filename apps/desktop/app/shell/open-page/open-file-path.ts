// The one way to open a page: what was open before is saved, the page is read, its draft is offered, and only then
// does it come on screen. Whoever asks last gets their page. A file that is no page goes to the viewer.
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { pushAddress, replaceAddress } from '../../core/address/address-bar.ts';
import { itemAddress } from '../../core/address/workspace-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { mayLeave } from '../../core/overlays/leave-question.ts';
import { pause } from '../../core/pause.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { createStore } from '../../core/store.ts';
import { activeWorkspace, allWorkspaces, type WorkspaceRole } from '../../core/workspace/active-workspace.ts';
import { listDrafts, readDraft } from '../../drive/files/drafts/page-draft.ts';
import { stampLastOpened } from '../../drive/places/last-opened.ts';
import { takePrefetched } from '../../drive/tree/rules/file-prefetch.ts';
import { probeFile } from '../../drive/viewer/probe-file.ts';
import { dropPageAhead, takeKeysAhead, takeTextAhead } from '../../editor/frame/page-ahead.ts';
import { hearPressesBeside } from '../../editor/view/pressed-beside.ts';
import { placesNow } from '../files/moved-meanwhile.ts';
import { onceMoved, pathLater } from '../files/path-moves.ts';
import { NOWHERE, place } from '../place/place.ts';
import { bringFormerDrafts } from '../workspaces/former-addresses.ts';
import { closeOpenFile } from './close-page.ts';
import { type LivePage, setLivePage } from './live-page.ts';
import { mayEdit, type OpenFile, openFile, pageInTheMaking } from './open-file.ts';
import { beginPageWork } from './page-work.ts';
import { openProblem, problemKind } from './problem/open-problem.ts';
import { isBeingWritten } from './saving/generated-content.ts';
import { forgetRetry } from './saving/retry-save.ts';
import { writesEnded } from './saving/write-page.ts';
import { dropLetters, keepLettersForOpening } from './written-ahead.ts';

export interface OpenOptions {
  /** The person asked for this very file: what they type from now on is meant for it. */
  explicit?: boolean;
  /** It is the page that was on its way, at its new place: what was typed for it waits on. */
  isSamePage?: boolean;
  forceEditMode?: boolean;
  /** Show it as a reader sees it, also when it could be edited. */
  forcePreviewMode?: boolean;
  /** Show it alone, in the full-screen preview. */
  fullscreenPreview?: boolean;
  skipDefaultMode?: boolean;
  /** Don't look for a generation to resume. */
  skipResumeCheck?: boolean;
  /** The address names the page already: the person came by it. */
  keepAddress?: boolean;
  /** The address by which a link has named the page, with its query and the place in it. */
  at?: string;
}

/** The state of the viewer's history entry. */
export interface ViewerEntry {
  filePath: string;
  /** The address that the viewer was opened from. */
  viewerFrom?: string;
}

/** The page that is on its way to the screen. */
export const openingPath = createStore<string | null>(null);

const log = createLogger('open-page');
let lastRequest = 0;
let lastWish = 0;

/**
 * For what has to be looked up before it can open: call it at the press. What it answers tells whether the person has asked for
 * nothing else since. A page that is on its way comes all the same, should this come to nothing.
 */
export function wishToOpen(): () => boolean {
  const wish = ++lastWish;
  return () => wish === lastWish;
}

/** Settles when the page is open, or when it is known why not. */
export async function handleOpenFilePath(filePath: string, options: OpenOptions = {}): Promise<void> {
  lastWish++;
  const request = ++lastRequest;
  const isLatest = () => request === lastRequest;
  if (place.get().viewedFile !== filePath && !(await mayLeave())) {
    if (!openingPath.get()) dropLetters();
    return;
  }
  if (!isLatest()) return;
  if (!isHtmlName(filePath)) return viewFile(filePath, options, isLatest);
  openingPath.set(filePath);
  const pathNow = pathLater(filePath);
  if (options.explicit && !options.forcePreviewMode) keepLettersForOpening(filePath, takeKeysAhead(filePath));
  else if (!options.isSamePage) {
    dropLetters();
    hearPressesBeside();
  }
  try {
    await closeOpenFile();
    // The page that was left may be this one: its last words must be in the file before it is read.
    await writesEnded(filePath);
    // A save that failed late may have left its draft at the old address of the workspace.
    await bringFormerDrafts(allWorkspaces.get());
    await bringDrafts(filePath);
    if (!isLatest()) return;
    forgetRetry();
    writeAddress(filePath, options);
    const [opened, { openPageCopy }] = await Promise.all([
      readPage(filePath, options, isLatest, pathNow),
      import('./changes/page-copy.ts'),
      beginPageWork(),
    ]);
    if (!isLatest() || !opened) return;
    // Others may have moved it while it was read.
    if (pathNow() !== filePath) await openWhereItIs(filePath, undefined, options, isLatest, pathNow);
    else show(opened, openPageCopy(opened.file, opened.revision), options);
  } finally {
    if (isLatest()) {
      openingPath.set(null);
      if (!openFile.get() || place.get().previewMode) dropLetters();
    }
  }
}

/** What was typed in a page or text that has another name by now is offered there. Whoever looks at pictures waits for no page's drafts. */
async function bringDrafts(opening: string): Promise<void> {
  const isOfKind = (path: string) => isHtmlName(path) === isHtmlName(opening);
  if (!listDrafts().some(({ pageId, filePath }) => pageId && isOfKind(filePath))) return;
  // Without a connection, what looks for them may not be on this device: that keeps nothing from opening, or from saying why not.
  const looking = await import('./saving/moved-drafts.ts').catch(() => null);
  if (looking) await Promise.race([looking.bringMovedDrafts(), pause(looking.PATIENCE_MS)]);
}

/** The viewer reads the file itself; one that isn't there is told of as a page would be. */
async function viewFile(filePath: string, options: OpenOptions, isLatest: () => boolean): Promise<void> {
  if (openingPath.get()) dropLetters();
  await closeOpenFile();
  await bringDrafts(filePath);
  if (!isLatest()) return;
  openingPath.set(null);
  forgetRetry();
  const viewerFrom = location.pathname + location.search;
  writeAddress(filePath, options);
  if (location.pathname + location.search !== viewerFrom) {
    replaceAddress(location.href, { filePath, viewerFrom } satisfies ViewerEntry);
  }
  place.set({ ...NOWHERE, selection: { kind: 'file', path: filePath }, viewedFile: filePath });
  const { status } = await probeFile(filePath);
  if (!CANNOT_BE_HAD.includes(status)) stampLastOpened(filePath);
  else if (isLatest()) await openWhereItIs(filePath, status, options, isLatest);
}

/** A link may name a page that has another name or place since, or is just getting it: it opens there. Others fail. */
async function openWhereItIs(
  filePath: string,
  status: number | undefined,
  options: OpenOptions,
  isLatest: () => boolean,
  pathNow = pathLater(filePath),
): Promise<null> {
  const { search, hash } = location;
  const mayHaveMoved = MAY_HAVE_MOVED.includes(status ?? 0);
  const moved = mayHaveMoved ? await onceMoved(pathNow) : pathNow();
  const now = moved === filePath ? mayHaveMoved && (await placesNow([filePath]))[filePath] : moved;
  const workspace = activeWorkspace.get();
  if (!isLatest()) return null;
  if (!now || !workspace) return fail(filePath, status);
  dropPageAhead();
  const entry = isHtmlName(now) ? history.state : { ...history.state, filePath: now };
  replaceAddress(itemAddress(workspace, now, search + hash), entry);
  await handleOpenFilePath(now, { ...options, explicit: false, isSamePage: true, keepAddress: true });
  return null;
}

/** What was shared with somebody is closed to them at its old place. */
const MAY_HAVE_MOVED = [403, 404];

const CANNOT_BE_HAD = [0, 401, 403, 404];

/** Another place comes on screen: a page that is still on its way must not take it back. */
export function stopOpening(): void {
  lastRequest++;
  lastWish++;
  if (openingPath.get()) dropLetters();
  openingPath.set(null);
  dropPageAhead();
}

interface OpenedPage {
  file: OpenFile;
  revision: string | null;
  /** A draft that could not be given back to the file: the page goes on from it. */
  draft: string | null;
}

async function readPage(
  filePath: string,
  options: OpenOptions,
  isLatest: () => boolean,
  pathNow: () => string,
): Promise<OpenedPage | null> {
  const fetchedAhead = (await takeTextAhead(filePath)) ?? (await takePrefetched(filePath));
  let answer: ReadAnswer = fetchedAhead ? { success: true, ...fetchedAhead } : await read(filePath);
  // Whoever has gone on to another place isn't called back.
  if (!isLatest()) return null;
  if (!answer.success || typeof answer.content !== 'string')
    return openWhereItIs(filePath, answer.status, options, isLatest, pathNow);
  const kept = readDraft(filePath) ? await import('./saving/kept-draft.ts') : null;
  const asked = { ...answer, content: answer.content };
  const outcome = kept && (await kept.settleKeptDraft(filePath, asked));
  if (outcome) {
    dropPageAhead();
    const now = await read(filePath);
    // Of several drafts, the file may hold some before one can't be given back.
    if (now.success || outcome.kind !== 'failed') answer = now;
  }
  if (!isLatest()) return null;
  if (!answer.success || typeof answer.content !== 'string') return fail(filePath, answer.status);
  const { content, permissions = {}, effectiveRole = null } = answer;
  return {
    file: {
      opening: lastRequest,
      openedAt: Date.now(),
      filePath,
      fileName: leafOf(filePath),
      content,
      isDirty: false,
      permissions: permissions as Record<string, boolean>,
      effectiveRole: effectiveRole as WorkspaceRole | null,
      isSystemGenerated: answer.isSystemGenerated === true,
      isByOthers: answer.isByOthers === true,
    },
    revision: answer.revision ?? null,
    draft: kept && outcome?.kind === 'failed' ? kept.textToGoOnFrom(filePath, content) : null,
  };
}

function show({ file, draft }: OpenedPage, page: LivePage, options: OpenOptions): void {
  const { fullscreenPreview = false } = options;
  setLivePage(page);
  openFile.set({ ...file, at: options.at });
  place.set({
    ...NOWHERE,
    selection: { kind: 'file', path: file.filePath },
    previewMode: options.forcePreviewMode === true || fullscreenPreview || !mayEdit(file),
    fullscreenPreview,
  });
  if (draft !== null) page.continueFrom(draft);
  if (!options.skipResumeCheck && isBeingWritten(file.content)) {
    pageInTheMaking.set(file);
  }
}

function fail(filePath: string, status?: number): null {
  log.warn('[open-page] could not be opened', status ?? 0);
  dropPageAhead();
  openProblem.set({ kind: problemKind(status), filePath, fileName: leafOf(filePath) });
  place.set({ ...NOWHERE, selection: { kind: 'file', path: filePath } });
  return null;
}

function writeAddress(filePath: string, { keepAddress }: OpenOptions): void {
  const workspace = activeWorkspace.get();
  if (workspace && !keepAddress) pushAddress(itemAddress(workspace, filePath));
}

type ReadAnswer = Awaited<ReturnType<typeof window.veskarune.readFile>> & {
  statusCode?: number;
  thumbnailUrl?: string;
  isSystemGenerated?: boolean;
  isByOthers?: boolean;
};

async function read(filePath: string): Promise<ReadAnswer> {
  try {
    const answer: ReadAnswer = await window.veskarune.readFile(filePath);
    return { ...answer, status: answer.status ?? answer.statusCode };
  } catch (error) {
    return { success: false, status: statusOf(error) };
  }
}
