// The way of the open page out of the program, for everybody who can read it.
import type { ExportFormat } from '#shared/exports/export-format.ts';
import type { LeftOut } from '#shared/exports/export-route.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { leadToScreen } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { pause } from '../../core/pause.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { chooseExportFormat } from '../../exports/chooser/choose-format.ts';
import { offeredFormats } from '../../exports/chooser/format-options.ts';
import { downloadPageExport } from '../../exports/download-export.ts';
import { lacksOf } from '../../exports/lacks-of.ts';
import { showsSuggestions } from '../../exports/open-suggestions.ts';
import { followChangedFile } from '../open-page/changes/reload-page.ts';
import { openFile, openFileText } from '../open-page/open-file.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { mayPublishFile, publishOneFile, publishOverlay, rootPublishFile } from './publish-doors.ts';
import { publishedUrlOf } from './published-link.ts';

const log = createLogger('export');

/** `shownTab` counts the tabs of a sheet: CSV holds one table only. Whoever wants to print has the format `chosen`. */
export function exportOpenPage(shownTab?: number, chosen?: ExportFormat): void {
  if (isLocalContext()) void chooseAndExport(shownTab, chosen);
  else withRealAccount('export', () => void chooseAndExport(shownTab, chosen));
}

async function chooseAndExport(shownTab?: number, chosen?: ExportFormat): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath) return;
  await leadToScreen(typingInHand());
  const html = openFileText();
  const mayPublish = mayPublishFile(openFile.get());
  // It is asked while the person chooses.
  const liveUrl = isLocalContext() ? Promise.resolve(null) : publishedUrlOf(filePath).catch(() => null);
  let done: { fileName: string; leftOut: LeftOut } | undefined;
  try {
    const format = await chooseExportFormat({
      ...offeredFormats(pageKindOfHtml(html), t),
      ...(chosen && { chosen }),
      noteOn: (format) => (showsSuggestions(html, format) ? t('export.openSuggestions') : null),
      async canCarryQr(format) {
        const isAsked = !isLocalContext() && (format === 'pdf' || format === 'docx');
        return isAsked && ((await liveUrl) !== null || (publishOverlay.hasScreen() && mayPublish));
      },
      publishForQr: async () => (await liveUrl) ?? publishedByPerson(filePath),
      async run(format, extras) {
        const latest = await withSavedChanges(filePath, html);
        done = await downloadPageExport({
          filePath,
          format,
          ...extras,
          html: format === 'csv' && shownTab !== undefined ? withOneTab(latest, shownTab) : latest,
          fileName: leafOf(filePath),
          workspaceId: activeWorkspace.get()?.id,
        });
      },
    });
    if (format && done) tellOf(done);
  } catch (error) {
    const message = error instanceof Error && error.message;
    showToast(message || t('export.progress.failedTitle'), { kind: 'error', code: 'export_failed' });
  }
}

/**
 * What was typed last may still be in the page's frame. The file shows it also when it can't be saved, and nobody waits
 * for that.
 */
function typingInHand(): Promise<void> {
  return new Promise((resolve) => {
    flushPendingSave({ afterRead: resolve })
      .catch((error) => log.warn('[export] not saved before', error))
      .finally(resolve);
  });
}

/**
 * Another window or program may have changed the file since this window has read it. A file that is out of reach holds nobody up: then
 * the page leaves as it is here.
 */
async function withSavedChanges(filePath: string, html: string): Promise<string> {
  const followed = flushPendingSave()
    .then(followChangedFile)
    .catch((error) => log.warn('[export] file not followed', error));
  await Promise.race([followed, pause(FOLLOWED_WITHIN_MS)]);
  return openFile.get()?.filePath === filePath ? openFileText() : html;
}

const FOLLOWED_WITHIN_MS = 5000;

/** Opens the screen that publishes. What the person does there is theirs to decide. */
async function publishedByPerson(filePath: string): Promise<string | null> {
  if (!publishOneFile(filePath)) return null;
  await new Promise<void>((resolve) => {
    const off = openOverlays.subscribe(() => {
      if (publishOverlay.get() || rootPublishFile.get()) return;
      off();
      resolve();
    });
  });
  return publishedUrlOf(filePath);
}

function tellOf({ fileName, leftOut }: { fileName: string; leftOut: LeftOut }): void {
  const lacks = lacksOf(leftOut);
  const isWhole = !lacksOf({ ...leftOut, forms: 0 });
  if (!lacks) showToast(t('export.saved', { name: fileName }), { kind: 'success' });
  else if (isWhole) showToast(t('export.savedUnsent', { name: fileName }), { kind: 'warning' });
  else showToast(t('export.savedInPart', { name: fileName, lacks }), { kind: 'warning' });
}

function withOneTab(html: string, shown: number): string {
  const page = parsePage(html);
  for (const [at, tab] of page.querySelectorAll('[data-lx-sheet-tab]').entries())
    tab.toggleAttribute('hidden', at !== shown);
  return page.documentElement.outerHTML;
}
