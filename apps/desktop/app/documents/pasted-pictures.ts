// Many sites keep their pictures from other pages. The ones that are pasted into the open page are fetched here, so that they can lie
// beside it: the page's own scripts must not have this door. They could ask here, too, so it takes a press, as a paste is one.
import { showToast } from '../core/kit/notices/notices.ts';
import { createLogger } from '../core/log/logger.ts';
import { ask } from '../core/service/ask.ts';
import { translateStandalone as t } from '../core/words/translate.ts';
import { editorFrame, type FrameTarget, sendToFrame } from '../editor/frame/frame-target.ts';
import { hasPressed } from '../editor/frame/pressed-in-page.ts';
import { onFrameReport } from '../editor/reports/frame-reports.ts';

const log = createLogger('PastedPictures');
/** It is long, and whoever pastes looks elsewhere. */
const READ_WITHIN_MS = 12_000;

/** Works until the function that it answers is called. */
export function installPastedPictures(filePath: () => string | null): () => void {
  const ends = [
    onFrameReport('picture:fetch', ({ address }) => void fetchPicture(filePath(), address)),
    onFrameReport('picture:left', () =>
      showToast(t('pasted.staysBehind'), { kind: 'warning', durationMs: READ_WITHIN_MS }),
    ),
  ];
  return () => {
    for (const end of ends) end();
  };
}

async function fetchPicture(pagePath: string | null, address: string): Promise<void> {
  // Another page may be open by the time that the picture comes.
  const frame = editorFrame();
  const wsSlug = pagePath?.split('/')[0];
  if (!wsSlug || !/^https?:/i.test(address) || !(await isPasting(frame))) return;
  try {
    const body = { wsSlug, url: address };
    const { data, mimeType } = await ask('POST /media/import-image-url', {}, { body, noRetry: true });
    const picture = new Blob([Uint8Array.fromBase64(data)], { type: mimeType });
    sendToFrame(frame, 'picture:fetched', { address, picture });
  } catch (error) {
    log.info('[pasted-picture] stays on its site', String(error).slice(0, 120));
  }
}

/** One paste can bring many pictures, and the page tries each by itself first: that takes longer than browsers count a press. */
const PASTE_MS = 60_000;
let pasting: { into: FrameTarget | null; until: number } | null = null;

async function isPasting(frame: FrameTarget | null): Promise<boolean> {
  if (pasting?.into === frame && performance.now() < pasting.until) return true;
  const until = performance.now() + PASTE_MS;
  if (!(await hasPressed())) return false;
  pasting = { into: frame, until };
  return true;
}
