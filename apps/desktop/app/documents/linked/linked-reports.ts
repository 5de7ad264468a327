// What the linked values of the open page tell the shell: which of them changed, and which translation has to follow.
import type { LinkSyncRequest } from '#shared/documents/intelligence/routes.ts';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { aiCallBlocked } from '../../core/ai/ai-gate.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { editorFrame, sendToFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { noteLinkedChange } from '../../editor/reports/linked-changes.ts';

/** Works until the function that it answers is called. */
export function installLinkedReports(filePath: () => string | null): () => void {
  const ends = [
    onFrameReport('linked:changed', (change) => noteLinkedChange(filePath() ?? '', change)),
    onFrameReport('linked:sync', (request) => void translate(filePath(), request)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

const CALL_ID = 'page-intelligence.link-sync';
const log = createLogger('linked');
const TIMEOUT_MS = 60_000;

/** Without an answer the translation stays as it is, and nobody needs to hear of it. */
async function translate(
  pagePath: string | null,
  { req, from, to }: FrameToHost['linked:sync'],
): Promise<void> {
  // Another page may be open by the time that the answer comes.
  const frame = editorFrame();
  let text: string | undefined;
  if (pagePath && !aiCallBlocked(CALL_ID)) {
    const body: LinkSyncRequest = { pagePath, mode: 'block', from, to };
    const options = { credentials: 'include', timeoutMs: TIMEOUT_MS, noRetry: true, silent: true } as const;
    try {
      const { aiFetchBackground: fetcher } = await import('../../core/ai/ai-fetch.ts');
      const answer = await ask('POST /ai/page-intelligence/link-sync', {}, { body, fetcher, ...options });
      text = answer?.text;
    } catch (error) {
      log.warn('[linked] sync failed', String(error).slice(0, 120));
    }
  }
  sendToFrame(frame, 'linked:synced', { req, ...(typeof text === 'string' && { text }) });
}
