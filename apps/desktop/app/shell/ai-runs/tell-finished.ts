// Says that a run has done what it was to do: over the page that was watched, and on the device of someone who has turned
// to something else.
import { translateStandalone as t } from '../../core/words/translate.ts';
import { notifyGenFinished } from '../../generation/notifications/finished.ts';
import { buildGenFocusUrl, deriveGenName } from '../../generation/notifications/focus-address.ts';
import { fileEditGen } from './run-status.ts';

export function tellFinished(filePath: string): void {
  fileEditGen.update((page) => (page?.filePath === filePath ? { ...page, isDone: true } : page));
  notifyGenFinished({
    title: t('genWait.readyTitle', { name: deriveGenName(filePath) ?? '' }),
    body: t('genWait.readyBody'),
    focusUrl: buildGenFocusUrl(filePath),
  });
}
