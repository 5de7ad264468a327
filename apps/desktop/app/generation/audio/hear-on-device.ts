// Has one piece of sound written down by the speech engine of this computer. It answers a reason instead of failing.
import {
  TRANSCRIBE_ROUTE,
  type TranscribeAnswer,
  type TranscribeRequest,
} from '#shared/device-ai/audio-routes.ts';
import { aiFetch } from '../../core/ai/ai-fetch.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

/** Samples a second. */
export const HEARING_RATE = 16_000;

export type Hearing = { text: string; lang: string | null } | { error: 'unavailable' | 'no_audio' | 'failed' };

const log = createLogger('dictation');

/** The samples are mono, at the hearing rate. */
export async function hearOnDeviceDetailed(
  samples: Float32Array,
  lang: string | null,
  signal?: AbortSignal,
): Promise<Hearing> {
  // A language that is null or empty is left out of the request altogether.
  const body: TranscribeRequest = { pcm: toPcm16Base64(samples), ...(lang && { lang }) };
  try {
    const response = await aiFetch(apiBase() + TRANSCRIBE_ROUTE, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
      body: JSON.stringify(body),
      signal,
    });
    if (!response.ok) return { error: response.status === 503 ? 'unavailable' : 'failed' };
    const { text = '', lang: heard = null, error } = (await response.json()) as TranscribeAnswer;
    // A reason can also come with status 200. One that `Hearing` doesn't know, such as "crashed",
    // becomes "failed".
    if (error) return { error: error === 'unavailable' || error === 'no_audio' ? error : 'failed' };
    return { text, lang: heard };
  } catch (error) {
    // A call that was aborted isn't worth a warning, but it still answers "failed". Callers that
    // need to tell the two apart have to look at their signal.
    if (!signal?.aborted) log.warn('[dictation] hearing failed', String(error).slice(0, 120));
    return { error: 'failed' };
  }
}

/**
 * Takes two bytes for each sample, so 4 samples become 8 bytes before base64.
 */
export function toPcm16Base64(samples: Float32Array): string {
  const bytes = new DataView(new ArrayBuffer(samples.length * 2));
  for (const [i, sample] of samples.entries()) {
    const held = Math.max(-1, Math.min(1, sample));
    // The two sides are scaled differently because 16 bits reach from -32768 to 32767. With 32768
    // for both, a sample of 1 would wrap round to -32768.
    bytes.setInt16(i * 2, Math.trunc(held * (held < 0 ? 32_768 : 32_767)), true);
  }
  return new Uint8Array(bytes.buffer).toBase64();
}
