import type { GenMarker, GenTarget } from '#shared/service/generation.ts';
import { isElectron } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { classifyNetworkError } from '../../core/service/network-error.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

const log = createLogger('generation');

/** True when the service has written the generation; false when the caller must. */
export async function ensureGatedGenPersistence(
  callId: string,
  markerPath: string,
  genTarget: GenTarget,
  fullResponse: string,
): Promise<boolean> {
  if (!isElectron() && (await queryServerGenMarker(markerPath)).status === 'done') {
    if (log.isEnabled('debug')) {
      log.debug('[gen-persist] server already saved (marker done) — skipping client write');
    }
    return true;
  }
  const saved = await saveGeneratedViaServer(callId, genTarget, fullResponse);
  if (!saved?.success) {
    log.warn('[gen-persist] no gated persistence available — falling back to legacy client write');
    return false;
  }
  if (log.isEnabled('debug')) log.debug('[gen-persist] saved by the service', saved.written);
  return true;
}

export async function saveGeneratedViaServer(
  callId: string,
  genTarget: GenTarget,
  fullResponse: string,
): Promise<{ success: boolean; written: number } | null> {
  if (!fullResponse.trim()) return null;
  const given = { body: { callId, genTarget, fullResponse }, ...QUIETLY };
  const { success, written } = await fieldsOf(ask('POST /ai/gen/save', {}, given));
  return typeof success === 'boolean' ? { success, written: typeof written === 'number' ? written : 0 } : null;
}

/** The path is that of a page or, for a build of a folder, the folder's. */
export async function queryServerGenMarker(path: string): Promise<GenMarker> {
  return (await reachServerGenMarker(path)) ?? { status: null };
}

/** The same; null while the service can't be reached, and nothing is known. */
export async function reachServerGenMarker(path: string): Promise<GenMarker | null> {
  if (!path) return { status: null };
  const asked = ask('GET /ai/gen/marker', {}, { query: { filePath: path }, ...QUIETLY });
  const isReached = await asked.then(
    () => true,
    (failure) => !classifyNetworkError(failure).transient,
  );
  return isReached ? { status: null, ...(await fieldsOf(asked)) } : null;
}

/**
 * The service writes no more of this generation. Where it can't be told, the person hears that Vyr goes on, and may stop her
 * again: by itself, a late stop would end whatever is written there next.
 */
export async function cancelServerGenMarker(path: string): Promise<void> {
  if (!path) return;
  const given = { query: { filePath: path }, ...QUIETLY };
  const failure = await ask('DELETE /ai/gen/marker', {}, given).then(
    () => null,
    (error) => error,
  );
  if (!failure || !classifyNetworkError(failure).transient) return;
  showToast(t('aiStatus.stopNotSent'), {
    kind: 'warning',
    durationMs: Number.POSITIVE_INFINITY,
    action: { label: t('aiStatus.stop'), onClick: () => void cancelServerGenMarker(path) },
  });
}

/** True when the file holds anything but space. */
export async function fileExists(path: string): Promise<boolean> {
  if (!path) return false;
  const { content } = await fieldsOf(ask('GET /files/*', { rest: path }, QUIETLY));
  return typeof content === 'string' && content.trim() !== '';
}

export async function cancelCreateSessionTrace(createSessionId: string): Promise<void> {
  if (/^[0-9a-f]{6,64}$/i.test(createSessionId))
    await fieldsOf(ask('POST /ai/intake/cancel', {}, { body: { createSessionId }, ...QUIETLY }));
}

/** One try, which nobody hears of. */
export const QUIETLY = { credentials: 'include', noRetry: true, silent: true } as const;

/** None after a failure. */
export async function fieldsOf<Answer>(asked: Promise<Answer>): Promise<Partial<Answer>> {
  const answer = await asked.catch(() => null);
  return typeof answer === 'object' ? { ...answer } : {};
}
