// The two ways on from a page's answers: publishing the page, and making new pages of what an analysis has found.
import { leafOf, parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { track } from '../../core/analytics/track.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { filePathOfPage } from '../../drive/files/path-by-now.ts';
import { setIntake } from '../creating/flow/intake.ts';
import { mayAsk } from '../creating/may-ask.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { publishFolder, publishOneFile } from '../sharing/publish-doors.ts';
import { type ResponsesPage, responsesOverlay, responsesOverlayPage } from './responses-view.ts';

export const creatingFromInsights = createStore(false);

export async function onPublish(): Promise<void> {
  const path = responsesOverlayPage()?.filePath;
  responsesOverlay.close();
  if (!path) return;
  await handleOpenFilePath(path);
  if (segmentsOf(path).length > 2) publishFolder(parentOf(path), leafOf(path));
  else publishOneFile(path);
}

/** Shows the page as its readers see it, to answer it oneself. */
export async function onTryPage(): Promise<void> {
  const path = responsesOverlayPage()?.filePath;
  responsesOverlay.close();
  if (path) await handleOpenFilePath(path, { forcePreviewMode: true });
}

/** Opens the create intake on the page's folder, with the analysis to build on. */
export async function onCreatePages(grounding: string, { kind }: { kind?: string } = {}): Promise<void> {
  track('responses_pages_from_analysis', { properties: { groundingChars: grounding.length } });
  const page = responsesOverlayPage();
  if (creatingFromInsights.get() || !page || !grounding) return;
  creatingFromInsights.set(true);
  try {
    const path = await folderOf(page);
    if (!path) {
      showToast(t('responses.createPagesNoFolder'), { kind: 'error' });
      return;
    }
    if (!mayAsk('answers')) return;
    responsesOverlay.close();
    const seed = t(kind === 'assessment' ? 'responses.seedFromResults' : 'responses.seedFromAnswers');
    setIntake({
      prompt: seed,
      agentContext: { kind: 'folder-edit', path, aiPrompt: seed, responsesInsightsGrounding: grounding },
    });
  } finally {
    creatingFromInsights.set(false);
  }
}

async function folderOf({ id, filePath, folderPath }: ResponsesPage): Promise<string> {
  return parentOf(filePath ?? '') || folderPath || parentOf((await filePathOfPage(id).catch(() => null)) ?? '');
}
