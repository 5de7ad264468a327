// What the service knows of a generation, and how a finished one comes to be written exactly once. Nothing here fails:
// what can't be asked has a neutral answer.
import { encodeMediaPath } from '#shared/files/media-address.ts';
import type { GenMarker, GenTarget } from '#shared/service/generation.ts';
import { isElectron } from '../../core/host/host.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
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
  const { success, written } = await askQuietly('POST', '/ai/gen/save', { callId, genTarget, fullResponse });
  return typeof success === 'boolean' ? { success, written: typeof written === 'number' ? written : 0 } : null;
}

/** The path is that of a page or, for a build of a folder, the folder's. */
export async function queryServerGenMarker(path: string): Promise<GenMarker> {
  return { status: null, ...(path ? await askQuietly('GET', markerRoute(path)) : {}) };
}

/**
 * The service writes no more of this generation. Where it can't be told, the person hears that Vyr goes on, and may stop her
 * again: by itself, a late stop would end whatever is written there next.
 */
export async function cancelServerGenMarker(path: string): Promise<void> {
  if (!path) return;
  const options = { credentials: 'include', noRetry: true, silent: true } as const;
  const failure = await apiFetch('DELETE', markerRoute(path), undefined, options).then(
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
  const { content } = await askQuietly('GET', `/files/${encodeMediaPath(path)}`);
  return typeof content === 'string' && content.trim() !== '';
}

export async function cancelCreateSessionTrace(createSessionId: string): Promise<void> {
  if (/^[0-9a-f]{6,64}$/i.test(createSessionId))
    await askQuietly('POST', '/ai/intake/cancel', { createSessionId });
}

/** One try. The fields of the answer, and none after a failure. */
export async function askQuietly(
  method: string,
  path: string,
  body?: unknown,
): Promise<Record<string, unknown>> {
  const options = { credentials: 'include', noRetry: true, silent: true } as const;
  const answer = await apiFetch(method, path, body, options).catch(() => null);
  return typeof answer === 'object' ? { ...answer } : {};
}

function markerRoute(path: string): string {
  return `/ai/gen/marker?filePath=${encodeURIComponent(path)}`;
}
