// Explainers' films and the shell's pages: which page is open, what is selected in it, and where a film goes.
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { MOTION_PREFIX } from '#shared/page/making/pending-block.ts';
import type { ExplainerOrder } from '#shared/service/explainers.ts';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { errorKey } from '../../create/runs/run-stages.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { pageState } from '../../editor/reports/page-state.ts';
import { folderBeside } from '../../generation/elements/follow-explainer.ts';
import { TURN_MS } from '../../generation/elements/follow-job.ts';
import { type InsertHost, insertVideo, videoInserts } from '../../motion/insert/insert-into-page.ts';
import { selectionText } from '../../motion/insert/labels.ts';
import { type InsertSheetHost, openInsertSheet } from '../../motion/insert/use-insert-sheet.tsx';
import { onPathMove } from '../files/path-moves.ts';
import { blockAwaiting } from '../open-page/changes/awaiting-block.ts';
import { mayEdit, openFile, openFileText } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { windowsBefore } from '../open-page/together/people-on-page.ts';
import { place } from '../place/place.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';

const EXPLAINER_CALL = 'motion.explainer';

/**
 * insertVideo gets this same object from the sheet, from an update and from a waiting block, so
 * what the shell says about the open page is answered in one place for the three ways in.
 */
export const insertHost: InsertHost = {
  openPage: (path) => handleOpenFilePath(path, { explicit: true, forceEditMode: true }),
  // Answers a path once three things hold: the editor frame is ready, its page has said that it
  // knows the insert command, and the shell isn't in preview. Otherwise it is null, as it is with
  // no file open.
  editedPage() {
    // Until then, what is known was said by the frame of the page before.
    const takesFilms =
      editorFrame()?.isReady && pageState.get().commands.has(CANVAS_COMMANDS.insertMotionVideo);
    return takesFilms && !place.get().previewMode ? (openFile.get()?.filePath ?? null) : null;
  },
  // False for a page that isn't the open one means that nothing is known against it here, not that
  // it may be changed.
  refusesChanges(path) {
    const file = openFile.get();
    return file?.filePath === path && !mayEdit(file);
  },
  // editedPage reads these three stores, so news from one of them can change its answer. The
  // listener hears of other changes too and has to ask again. The function given back ends the
  // three subscriptions together.
  onEditedPage(hear) {
    const ends = [pageState, openFile, place].map((store) => store.subscribe(hear));
    return () => {
      for (const end of ends) end();
    };
  },
  onPathMove,
  send: (action) => toEditorFrame('toolbar:action', action),
};

export const sheetHost: InsertSheetHost = {
  current() {
    const file = openFile.get();
    return file && { filePath: file.filePath, html: openFileText() };
  },
  selected() {
    const { selected } = pageState.get();
    return selected && { text: selectionText(selected), tag: selected.tagName, eleId: selected.veskaruneId };
  },
  // The page is the one open at the time of the click; with none open, the choice comes to
  // nothing.
  insertHere({ filePath: explainerPath, title = '' }, anchorEleId) {
    const pagePath = openFile.get()?.filePath;
    if (pagePath) insert({ pagePath, explainerPath, title, from: 'sheet' }, anchorEleId);
  },
  // placeNow is asked inside the callback, so the page's path is worked out when the order goes
  // ahead, not when it was wished for.
  makeOne: (about, hostPath, anchorEleId) =>
    withRealAccount('video', (placeNow) => void makeOne(about, placeNow(hostPath), anchorEleId)),
};

export function openSheet(): void {
  openInsertSheet(sheetHost);
}

/** A newer film of the same explainer takes the place of the selected one. */
export function updateEmbed(explainerPath: string, targetEleId: string, oldKey8: string): void {
  const pagePath = openFile.get()?.filePath;
  // A block that already has an insert under way is left to it: a second click would otherwise
  // start another one for the same element.
  if (!pagePath || videoInserts.get().some((one) => one.targetEleId === targetEleId)) return;
  void insertVideo(insertHost, { pagePath, explainerPath, title: '', from: 'update', targetEleId, oldKey8 });
}

export function insertForPlaceholder(explainerId: string): void {
  const pagePath = openFile.get()?.filePath;
  // The same explainer may be reported more than once while its insert is listed; the later
  // reports end here.
  if (!pagePath || videoInserts.get().some((one) => one.explainerId === explainerId)) return;
  // A function, not an id, so the block is looked for when the film is to go in. It gives
  // undefined if no block waits by then or if the block has no id.
  const anchor = () => blockAwaiting(MOTION_PREFIX + explainerId)?.getAttribute(ELEMENT_ID_ATTR) ?? undefined;
  // Nobody can tell here which window has asked, so none comes before the first.
  const turn = () => new Promise((resolve) => setTimeout(resolve, TURN_MS * Math.max(0, windowsBefore() - 1)));
  const wish = { pagePath, explainerPath: '', title: '', from: 'block', explainerId };
  void insertVideo(insertHost, { ...wish, anchor, turn });
}

async function makeOne(request: string, pagePath: string, anchorEleId: string | null): Promise<void> {
  // When the gate holds the call back, it has been handed the same call with the same words to run
  // later, so this run stops before anything is ordered.
  if (guardAiCall(EXPLAINER_CALL, () => void makeOne(request, pagePath, anchorEleId))) return;
  const order: ExplainerOrder = { request, folderPath: folderBeside(pagePath), lang: detectLocale() };
  try {
    // An order sent twice could start two films, so the request isn't repeated by itself; trying
    // again is left to the button in the notice below.
    const { id } = await ask('POST /motion/explainers', {}, { body: order, noRetry: true });
    // There is no file yet, hence the empty path: the film is known by the id from the answer.
    insert({ pagePath, explainerPath: '', title: '', from: 'make-one', explainerId: id }, anchorEleId);
  } catch (error) {
    // Object() makes this safe to take apart: for an error that is no ApiError it wraps false,
    // which has no `error` field, so the code is undefined and errorKey picks the words for that.
    const { error: code } = Object(error instanceof ApiError && error.data) as { error?: string };
    // The words have left the screen with the sheet: they wait here, as it may take minutes until another try works.
    const again = () => void makeOne(request, pagePath, anchorEleId);
    showToast(t(errorKey(code)), {
      kind: 'error',
      durationMs: Number.POSITIVE_INFINITY,
      action: { label: t('common.retry'), onClick: again },
    });
  }
}

/**
 * Spreading null adds nothing, so without an anchor the wish has no anchorEleId key at all, rather
 * than one that holds null.
 */
function insert(wish: Parameters<typeof insertVideo>[1], anchorEleId: string | null): void {
  void insertVideo(insertHost, { ...wish, ...(anchorEleId && { anchorEleId }) });
}
