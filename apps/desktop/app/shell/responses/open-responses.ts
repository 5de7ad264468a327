// The ways to the answers that people have given: of the open page, of a page or folder in the drive, of the workspace.
// One opening runs at a time; a second wish meanwhile is dropped. Whoever has gone on to something else isn't called back.
import { leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { openFile } from '../open-page/open-file.ts';
import { wishToOpen } from '../open-page/open-file-path.ts';
import { place } from '../place/place.ts';
import { resolveFolder, type ServiceFolder } from '../sharing/folder-facts.ts';
import { noteAnswered, pageHasSubmittedData } from './answered-page.ts';
import { type AnsweredFolder, checkCollectedDataNow, ensureDataset } from './collected-data.ts';
import {
  openResponsesForPage,
  openWorkspaceResponses,
  type ResponsesEmpty,
  responsesOverlay,
  showResponses,
} from './responses-view.ts';
import { canAskService, findSourcePage, isDataView, type SourcePageRef } from './source-page.ts';

export const responsesOpening = createStore(false);

const log = createLogger('responses');

/** The answers of the open page. With `emptyMessage`, a page without any only says that. */
export async function openResponsesView({ requireResponses = false, emptyMessage = '' } = {}): Promise<void> {
  const file = openFile.get();
  if (!file) return;
  const path = file.filePath;
  if (isLocalContext()) return openLocalResponses(path);
  await alone('pill', async (isWanted) => {
    if (requireResponses || !pageHasSubmittedData()) {
      if (!(await hasAnswers(path, isWanted, emptyMessage))) return;
      noteAnswered(file.opening);
    }
    void ensureDataset(path);
    const page = await findPage(path, isWanted);
    if (page) showPage(page, path);
  });
}

export async function openResponsesFromTree(path: string): Promise<void> {
  if (!path || isDataView(path)) return;
  if (isLocalContext()) return openLocalResponses(path);
  if (!canAskService()) return;
  await alone('tree', async (isWanted) => {
    const page = await findPage(path, isWanted);
    if (page && (await hasAnswers(path, isWanted))) showPage(page, path);
  });
}

export async function openResponsesForFolder(folderPath: string, name?: string): Promise<void> {
  // A page that somebody shares lies in another workspace than the one around it.
  const [slug] = segmentsOf(folderPath);
  const workspace = allWorkspaces.get().find((one) => one.slug === slug) ?? activeWorkspace.get();
  if (!folderPath || !workspace) return;
  if (isLocalContext()) {
    showResponses({ type: 'folder', id: folderPath, folderPath, name: name ?? leafOf(folderPath) });
    return;
  }
  await alone('folder', async (isWanted) => {
    const folder = await resolveFolder(workspace.id, folderPath);
    if (!isWanted()) return;
    if (folder) showFolder(folder, folderPath, name);
    else showToast(t('responses.folderResolveFailed'), { kind: 'error' });
  });
}

/** The answers of whatever is in front of the person. */
export async function onViewData(): Promise<void> {
  const { folderHubPath, mainPageOpen, selectedFolderPath } = place.get();
  if (openFile.get()) await openResponsesView({ requireResponses: true });
  else if (folderHubPath) await openResponsesForFolder(folderHubPath);
  else if (mainPageOpen && activeWorkspace.get()) openWorkspaceResponses();
  else if (selectedFolderPath) await openResponsesForFolder(selectedFolderPath);
}

/** What opens the answers of the folder that the person is in; none at the top of a workspace. */
export function onViewDataFolder(): (() => Promise<void>) | undefined {
  const { folderHubPath, selectedFolderPath } = place.get();
  const page = openFile.get()?.filePath;
  // Whoever looks into folders beside an open page is still in the page's own.
  const folder = page ? parentOf(page) : folderHubPath || selectedFolderPath || '';
  return folder.includes('/') ? () => openResponsesForFolder(folder) : undefined;
}

const FAILED = {
  pill: '[responses] open from pill failed',
  tree: '[responses] open from tree failed',
  folder: '[responses] open folder failed',
};

type IsWanted = () => boolean;

let isLastWanted: IsWanted = () => false;

async function alone(door: keyof typeof FAILED, open: (isWanted: IsWanted) => Promise<void>): Promise<void> {
  if (responsesOpening.get() && isLastWanted()) return;
  const isWanted = wishToOpen();
  isLastWanted = isWanted;
  responsesOpening.set(true);
  try {
    await open(isWanted);
  } catch (error) {
    log.error(FAILED[door], errText(error, 'no reason given').slice(0, 120));
    if (isWanted()) showToast(t('responses.openFailed'), { kind: 'error' });
  } finally {
    if (isLastWanted === isWanted) responsesOpening.set(false);
  }
}

/** This computer's own answers need no check: they are at hand. */
function openLocalResponses(path: string): Promise<void> {
  return alone('tree', async (isWanted) => {
    const page = await findPage(path, isWanted);
    if (page) showPage(page, path);
  });
}

/** When it answers false, the person has been shown what there is instead. */
async function hasAnswers(filePath: string, isWanted: IsWanted, emptyMessage = ''): Promise<boolean> {
  const check = await checkCollectedDataNow(filePath, { withFolderFallback: true });
  if (!isWanted()) return false;
  if (check.hasData) return true;
  const showEmpty = (responsesEmpty: ResponsesEmpty): void =>
    showResponses({ type: 'empty', responsesEmpty, filePath });
  if (check.denied) showEmpty('no-access');
  else if (!check.ok) showToast(t('responses.checkFailed'), { kind: 'error' });
  else if (emptyMessage) showToast(emptyMessage, { kind: 'info' });
  else if (check.folder) escalateToFolderResponses(check.folder, filePath);
  else showEmpty(check.canCollect ? 'no-answers' : 'no-form');
  return false;
}

async function findPage(path: string, isWanted: IsWanted): Promise<SourcePageRef | null> {
  const page = await findSourcePage(path);
  if (!isWanted()) return null;
  if (!page) showToast(t('responses.noneFound'), { kind: 'info' });
  return page;
}

function showPage(page: { id: string }, path: string): void {
  if (responsesOverlay.hasScreen()) openResponsesForPage(page, path);
  else showToast(t('responses.openFailed'), { kind: 'error' });
}

/** The page has no answers, but others in its folder have. */
function escalateToFolderResponses(folder: AnsweredFolder, pagePath: string): void {
  showFolder(folder, parentOf(pagePath), folder.name);
}

function showFolder({ id, publicId }: ServiceFolder, folderPath: string, name?: string): void {
  showResponses({ type: 'folder', id: String(publicId || id), folderPath, name });
}
