// Where a build writes: a page of its own, in a folder that it may have made for it. It never takes a page that was
// there before, and only what it has made itself can be discarded with it.

import { afterMove, isInside, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { fileNameFrom } from '#shared/files/file-name-from.ts';
import { stripAiStreamingBanner } from '#shared/page/hygiene/reply-leftovers.ts';
import { STREAMING_BANNER_ATTR } from '#shared/page/hygiene/streaming-banner.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { sentencesOf } from '#shared/text/sentences.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { draftMeaningfullyDiffers } from '../../drive/files/drafts/draft-difference.ts';
import { createNamedFile } from '../../drive/files/new-file.ts';
import { cleanIntentSummary } from '../../generation/persistence/intent-summary.ts';
import { createFlow, setFlow } from '../creating/flow/flow-state.ts';
import { handleDeleteItem } from '../files/delete-items.ts';
import { onPathGone, onPathMove } from '../files/path-moves.ts';
import { showCreated } from '../files/tree/show-change.ts';
import { buildMaterials, keepBuildMaterials } from './build-materials.ts';
import { keepClaimed, unbegunPlace } from './claimed-place.ts';
import { failedAiContext } from './failed-run.ts';
import { pagesUnder } from './folder-pages.ts';
import { readWholePage } from './land-edit.ts';

export interface BuildPlace {
  folderPath: string;
  filePath: string;
  /** The folder wasn't there before the build. */
  madeFolder: boolean;
  /** What the build has left in the page. */
  written: string;
  /** The other files that it has brought, by what the reply calls them: another try writes these once more. Each has a name in the folder. */
  others?: Map<string, { name: string; text: string }>;
}

/** The builds that have not come to their end, by their folder. */
export const unfinishedBuilds = new Map<string, BuildPlace>();

// What they have left may get another name before the person goes on with it, or discards it.
onPathMove((from, to) => {
  const moved = (path: string) => afterMove(path, from, to);
  for (const [folder, place] of [...unfinishedBuilds]) {
    const folderPath = moved(folder);
    unfinishedBuilds.delete(folder);
    unfinishedBuilds.set(folderPath, { ...place, folderPath, filePath: moved(place.filePath) });
    if (folderPath !== folder) keepBuildMaterials(folderPath, buildMaterials(folder));
  }
  const failed = failedAiContext.get();
  if (failed) failedAiContext.set({ ...failed, folderPath: moved(failed.folderPath) });
  changeOffered(moved);
  const { run } = createFlow.get();
  if (run?.folder && moved(run.folder) !== run.folder) setFlow({ run: { ...run, folder: moved(run.folder) } });
});
onPathGone((gone) => changeOffered((path) => (isInside(path, gone) ? null : path)));

/** The stream or the conversation still offers to open what its run has left. */
function changeOffered(change: (openPath: string) => string | null): void {
  const { done } = createFlow.get();
  const openPath = done?.openPath && change(done.openPath);
  if (done && openPath !== done.openPath) setFlow({ done: { ...done, openPath: openPath || null } });
}

/**
 * A page for a new build; null when none can be made. At the top of a workspace it gets a folder to itself. A build that
 * goes on keeps its page, unless somebody has written in that since.
 */
export async function claimPlace(
  folderPath: string,
  request: string,
  { goesOn = false, accessScope, fileName }: { goesOn?: boolean; accessScope?: string; fileName?: string } = {},
): Promise<BuildPlace | null> {
  // What an earlier build has left there is the person's, whatever becomes of this one.
  if (!goesOn) unfinishedBuilds.delete(folderPath);
  const earlier = unfinishedBuilds.get(folderPath);
  const left = earlier && (await readWholePage(earlier.filePath));
  const claim = (place: BuildPlace) => {
    unfinishedBuilds.set(place.folderPath, place);
    keepClaimed(place, folderPath, request);
    return place;
  };
  if (left && !draftMeaningfullyDiffers(left.text, earlier.written)) return claim(earlier);
  const unbegun = await unbegunPlace(folderPath, request);
  if (unbegun) return claim(unbegun);

  const title = titleFor(request);
  const folder = await folderFor(folderPath, title, accessScope);
  if (!folder) return null;
  const written = placeholderPage(title);
  const name = folder.hasPages ? (fileName ?? `${title}.html`) : 'index.html';
  const place = { folderPath: folder.path, madeFolder: folder.isNew, written };
  keepClaimed({ ...place, filePath: `${folder.path}/${name}` }, folderPath, request);
  const { path: filePath } = await createNamedFile(folder.path, name, { content: written });
  if (!filePath) return null;
  if (folder.isNew) showCreated(folder.path);
  showCreated(filePath);
  return claim({ ...place, filePath });
}

/**
 * Moves what the unfinished build of a folder has made to the trash. Pages that people have put there stay, and where somebody has
 * written in its own since, the person is asked first. `quiet`: nothing has been made that anybody would want back.
 */
export async function discardStoppedBuild(folderPath: string, quiet = false): Promise<void> {
  const place = unfinishedBuilds.get(folderPath);
  if (!place) return;
  unfinishedBuilds.delete(folderPath);
  const listed = place.madeFolder ? await window.veskarune.importFolder(folderPath).catch(() => null) : null;
  const isAlone = listed?.tree?.every(({ name }) => name === leafOf(place.filePath));
  // It can't be read while somebody's words in it can't be saved, either.
  const left = await readWholePage(place.filePath);
  const isUntouched = left !== null && !draftMeaningfullyDiffers(left.text, place.written);
  await handleDeleteItem(isAlone ? folderPath : place.filePath, { skipConfirm: isUntouched, quiet });
}

/** Whoever opens the page sees by this that it is still being written. */
export function withBanner(html: string): string {
  return html.replace(/<body\b[^>]*>/i, (body) => `${body}<div ${STREAMING_BANNER_ATTR} hidden></div>`);
}

export function isEmptyPage(html: string): boolean {
  return /<body\b[^>]*>\s*<\/body>/i.test(stripAiStreamingBanner(html));
}

const TITLE_WORDS = 8;
/** "Please write me a plan" and "I need a plan" ask for "A plan". */
const ASKING =
  /^(?:(?:please|hãy|(?:can|could) you|help me|let['’]?s|i(?: want|['’]?d like| need)(?: to)?) )*(?:(?:write|make|create|draft|build|generate|develop|prepare|set up|crea|crear|haz|hacer|diseña|tạo|tao) (?:me |us )?|(?:design|code|craft) (?:(?:me|us) |(?=(?:an?|the|my|our|some) )))?/iu;

