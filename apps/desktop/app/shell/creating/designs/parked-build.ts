// A build that stopped because nobody chose a design for it goes on: the request is sent again, with the design or without.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { knownRuns } from '../../../create/runs/read-runs.ts';
import { trayPhase } from '../../../create/tray/row-view.ts';
import { queryServerGenMarker } from '../../../generation/persistence/generation-marker.ts';
import { buildMaterials } from '../../ai-runs/build-materials.ts';
import { unfinishedBuilds, withBanner } from '../../ai-runs/build-place.ts';
import { readWholePage } from '../../ai-runs/land-edit.ts';
import { isAiGenPlaceholder } from '../../open-page/saving/generated-content.ts';
import { runOnStream } from '../stream/run-request.ts';

/** `runId`, where it is known, finds it also when its folder has got another name. */
export async function resumeParkedBuild(
  parkedAt: string,
  choice: KitChoice | null,
  runId?: string,
): Promise<void> {
  const runs = await knownRuns();
  if (!runs) return void showToast(t('aiError.network'), { kind: 'error' });
  const isMeant = (one: GenRun) => (runId ? one.id === runId : folderOf(one) === parkedAt);
  const run = runs.find((one) => trayPhase(one) === 'parked' && isMeant(one));
  if (!run?.filePath) return;
  const { filePath } = run;
  const folderPath = folderOf(run);
  const marker = await queryServerGenMarker(filePath);
  const prompt = run.originalPrompt ?? run.title ?? leafOf(folderPath);
  // Its page is there already. Where somebody has written in it since, it is theirs, and the build gets another one.
  const page = await readWholePage(filePath);
  unfinishedBuilds.delete(folderPath);
  if (page && isAiGenPlaceholder(withBanner(page.text)))
    unfinishedBuilds.set(folderPath, { folderPath, filePath, madeFolder: false, written: page.text });
  const about = { folderPath, title: run.title ?? undefined, aiPrompt: marker?.aiPrompt ?? prompt };
  await runOnStream({ ...about, kit: choice }, prompt, buildMaterials(folderPath));
}

function folderOf({ folderPath, filePath }: GenRun): string {
  return (folderPath ?? parentOf(filePath ?? '')).replace(/\/+$/, '');
}
