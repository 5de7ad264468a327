// The requests of the film flow.
import {
  type AuditionBody,
  SLIDES_VIDEO_ROUTE,
  type VideoJobStatus,
  type VideoLimits,
  type VideoPlan,
  type VideoPlanBody,
  type VideoStartBody,
  videoJobRoute,
} from '#shared/motion/video/video-routes.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { ApiError, type ApiOptions, apiFetch, credentialHeaders } from '../../core/service/api-client.ts';
import { inOwnWords } from '../../core/service/in-own-words.ts';

export interface SlidesVideoApi {
  limits(): Promise<VideoLimits>;
  plan(body: VideoPlanBody, signal: AbortSignal): Promise<VideoPlan>;
  /** The spoken words. */
  audition(text: string, role: string, lang: string, path: string): Promise<Blob>;
  start(body: VideoStartBody): Promise<Pick<VideoJobStatus, 'id' | 'state'>>;
  status(jobId: string): Promise<VideoJobStatus>;
  cancel(jobId: string): Promise<unknown>;
  blob(address: string): Promise<Blob>;
  fileUrl(jobId: string): string;
  captionsUrl(jobId: string): string;
}

/** Every page is opened and drawn for a plan, and its words are written. */
const PLAN_PATIENCE_MS = 10 * 60_000;

const call = <Answer>(method: string, path: string, body?: unknown, options: ApiOptions = {}) =>
  apiFetch<Answer>(method, path, body, { credentials: 'include', ...options });

export const slidesVideoApi: SlidesVideoApi = {
  limits: () => call('GET', `${SLIDES_VIDEO_ROUTE}/limits`, undefined, { noRetry: true, silent: true }),
  plan: (body, signal) =>
    call('POST', `${SLIDES_VIDEO_ROUTE}/plan`, body, { timeoutMs: PLAN_PATIENCE_MS, noRetry: true, signal }),
  audition: (text, voice, lang, path) =>
    bytes(apiUrl(`${SLIDES_VIDEO_ROUTE}/audition`), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ text, voice, lang, path } satisfies AuditionBody),
    }),
  start: (body) => call('POST', `${SLIDES_VIDEO_ROUTE}/jobs`, body, { noRetry: true }),
  status: (jobId) => call('GET', videoJobRoute(jobId), undefined, { silent: true }),
  cancel: (jobId) => call('POST', videoJobRoute(jobId, 'cancel'), {}),
  blob: (address) => bytes(address),
  fileUrl: (jobId) => apiUrl(videoJobRoute(jobId, 'file')),
  captionsUrl: (jobId) => apiUrl(videoJobRoute(jobId, 'captions')),
};

/** The code that a refusal carries. */
export function videoErrorCode(failure: unknown): string | undefined {
  const { body, data, code } = (failure ?? {}) as Record<string, unknown>;
  const found = [codeIn(body), codeIn(data), code].find((one) => one !== undefined && one !== null);
  return typeof found === 'string' ? found : undefined;
}

function codeIn(value: unknown): unknown {
  return (value as { code?: unknown } | null | undefined)?.code;
}

async function bytes(address: string, options: RequestInit = {}): Promise<Blob> {
  const headers = { ...options.headers, ...credentialHeaders() };
  const answer = await fetch(address, { ...options, headers, credentials: 'include' });
  if (answer.ok) return answer.blob();
  throw new ApiError(
    answer.status,
    inOwnWords(`The request failed (${answer.status}).`),
    await answer.json().catch(() => null),
  );
}