/** Signs of Chinese and Japanese have no blank behind them. */
const CLAUSE_END = /[,;:!?](?:\s|$)|[。，、；：！？]/;

/** What is made is called so, as long as nobody says otherwise. */
export function titleFor(request: string): string {
  const [sentence = ''] = sentencesOf(cleanIntentSummary(request).replace(ASKING, ''));
  const [clause = ''] = sentence.replace(/\.$/, '').split(CLAUSE_END, 1);
  const name = fileNameFrom(clause.split(' ').slice(0, TITLE_WORDS).join(' ')) || t('untitled.document');
  return name.replace(/^./u, (first) => first.toUpperCase());
}

async function folderFor(
  path: string,
  title: string,
  accessScope: string | undefined,
): Promise<{ path: string; isNew: boolean; hasPages: boolean } | null> {
  const isWorkspace = !path.includes('/');
  const pages = isWorkspace ? 'missing' : await pagesUnder(path);
  if (pages !== 'missing') return pages && { path, isNew: false, hasPages: pages.length > 0 };
  const [parent, name] = isWorkspace ? [path, title] : [parentOf(path), leafOf(path)];
  const options = { ensureUnique: true, ...(isWorkspace && accessScope && { accessScope }) };
  const made = await window.veskarune.createFolder(parent, name, options).catch(() => null);
  return made?.folderPath ? { path: made.folderPath.replace(/\/+$/, ''), isNew: true, hasPages: false } : null;
}

function placeholderPage(title: string): string {
  const head = `<head>\n<meta charset="utf-8">\n<title>${escapeHtml(title)}</title>\n</head>`;
  return withBanner(`<!doctype html>\n<html>\n${head}\n<body></body>\n</html>\n`);
}
