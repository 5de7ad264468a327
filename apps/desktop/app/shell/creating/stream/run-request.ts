// What is asked of the service in Vyr's panel, as a run that is watched: something new in a folder, or a change of its pages.
import { OUTLINE_ONLY } from '#shared/service/generation.ts';
import { forgetRequest, keepMaterials } from '../../../create/composer/panel-requests.ts';
import { recordFlowAction } from '../../../create/run-log/run-log.ts';
import { discardStoppedBuild } from '../../ai-runs/build-place.ts';
import { aiCreateInFolder, type CreateOptions } from '../../ai-runs/create-in-folder.ts';
import { failedAiContext, takeFailedRun } from '../../ai-runs/failed-run.ts';
import type { RunEnd } from '../../ai-runs/run-end.ts';
import { aiRunning, clearStatus } from '../../ai-runs/run-status.ts';
import { aiWorkOnFolder } from '../../ai-runs/work-on-folder.ts';
import { pathLater } from '../../files/path-moves.ts';
import { askFileName } from '../ask-file-name.ts';
import { askScope } from '../ask-scope.ts';
import { type AiFolderRequest, aiFolderOverlay } from '../create-panel.ts';
import { designTold, takeAbandoned } from '../designs/design-gallery.ts';
import { endCreateFlow } from '../end-create-flow.ts';
import { rememberedBuild } from '../flow/flow-state.ts';
import { maybeNudgeGuestSignup } from '../sign-up-nudge.ts';
import { streamedPages } from './streamed-pages.ts';
import { watchRun } from './watched-run.ts';

/** Settles when the run has ended. True when it did what was asked. */
export async function runOnStream(
  about: AiFolderRequest,
  prompt: string,
  materialIds?: string[],
): Promise<boolean> {
  const isEdit = about.changesFolder === true;
  const run = {
    prompt,
    folder: isEdit ? about.folderPath : null,
    kind: 'page',
    materialIds,
    ...(about.cowrites && { toWrite: true }),
  };
  const folderNow = pathLater(about.folderPath);
  const aboutNow = () => ({ ...about, folderPath: folderNow() });
  const reword = () => giveBackRequest(aboutNow(), prompt, materialIds);
  const accessScope = isEdit ? undefined : await askScope(about.folderPath);
  // Another try has its page already.
  const isUnnamed = !isEdit && accessScope !== null && about.kit === undefined && !about.isNamed;
  const fileName = isUnnamed ? await askFileName(folderNow(), about.title || prompt) : undefined;
  if (accessScope === null || fileName === null) {
    reword();
    return false;
  }
  streamedPages.set([]);
  let again: RunEnd['again'];
  const outcome = await watchRun(run, { isEdit, reword }, async (isAgain) => {
    const work = isEdit
      ? change(() => again?.() ?? aiWorkOnFolder(folderNow(), about.aiPrompt ?? prompt, { materialIds }))
      : build(aboutNow(), prompt, { isAgain, materialIds, accessScope, fileName });
    const end = await work;
    if (!end) return null;
    again = end.again ?? again;
    if (end.outcome === 'stopped') recordFlowAction('stop');
    if (end.outcome === 'done') forgetRequest(aboutNow(), prompt);
    return end;
  });
  return outcome === 'done';
}

/** With what was attached to it. */
export function giveBackRequest(
  about: AiFolderRequest,
  prompt: string,
  materialIds: readonly string[] = [],
): void {
  endCreateFlow({ reason: 'reword' });
  takeFailedRun('reworded');
  keepMaterials(about, materialIds);
  aiFolderOverlay.set({ ...about, initialPrompt: prompt });
}

const FORMAT_LINE = '\n\nFormat: ';

/** The kind of page that a request was sent for, when that was known. */
export function formatIn(aiPrompt: string): string | undefined {
  const at = aiPrompt.lastIndexOf(FORMAT_LINE);
  return at < 0 ? undefined : aiPrompt.slice(at + FORMAT_LINE.length).trim();
}

/** Again, it goes on with what the last try has left. Null when it waits for a design, and the tray tells of it. */
export async function build(
  { folderPath, visualFormat, title, aiPrompt: asked, kit: given, cowrites }: AiFolderRequest,
  prompt: string,
  {
    isAgain,
    ...options
  }: { isAgain: boolean } & Pick<CreateOptions, 'materialIds' | 'accessScope' | 'fileName'>,
): Promise<RunEnd | null> {
  const before = isAgain ? takeFailedRun('rerun') : null;
  // After a reload only the last try knows the answers and the kind of page.
  const wish = (asked ?? prompt) + (cowrites ? `\n\n${OUTLINE_ONLY}` : '');
  const aiPrompt = before?.aiPrompt || wish + (visualFormat ? FORMAT_LINE + visualFormat : '');
  const kit = given === undefined && before ? designTold(before.folderPath) : given;
  const end = await aiCreateInFolder(before?.folderPath ?? folderPath, aiPrompt, prompt, {
    ...options,
    materialIds: options.materialIds ?? before?.materialIds,
    title,
    resume: before?.stopped,
    attempt: (before?.attemptCount ?? (given === undefined ? 0 : 1)) + 1,
    designedAs: visualFormat ?? formatIn(aiPrompt) ?? 'document',
    kit,
  });
  if (!end) {
    rememberedBuild.set(null);
    return null;
  }
  if (end.outcome === 'done') {
    maybeNudgeGuestSignup({ nudgeIfUnder: true });
    return end;
  }
  const failed = failedAiContext.get();
  if (failed && takeAbandoned(failed.folderPath)) {
    takeFailedRun('discarded');
    await discardStoppedBuild(failed.folderPath, true);
    return null;
  }
  return end;
}

async function change(work: () => Promise<RunEnd>): Promise<RunEnd> {
  const end = await work();
  // The stream says it. Another run may be at work by now.
  if (end.outcome !== 'done' && !aiRunning.get().active) clearStatus();
  return end;
}
