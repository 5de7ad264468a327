// In Private Mode, something new is made on this computer. The dock tells of each step, and what was made opens.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { watchStop } from '../../ai-partner/element-edit/watch-stop.ts';
import { createLogger } from '../../core/log/logger.ts';
import { detectLocale, translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import type { PrivateMakeProgress, PrivateMakeRequest } from '../../generation/making/extension.ts';
import { makePrivately } from '../../generation/making/make-privately.ts';
import { type AiFolderRequest, aiFolderOverlay } from '../creating/create-panel.ts';
import { openResultInPreview } from '../creating/result-landing.ts';
import { displayNameOf } from '../files/item-name.ts';
import { pageMade } from '../files/new-page.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { addAILogEntry } from './activity-log.ts';
import { clearStatus, showBriefly } from './run-status.ts';
import { showFailure, showWorking } from './run-steps.ts';

/** By the format that the person has chosen. */
const OUTPUT: Readonly<Record<string, Pick<PrivateMakeRequest, 'outputType' | 'intent'>>> = {
  presentation: { outputType: 'presentation' },
  webpage: { outputType: 'webpage' },
  form: { outputType: 'webpage', intent: 'form' },
  image: { outputType: 'image' },
  audio: { outputType: 'audio' },
};
const DOCUMENT = { outputType: 'doc' };

const log = createLogger('private-create');

/** Settles when it is there, or when it is clear that it won't be; then the request can be sent again from the dock. */
export async function makeOnDevice(
  about: AiFolderRequest,
  prompt: string,
): Promise<'done' | 'stopped' | 'failed'> {
  showWorking(t('aiStatus.settingUp'), 2);
  const ending = new AbortController();
  const stop = watchStop();
  stop.onStop(() => ending.abort());
  const wanted = {
    ...{ ...DOCUMENT, ...OUTPUT[about.visualFormat ?? ''], request: prompt, title: about.title ?? '' },
    into: { kind: 'folder', path: about.folderPath } as const,
  };
  const deps = { wsSlug: activeWorkspace.get()?.slug ?? '', locale: detectLocale(), t, signal: ending.signal };
  const made = await makePrivately(wanted, deps, (progress) => {
    if (!stop.requested) showWorking(statusOf(progress), percentOf(progress));
  }).catch((error) => {
    if (!stop.requested) log.warn('[private-create] not made', String(error).slice(0, 120));
    return null;
  });
  stop.dispose();

  if (made && made !== 'blocked') {
    pageMade(made.path);
    void refreshTreeForPath(made.path);
    showBriefly(t('aiStatus.done'));
    const content = t('aiLog.created', { file: displayNameOf(made.path) });
    addAILogEntry({ type: 'result', source: 'panel', content });
    await (isHtmlName(made.path) ? openResultInPreview(made.path) : handleOpenFilePath(made.path));
    return 'done';
  }
  if (stop.requested) showBriefly(t('aiRecovery.stopped'));
  else if (made) clearStatus();
  else {
    const editRequest = () => aiFolderOverlay.set({ ...about, initialPrompt: prompt });
    showFailure({ kind: 'unknown', message: t('making.failed') }, { editRequest });
  }
  return stop.requested ? 'stopped' : 'failed';
}

function statusOf(progress: PrivateMakeProgress): string {
  const { step } = progress;
  if (step === 'writing') {
    const { section, done, total } = progress;
    return t('making.writing', { section, number: done + 1, total });
  }
  return t(`making.${step}`);
}

function percentOf(progress: PrivateMakeProgress): number {
  if ('done' in progress) return Math.round(14 + (80 * progress.done) / Math.max(1, progress.total));
  return { outline: 6, slides: 35, saving: 96 }[progress.step];
}
