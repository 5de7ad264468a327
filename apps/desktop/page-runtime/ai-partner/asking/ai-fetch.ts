/** Every request of the autocomplete. In Private Mode the person is told once in a while why nothing comes. */
import { AiUnavailableError } from '#shared/device-ai/ai-unavailable.ts';
import { AHEAD_HEADER, type WRITER_ROUTES } from '#shared/page/making/writer-ask.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { asksThisComputer, autocompleteFetch } from '../ai-connection.ts';
import type { Autocomplete } from './state.ts';

const NOTICE_EVERY_MS = 30_000;

export async function aiFetch(partner: Autocomplete, url: string, options: RequestInit): Promise<Response> {
  const { state, host } = partner;
  try {
    return await autocompleteFetch(url, options);
  } catch (error) {
    const unavailable = error instanceof AiUnavailableError;
    const cancelled = error instanceof Error && error.name === 'AbortError';
    if (unavailable || cancelled) frameLog.debug('[doc-ac] transport-closed', { unavailable, cancelled });
    else frameLog.warn('[doc-ac] transport-failed', String(error).slice(0, 80));
    const now = Date.now();
    // A model that is still starting will be there in a moment.
    const isMissing = unavailable && error.reason !== 'offline' && !asksThisComputer();
    if (isMissing && now - state.lastPrivateNotice > NOTICE_EVERY_MS) {
      state.lastPrivateNotice = now;
      host.toast(tr(error.i18nKey));
    }
    throw error;
  }
}

type Route = (typeof WRITER_ROUTES)[keyof typeof WRITER_ROUTES];

/** `ahead`: nobody waits for the answer yet. */
export function post(
  partner: Autocomplete,
  route: Route,
  body: object,
  { signal, ahead = false }: { signal?: AbortSignal; ahead?: boolean } = {},
): Promise<Response> {
  return aiFetch(partner, `/api/v1${route}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(ahead && { [AHEAD_HEADER]: '1' }) },
    credentials: 'include',
    body: JSON.stringify(body),
    ...(signal && { signal }),
  });
}
