// A page that shows collected data has two buttons for the shell: one opens the form that collects it, the other builds a new
// page from it.
import type { DashboardAction } from '#shared/frame/frame-channels.ts';
import { inPrivateMode } from '../../../core/ai/ai-routing.ts';
import { namedOverlay } from '../../../core/overlays/named-overlay.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { actOrTell } from '../../../core/service/use-action.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { forgetRequest } from '../../../create/composer/panel-requests.ts';
import { keepStreamRequest, recallStreamRequest } from '../../../create/composer/request-recall.ts';
import { filePathOfPage } from '../../../drive/files/path-by-now.ts';
import { thisOpening } from '../../../editor/frame/page-opening.ts';
import { handleOpenFilePath } from '../../open-page/open-file-path.ts';
import { composerCreate, intakeAsksWorkspace } from '../composer-create.ts';
import { noteCreateEntry } from '../flow/create-entry.ts';
import { setIntake } from '../flow/intake.ts';
import { mayAsk } from '../may-ask.ts';

/** The dataset that the person is about to describe a page for. `summary` is what its page says of it. */
export interface DataToBuildFrom {
  publicId: string;
  summary: string;
}

export const buildFromData = namedOverlay<DataToBuildFrom>('buildFromData');

/** Where a request about it waits in the tab. */
export function placeOfData({ publicId }: Pick<DataToBuildFrom, 'publicId'>): string {
  return `data:${publicId}`;
}

/** Longer than any summary of a page that means well. */
const MOST_SUMMARY = 8000;

export function hearDashboard({ action, publicId, summary = '' }: DashboardAction): void {
  if (action === 'open-source-form') void openSourceForm(publicId);
  else buildFromData.open({ publicId, summary: summary.slice(0, MOST_SUMMARY) });
}

/** The person has said what to build from the dataset. */
export function onGenerate(typedPrompt: string, liveData: string): void {
  const dataset = buildFromData.get();
  if (!dataset || !(inPrivateMode() || mayAsk('data'))) return;
  buildFromData.close();
  // The chat reads nothing but the words.
  if (inPrivateMode()) {
    forgetRequest(placeOfData(dataset), typedPrompt);
    composerCreate([typedPrompt, liveData].filter(Boolean).join('\n\n'));
    return;
  }
  // Whoever leaves the questions finds it in the composer, unless another request waits there.
  if (!recallStreamRequest()) keepStreamRequest({ text: typedPrompt });
  noteCreateEntry();
  setIntake({
    dataGrounding: { publicId: dataset.publicId, liveData },
    asksWorkspace: intakeAsksWorkspace(),
    prompt: typedPrompt,
  });
}

async function openSourceForm(publicId: string): Promise<void> {
  const page = thisOpening();
  const open = async (): Promise<void> => {
    const route = `/pages/by-public-id/${encodeURIComponent(publicId)}`;
    const found = await apiFetch<{ id?: string } | null>('GET', route, undefined, { silent: true });
    const path = found?.id ? await filePathOfPage(found.id) : null;
    if (!path) throw new Error('the page has no path');
    if (page.isOpen()) await handleOpenFilePath(path);
  };
  await actOrTell('source-form', open, t('datasetOverlay.errOpen'));
}
