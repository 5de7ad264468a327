// An AI edit of the pages of a folder, or one more page for it. People go on working meanwhile: nothing is written
// before the reply is whole and every change in it is known to fit.
import { DECLARED_FORM_ATTR, QUIZ_ATTR } from '#shared/documents/form-markup.ts';
import { isHtmlName, isInside, leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { AiRequest } from '#shared/service/generation.ts';
import { watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { createLogger } from '../../core/log/logger.ts';
import { aiErrorFix } from '../../core/service/ai-error.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { failureOf, hearReply, type RunFailure } from '../../create/ai-stream/hear-reply.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { cancelServerGenMarker } from '../../generation/persistence/generation-marker.ts';
import { editedPage, finishedFile, type ReplyFile, replyFiles } from '../../generation/replies/reply-files.ts';
import { streamReply } from '../creating/stream/streamed-pages.ts';
import { onPathMove, pathLater } from '../files/path-moves.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { followChangedFile } from '../open-page/changes/reload-page.ts';
import { addAILogEntry } from './activity-log.ts';
import { closedAtEnd } from './closed-at-end.ts';
import { followWithStep } from './edit-step.ts';
import { pagesUnder } from './folder-pages.ts';
import { type LandingFailure, landEdit, readWholePage } from './land-edit.ts';
import type { RunEnd } from './run-end.ts';
import { folderEditGen, showEnd, showEndBriefly } from './run-status.ts';
import { isAnotherRunning, showFailure, showWorking, unfinishedEnd } from './run-steps.ts';
import { tellFinished } from './tell-finished.ts';
import { holdWindow } from './window-leaves.ts';

export interface FolderEditOptions {
  editMode?: 'insert-page';
  newFileName?: string;
  materialIds?: string[];
}

/** An AI reads no more than this at once. */
const MOST_PAGES = 20;

const log = createLogger('ai-run');

export function aiWorkOnFolder(
  folderPath: string,
  prompt: string,
  options: FolderEditOptions = {},
): Promise<RunEnd> {
  return workOnFolder(folderPath, (place) => editFolder(place, prompt, options));
}

type Work = (place: { folderPath: string }) => Promise<Landed | 'stopped' | Unfinished>;

interface Unfinished extends RunFailure {
  /** Does what is left, when some of it is done: asked for once more, new pages would come a second time. */
  rest?: Work;
}

async function workOnFolder(folderPath: string, work: Work): Promise<RunEnd> {
  if (isAnotherRunning()) return unfinishedEnd('busy');
  const place = { folderPath };
  const folder = leafOf(folderPath);
  showWorking(t('aiStatus.workingIn', { name: folder }));
  folderEditGen.set({ folderPath, status: 'generating' });
  const outcome = await closedAtEnd<Awaited<ReturnType<Work>>>((atEnd) => {
    atEnd(followFolder(place));
    atEnd(holdWindow());
    return work(place);
  });
  if (outcome === 'stopped') {
    void cancelServerGenMarker(place.folderPath);
    showEnd('stopped');
    folderEditGen.set(null);
    addAILogEntry({
      type: 'system',
      source: 'folder-edit',
      content: t('aiLog.stoppedByUserFolder', { folder }),
    });
    return unfinishedEnd(outcome);
  }
  void refreshTreeForPath(place.folderPath);
  void followChangedFile();
  if ('count' in outcome) {
    showEndBriefly('done');
    folderEditGen.set(null);
    const content = t('aiLog.folderEdited', { folder, count: outcome.count });
    addAILogEntry({ type: 'result', source: 'folder-edit', content });
    if (outcome.openPath) tellFinished(outcome.openPath);
    return { outcome: 'done', openPath: outcome.openPath };
  }
  log.error('[workOnFolder] stream error', outcome.kind);
  const folderNow = pathLater(place.folderPath);
  const again = () => workOnFolder(folderNow(), outcome.rest ?? work);
  showFailure(outcome, aiErrorFix(outcome.kind) === 'again' ? { retry: () => void again() } : {});
  folderEditGen.set({ ...place, status: 'error' });
  return { ...unfinishedEnd(outcome), again };
}

/** A file that a run brings. It takes a free name; answers its path, or null. */
export async function addFile(folderPath: string, file: ReplyFile): Promise<string | null> {
  const wanted = `${folderPath}/${file.name}`;
  const content = finishedFile(file);
  const { path } = await createNamedFile(parentOf(wanted), leafOf(wanted), { content });
  if (path && HAS_QUIZ.test(content)) await collectApart(path, content);
  return path ?? null;
}

const HAS_QUIZ = new RegExp(`\\s(?:${QUIZ_ATTR}|${DECLARED_FORM_ATTR})\\s*=`, 'i');

/**
 * A new quiz gets a place for its answers. One that is made after the one of another page has got its own with the file, and no
 * second one.
 */
async function collectApart(pagePath: string, made: string): Promise<void> {
  const html = (await readWholePage(pagePath))?.text ?? made;
  const body = { html, pagePath, title: '' };
  const own = await ask('POST /capture-pages/wire', {}, { body, silent: true }).catch(() => null);
  if (own?.html && own.html !== html) await window.veskarune.writeFile(pagePath, own.html);
}

type Page = { name: string; html: string };

/** Somebody may rename the folder, or one above it, while the run goes on. Answers how to end it. */
function followFolder(place: { folderPath: string }): () => void {
  return onPathMove((oldPath, newPath) => {
    if (!isInside(place.folderPath, oldPath)) return;
    place.folderPath = newPath + place.folderPath.slice(oldPath.length);
    folderEditGen.update((shown) => shown && { ...shown, folderPath: place.folderPath });
  });
}

interface Landed {
  /** How many files were written. */
  count: number;
  /** The first new page, else the first that was changed. */
  openPath: string | null;
}

/** What is done already of an edit that is asked for once more. */
interface Begun {
  /** The paths of what is written. */
  written: string[];
  /** What only has to be written. */
  left: Landing[];
  /** Vyr is asked about these pages alone, and for no new ones. */
  pages: readonly string[];
}

function editFolder(
  place: { folderPath: string },
  prompt: string,
  options: FolderEditOptions,
  begun?: Begun,
): Promise<Landed | 'stopped' | Unfinished> {
  return closedAtEnd(async (atEnd) => {
    const stop = watchStop();
    atEnd(stop.dispose);
    const { folderPath } = place;
    const pages = await readPages(folderPath, options, begun?.pages);
    if (!Array.isArray(pages)) return stop.requested ? 'stopped' : pages;
    const { newFileName } = options;
    const request: AiRequest = {
      callId: 'chat.file-edit',
      messages: [{ role: 'user', content: prompt }],
      context: { ...options, pages, genTarget: { folderPath } },
    };
    // A page that is only to be added never takes the place of one that has its name.
    const changeable = pages.filter(({ name }) => name !== newFileName);
    const stream = streamReply({ folderPath }, changeable);
    atEnd((end) => stream.end(typeof end === 'object' && 'count' in end));
    const heard = await hearReply(request, stop, stream.hear);
    if ('failure' in heard) return heard.failure;
    if (heard.ending === 'stopped') return 'stopped';
    const files = replyFiles(heard.reply, newFileName ?? changeable[0]?.name ?? 'index.html').filter(
      ({ name }) => !begun || changeable.some((page) => page.name === name),
    );
    if (files.length === 0) return failureOf('parse', 'aiStatus.errorNoResponse');
    const landings = landingsOf(files, changeable);
    if (!Array.isArray(landings)) return landings;
    // The page that was to be added is there by then, or only has to be written.
    const askAnew: AskAnew = (there, so) => editFolder(there, prompt, { materialIds: options.materialIds }, so);
    return landAll(place, [...(begun?.left ?? []), ...landings], [...(begun?.written ?? [])], askAnew);
  });
}

/** Without `only`, all of them. */
async function readPages(
  folderPath: string,
  { editMode }: FolderEditOptions,
  only?: readonly string[],
): Promise<Page[] | RunFailure> {
  const found = await pagesUnder(folderPath);
  if (!Array.isArray(found)) return failureOf('network', 'aiStatus.readFolderFailed');
  const names = only ? found.filter((name) => only.includes(name)) : found;
  if (only && names.length === 0) return failureOf('network', 'aiStatus.readFileFailed');
  if (names.length > MOST_PAGES && editMode !== 'insert-page')
    return failureOf('tooLong', 'aiStatus.tooManyPages');
  const pages = await Promise.all(
    names
      .slice(0, MOST_PAGES)
      .map(async (name) => ({ name, html: (await readWholePage(`${folderPath}/${name}`))?.text })),
  );
  const areRead = pages.every((page): page is Page => page.html !== undefined);
  return areRead ? pages : failureOf('network', 'aiStatus.readFileFailed');
}

interface Landing {
  /** Of the file, below the folder. */
  name: string;
  /** Writes it, and answers its path. */
  land(folderPath: string): Promise<string | LandingFailure>;
}

/** What is new comes first. */
function landingsOf(files: ReplyFile[], pages: Page[]): Landing[] | RunFailure {
  const [added, changed]: Landing[][] = [[], []];
  for (const file of files) {
    const { name } = file;
    const base = pages.find((page) => page.name === name)?.html;
    if (base === undefined) {
      const land = async (folder: string) =>
        (await addFile(folder, file)) ?? failureOf('unknown', 'aiStatus.writeFailed');
      added!.push({ name, land });
      continue;
    }
    const edited = editedPage(base, file.content);
    if (edited === null) return failureOf('parse', 'aiStatus.errorCouldNotParse');
    const land = async (folder: string) => {
      const path = `${folder}/${name}`;
      let follow = async () => {};
      const failure = await landEdit(path, base, edited, (before, after) => {
        follow = () => followWithStep(path, { before, after });
      });
      await follow();
      return failure ?? path;
    };
    changed!.push({ name, land });
  }
  return [...added!, ...changed!];
}

type AskAnew = (place: { folderPath: string }, begun: Begun) => ReturnType<Work>;

/** `written` are the paths of what has been written before. */
async function landAll(
  place: { folderPath: string },
  landings: Landing[],
  written: string[],
  askAnew: AskAnew,
): ReturnType<Work> {
  const left: Landing[] = [];
  const pages: string[] = [];
  const failures: RunFailure[] = [];
  for (const landing of landings) {
    const end = await landing.land(place.folderPath);
    if (typeof end === 'string') {
      written.push(end);
      continue;
    }
    failures.push(end);
    if (end.isOutdated) pages.push(landing.name);
    else left.push(landing);
  }
  if (!failures[0]) return { count: written.length, openPath: written.find(isHtmlName) ?? null };
  if (written.length === 0) return failures[0];
  const rest: Work = (there) =>
    pages.length > 0 ? askAnew(there, { written, left, pages }) : landAll(there, left, written, askAnew);
  return { ...failures[0], rest };
}
